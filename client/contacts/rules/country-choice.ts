// Which countries a picker offers, and in which order.
import { searchable } from '#page/rules/searchable.ts';
import { ZUVEDIZUZ_COUNTRIES } from './countries.ts';

export interface CountryChoice {
  value: string;
  /** Two letters; empty for a choice that names no country of the table. */
  code: string;
  /** In the reader's language. */
  name: string;
  english: string;
  /** Only where a calling code is chosen. */
  dial: string;
}

const MOST = 6;
const FIRST = ['AT', 'DE', 'CH', 'IT', 'ES', 'FR', 'GB', 'US'];

/** Names countries in a language, else in English; a code that the platform has no name for stands for itself. */
export function countryNames(language: string): (code: string) => string {
  try {
    const names = new Intl.DisplayNames([language], { type: 'region' });
    return (code) => names.of(code) ?? code;
  } catch {
    // Some browsers give their language in a way that is no language tag.
    return language === 'en' ? (code) => code : countryNames('en');
  }
}

/** Every country with its code, by its name in a language. */
export function countriesByName(language: string): [code: string, name: string][] {
  const nameOf = countryNames(language);
  return ZUVEDIZUZ_COUNTRIES.map(({ code }): [string, string] => [code, nameOf(code)]).sort(([, one], [, other]) =>
    order.compare(one, other),
  );
}

/** The region that a language tag such as `de-AT` names. */
export const regionOf = (language: string): string => (language.split('-')[1] ?? '').toUpperCase();

/** The country whose calling code a form begins with on a device of this language. */
export const usualCountry = (language: string): string => ZUVEDIZUZ_COUNTRIES.find(({ code }) => code === regionOf(language))?.code ?? 'AT';

/** By their names in a language, in English, and by their codes, all in small letters. */
const codesByName = new Map<string, ReadonlyMap<string, string>>();

/** The country that a card names, in the reader's language, in English or by its code; empty for what is none. */
export function countryCode(text: string, language: string): string {
  const codes =
    codesByName.get(language) ??
    new Map(
      [(code: string) => code, countryNames('en'), countryNames(language)].flatMap((nameOf) =>
        ZUVEDIZUZ_COUNTRIES.map(({ code }) => [nameOf(code).toLowerCase(), code] as const),
      ),
    );
  codesByName.set(language, codes);
  return codes.get(text.trim().toLowerCase()) ?? '';
}

const byName = ({ name: one }: { name: string }, { name: other }: { name: string }): number => order.compare(one, other);
const order = new Intl.Collator();

/** Every choice by name, and before them the few chosen most often, filled up with the device's own region and the usual ones. */
export function ordered<Choice extends CountryChoice>(
  choices: readonly Choice[],
  counts: Readonly<Record<string, number>>,
  region = '',
): { most: Choice[]; all: Choice[] } {
  const all = [...choices].sort(byName);
  const countOf = ({ code }: Choice): number => (code && Number(counts[code])) || 0;
  const most = new Set(all.filter((choice) => countOf(choice) > 0).sort((one, other) => countOf(other) - countOf(one)));
  for (const code of [region, ...FIRST]) {
    const choice = code && all.find((one) => one.code === code);
    if (choice && most.size < MOST) most.add(choice);
  }
  return { most: [...most].slice(0, MOST), all };
}

/** What matches a query in small letters: first where a name begins with it, last where it is only within one. */
export function found<Choice extends CountryChoice>(choices: readonly Choice[], typed: string): Choice[] {
  const query = searchable(typed);
  const all = [...choices].sort(byName);
  if (!query) return all;
  const digits = query.replace(/^\+/, '');
  const dialled = (dial: string): boolean => /^\d+$/.test(digits) && dial.startsWith(digits);
  const ranks: Choice[][] = [[], [], [], []];
  for (const choice of all) {
    const name = searchable(choice.name);
    const english = searchable(choice.english);
    const code = choice.code.toLowerCase();
    if (![name, english, code].some((text) => text.includes(query)) && !dialled(choice.dial)) continue;
    const words = `${name} ${english}`.split(/[^0-9a-z\u00c0-\uffff]+/);
    if (name.startsWith(query)) ranks[0]!.push(choice);
    else if (english.startsWith(query) || code === query) ranks[1]!.push(choice);
    else ranks[words.some((word) => word.startsWith(query)) ? 2 : 3]!.push(choice);
  }
  return ranks.flat();
}

/** Those whose whole name, code or calling code was typed. */
export function named<Choice extends CountryChoice>(choices: readonly Choice[], typed: string): Choice[] {
  const query = searchable(typed.trim()).replace(/^\+/, '');
  return choices.filter(({ name, english, code, dial }) => query && [name, english, code, dial].some((text) => searchable(text) === query));
}

interface Edges {
  left: number;
  top: number;
  bottom: number;
}

/** Where a list stands beside its button, in a window of the given size: below it, or above where there is more room. */
export function placeBeside(
  button: Edges,
  { width: across, height: down }: { width: number; height: number },
): { left: number; width: number; maxHeight: number; top?: number; bottom?: number } {
  const width = Math.min(320, across - 16);
  const below = down - button.bottom - 12;
  const above = button.top - 12;
  const upward = below < 260 && above > below;
  return {
    left: Math.max(8, Math.min(button.left, across - width - 8)),
    width,
    maxHeight: Math.min(420, Math.max(200, upward ? above : below)),
    ...(upward ? { bottom: down - button.top + 4 } : { top: button.bottom + 4 }),
  };
}
