// A card has room for so many numbers and so many words. What stays out is said before anything is saved or deleted.
import { fieldName } from './card-changes.ts';
import { type Contact, type ContactTexts, LONGEST, MOST_ENTRIES, mergeContacts, plainNumber, wholeLists } from './contact.ts';
import type { ImportInput } from './import-input.ts';

interface Entry {
  value: string;
}
const saying = ({ value }: Entry): string => (value.includes('@') ? value : plainNumber(value));

/** What came in, then what only the stored card has. That has its place, whatever comes in, and the labels that a person chose. */
export function withStoredEntries<Listed extends Entry>(given: readonly Listed[], stored: readonly Listed[]): Listed[] {
  const joined = new Set<Listed>();
  for (const entry of given) {
    const there = stored.filter((one) => saying(one) === saying(entry));
    for (const one of there.length > 0 ? there : [entry]) joined.add(one);
  }
  const known = new Set(stored);
  const fresh = [...joined].filter((entry) => !known.has(entry)).slice(Math.max(0, MOST_ENTRIES - stored.length));
  for (const entry of fresh) joined.delete(entry);
  return [...new Set([...joined, ...known])];
}

const LISTS = { emails: ['email address', 'email addresses'], phones: ['phone number', 'phone numbers'] } as const;
const TEXTS = Object.keys(LONGEST) as (keyof ContactTexts)[];

/** What of somebody in a file has no place on their card, `stored` being the one that they have already. */
export function leftOut(input: ImportInput, stored?: Contact): string[] {
  const given = wholeLists(input);
  const lists = Object.entries(LISTS).map(([list, [one, several]]) => {
    const there = stored?.[list as keyof typeof LISTS] ?? [];
    const all = new Set([...there, ...given[list as keyof typeof LISTS]].map(saying));
    const surplus = all.size - MOST_ENTRIES;
    return surplus > 0 && `${surplus} ${surplus === 1 ? one : several}`;
  });
  const texts = TEXTS.map((field) => {
    const text = input[field];
    return typeof text === 'string' && text.trim().length > LONGEST[field] && `the end of the ${fieldName(field).toLowerCase()}`;
  });
  return [...lists, ...texts].filter((words) => words !== false);
}

const LONGEST_QUOTE = 80;
const short = (text: string): string => (text.length > LONGEST_QUOTE ? `${text.slice(0, LONGEST_QUOTE).trimEnd()}…` : text);
/** The question names both people already. */
const NAMES: readonly string[] = ['prefix', 'firstName', 'middleName', 'lastName', 'teamMemberId'];

/** What only the other card says, and what ends with it when the two become one. */
export function lostInMerge(target: Contact, source: Contact): string[] {
  const merged = mergeContacts(target, source);
  const kept = new Set([...merged.emails, ...merged.phones].map(saying));
  const handles = new Set(merged.messengers.map(({ handle }) => handle));
  return [
    ...[...source.emails, ...source.phones].filter((entry) => !kept.has(saying(entry))).map(({ value }) => value),
    ...source.messengers.filter(({ handle }) => !handles.has(handle)).map(({ handle }) => handle),
    ...TEXTS.filter((field) => !NAMES.includes(field) && source[field] && source[field].toLowerCase() !== merged[field].toLowerCase()).map(
      (field) => `${fieldName(field)}: ${short(source[field])}`,
    ),
  ];
}
