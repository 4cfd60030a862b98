import { localFormat } from '#page/rules/local-format.ts';

const time = localFormat(undefined, { dateStyle: 'short', timeStyle: 'short' });

/** A stored time, as the reader's country writes it. */
export const when = (stored: string): string => (stored ? time.format(new Date(stored)) : '—');
