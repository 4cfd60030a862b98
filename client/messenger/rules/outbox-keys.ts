/** Under these keys texts wait on the device. */
export const OUTBOX_KEYS = 'chatixo:outbox:1:';

export const outboxPrefix = (owner: string): string => `${OUTBOX_KEYS}${encodeURIComponent(owner)}:`;
