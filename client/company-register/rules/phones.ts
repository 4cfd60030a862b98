// A phone number stands in two fields: the country whose calling code it has, and the rest.
import { joinPhone, type SplitPhone, splitPhone } from '#contacts/rules/phone-numbers.ts';

/** A kept number as the fields show it. One that brings no calling code has no country: none that stood there before belongs to it. */
export const shownPhone = (kept: string): SplitPhone => {
  const text = kept.trim();
  return text.startsWith('+') ? splitPhone(text, '', '') : { code: '', number: text };
};

/** The number to keep. */
export const keptPhone = ({ code, number }: SplitPhone): string => joinPhone(code, number);
