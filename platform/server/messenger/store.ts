/** Two mailboxes have one conversation, whoever of them asks. */
export const conversationOf = (one: string, other: string): string => [one, other].sort().join('|');
