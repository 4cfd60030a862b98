import { newId } from '#page/rules/new-id.ts';

const keyOf = (kind: string, now: Date, random: string): string =>
  `${kind}-${now.toISOString().slice(2, 10).replaceAll('-', '')}-${random.slice(0, 6).toUpperCase()}`;

/** A new key under which a letter is filed, such as "LTR-261222-9C41F0". */
export const newLetterFilingKey = (now = new Date(), random = newId()): string => keyOf('LTR', now, random);

/** The same for a signature that was drawn by hand. */
export const signatureFilingKey = (now = new Date(), random = newId()): string => keyOf('SIG', now, random);

/** A letter's film is filed beside it. */
export const videoFilingKey = (letterKey: string): string => letterKey.replace(/^LTR-/, 'VID-');
