// The keys that name conversations.

/** The chat with one member's mailbox. */
export const directConversationKey = (profileId: string): string => `direct:${profileId}`;
export const groupConversationKey = (groupId: string): string => `group:${groupId}`;
/** Somebody outside the platform. Nothing is ever posted to, or read from, such a key. */
export const contactConversationKey = (contactId: string): string => `contact:${contactId}`;

export const isGroupKey = (key: string): boolean => key.startsWith('group:');
/** A conversation that the server keeps. */
export const isKeptConversation = (key: string): boolean => key.startsWith('direct:') || isGroupKey(key);
