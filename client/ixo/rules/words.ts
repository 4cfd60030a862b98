// How the assistant reads what people write: lower case, whole words, and one sentence at a time.

/** In one form, whatever keyboard it was written on. */
export const normalised = (message: unknown): string =>
  String(message ?? '')
    .normalize('NFKC')
    .toLowerCase();

/** The words of a list, bounded by white space: one that touches a sign does not count. */
export const wholeWord = (list: string, bounds = '\\s'): RegExp => new RegExp(`(?:^|[${bounds}])(?:${list})(?=[${bounds}]|$)`);

export const withoutEndSigns = (text: string): string => text.replace(/(?<![.!?])[.!?]+$/, '');

/** "Hey ixo, …" in the languages written in Latin letters. */
export const withoutAddress = (text: string): string =>
  text.replace(/^(?:(?:hey|hallo|hello|ciao|hola|bonjour|olá) )?ixo[, :]+/, '').trim();

/** Somebody else's words, and addresses, are no commands. */
export const isQuotedOrLinked = (text: string): boolean => hasQuotes(text) || text.includes('//');
export const hasQuotes = (text: string): boolean => /["“”«»]/.test(text);

/** Payment firms outside the platform: what names one is not about a place of ours. */
export const namesOutsideFirm = (text: string): boolean => /\b(?:airwallex|nium)\b/.test(text);

/** A place's number: "007" is 7. */
export const NUMBER = '#?0*(\\d{1,3})';

/** What is opened, and what people call it: names parted by "|". */
export type PlaceNames = readonly (readonly [target: string, names: string])[];

/** The first place that has one of these names. */
export const placeCalled = (places: PlaceNames, ...names: string[]): string | undefined =>
  places.find(([, known]) => known.split('|').some((name) => names.includes(name)))?.[0];
