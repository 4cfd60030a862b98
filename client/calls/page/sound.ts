import { onFirstUse } from '#page/waiting/on-first-use.ts';

/** The call tones, which a page needs only once somebody rings or writes. */
export const tones = onFirstUse(async () => (await import('../tones/tones.ts')).callTones);
