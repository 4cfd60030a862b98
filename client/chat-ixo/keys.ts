// What the device remembers for the chat's assistant: a size and names of languages, never words of a message.
export const TEXT_SIZE_KEY = 'chat-ixo-text-size';
export const TALK_KEY = 'chat-ixo-talk';
export const CHOSEN_KEYS = { mine: 'chat-ixo-mine', other: 'chat-ixo-other' } as const;
export const LEARNT_OWN_KEY = 'chat-ixo-learnt-mine';
/** Followed by the conversation. */
export const LEARNT_OTHER_KEY = 'chat-ixo-learnt-other:';
