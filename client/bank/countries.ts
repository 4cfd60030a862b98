import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';

const names = new Intl.DisplayNames(['en'], { type: 'region' });
export const countryName = (code: string): string => `${names.of(code) ?? code} (${code})`;

/** Where banks can be, by code and name. */
export const BANK_COUNTRIES = ZUVEDIZUZ_COUNTRIES.map(({ code }) => [code, countryName(code)] as const);
