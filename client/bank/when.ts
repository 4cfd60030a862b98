const time = new Intl.DateTimeFormat(undefined, { dateStyle: 'short', timeStyle: 'short' });

/** A stored time, as the reader's country writes it. */
export const when = (stored: string): string => (stored ? time.format(new Date(stored)) : '—');
