// Numbers are kept whole, in international form; forms show the country's calling code beside the rest.
import { withPlainDigits } from '#page/rules/amounts.ts';
import { ZUVEDIZUZ_COUNTRIES } from './countries.ts';
import { countryCode, usualCountry } from './country-choice.ts';

/** Which country a number means when several share its calling code and nothing else decides. */
const SHARED_DIAL_HOMES = new Map(
  '1US 7RU 39IT 44GB 47NO 61AU 64NZ 212MA 262RE 358FI 500FK 590GP 599CW 672AQ'
    .split(' ')
    .map((entry) => [entry.slice(0, -2), entry.slice(-2)] as const),
);
/** Their national numbers keep the leading 0 after the calling code. */
const KEEP_ZERO = new Set(['IT', 'SM', 'VA']);

const DIALS = new Map(ZUVEDIZUZ_COUNTRIES.map(({ code, dial }) => [code, dial]));

/** A number as forms show it: the country whose calling code it has, and what follows that code. */
export interface SplitPhone {
  code: string;
  number: string;
}

/** The calling code of a country; empty when it has none. */
export const dialOf = (code: string): string => DIALS.get(code) ?? '';

/** A country's flag in letters; empty for what is no country code. */
export const flag = (code: string): string =>
  /^[A-Z]{2}$/.test(code) ? String.fromCodePoint(...[...code].map((letter) => 0x1f1e6 + letter.charCodeAt(0) - 65)) : '';

function international(text: string): string | undefined {
  if (text.startsWith('+')) return text.slice(1);
  return text.startsWith('00') ? text.slice(2) : undefined;
}

/**
 * Splits a kept number. `chosen` is the country that the form shows, `country` that of the address beside it: they decide between
 * countries with one calling code, and a national number keeps the chosen one.
 */
export function splitPhone(text: string, chosen: string, country: string): SplitPhone {
  const whole = withPlainDigits(text.trim());
  const abroad = international(whole);
  const digits = (abroad ?? '').replace(/\D/g, '');
  // No calling code begins another, so there is one at most.
  const dial = ZUVEDIZUZ_COUNTRIES.find((one) => digits.startsWith(one.dial))?.dial;
  if (abroad === undefined || dial === undefined) return { code: chosen, number: whole };
  const code =
    [chosen, country, SHARED_DIAL_HOMES.get(dial)].find((one) => one && DIALS.get(one) === dial) ??
    ZUVEDIZUZ_COUNTRIES.find((one) => one.dial === dial)!.code;
  // Other characters can stand between the digits of the code.
  const rest = abroad.replace(new RegExp(`^(?:\\D*\\d){${dial.length}}`), '');
  return { code, number: rest.replace(/^[\s./-]+/, '') };
}

/** A nought in brackets, as many write it, is only dialled at home. */
const AT_HOME = /^\(0\)\s*/;

/** A contact's number as it is dialled from anywhere. One without a calling code has that of their country, else of the reader's own. */
export function wholePhone(text: string, country: string, language: string): string {
  const typed = withPlainDigits(text.trim());
  const home = countryCode(country, language);
  if (international(typed) === undefined) return joinPhone(home || usualCountry(language), typed.replace(AT_HOME, '0'));
  const { code, number } = splitPhone(typed, home, '');
  return AT_HOME.test(number) ? `+${dialOf(code)} ${number.replace(AT_HOME, KEEP_ZERO.has(code) ? '0' : '')}` : typed;
}

/** The number to keep, from a country and what was typed beside it. */
export function joinPhone(code: string, number: string): string {
  const typed = withPlainDigits(number.trim());
  const dial = dialOf(code);
  if (!typed || !dial || international(typed) !== undefined) return typed;
  return `+${dial} ${KEEP_ZERO.has(code) ? typed : typed.replace(/^0(?=\d)/, '')}`;
}
