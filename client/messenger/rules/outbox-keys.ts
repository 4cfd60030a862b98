/** Under these keys texts wait on the device. */
export const OUTBOX_KEYS = 'chatixo:outbox:1:';

export const outboxPrefix = (owner: string): string => `${OUTBOX_KEYS}${encodeURIComponent(owner)}:`;

/** The server's code for words that wait here while somebody else is signed in. */
export const ANOTHERS_WORDS = 'another_writer';
