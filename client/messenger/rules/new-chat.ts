// Whom New chat lists, and under which letter.
import type { ChatEntry, ChatLatest } from './records.ts';

export const INDEX = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ#'];
const MOST_FREQUENT = 5;

export const shownName = ({ nickname, name, detail }: ChatEntry): string => nickname || name || detail || '';

/** What several of them are called. */
export function sharedNames(people: readonly ChatEntry[]): Set<string> {
  const names = new Set<string>();
  const shared = new Set<string>();
  for (const name of people.map(shownName)) (names.has(name) ? shared : names).add(name);
  return shared;
}

/** Accents don't count; what begins with no letter from A to Z stands under "#". */
export function letterOf(name: string): string {
  const [first = ''] = name
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .trim();
  const letter = first.toUpperCase();
  return letter >= 'A' && letter <= 'Z' && letter.length === 1 ? letter : '#';
}

/** The people who are written with and called most. */
export function frequentPeople(people: readonly ChatEntry[], latest: ChatLatest, calls: readonly { key: string }[]): ChatEntry[] {
  const called = new Map<string, number>();
  for (const { key } of calls) called.set(key, (called.get(key) ?? 0) + 1);
  return people
    .map((entry) => {
      const last = latest[entry.key];
      return { entry, often: (last?.often ?? 0) + (called.get(entry.key) ?? 0), at: Date.parse(last?.sentAt ?? '') || 0 };
    })
    .filter(({ often }) => often > 0)
    .sort((one, other) => other.often - one.often || other.at - one.at)
    .slice(0, MOST_FREQUENT)
    .map(({ entry }) => entry);
}

interface LetterGroup {
  letter: string;
  people: ChatEntry[];
}

const collator = new Intl.Collator(undefined, { sensitivity: 'base' });

export function byLetter(people: readonly ChatEntry[]): LetterGroup[] {
  const groups = new Map<string, { name: string; entry: ChatEntry }[]>();
  for (const entry of people) {
    const name = shownName(entry);
    const letter = letterOf(name);
    const group = groups.get(letter);
    if (group) group.push({ name, entry });
    else groups.set(letter, [{ name, entry }]);
  }
  return INDEX.flatMap((letter) => {
    const group = groups.get(letter)?.sort((one, other) => collator.compare(one.name, other.name));
    return group ? { letter, people: group.map(({ entry }) => entry) } : [];
  });
}

/** The letter that a press on the index leads to: the next one with names, else the last. */
export const letterFrom = (letter: string, letters: readonly string[]): string | undefined =>
  letters.find((one) => INDEX.indexOf(one) >= INDEX.indexOf(letter)) ?? letters.at(-1);

const LONGEST_NAME = 80;

/** What a group is called when nobody named it: its people's first names. */
export function groupName(typed: string, people: readonly Pick<ChatEntry, 'nickname' | 'name'>[]): string {
  const firstNames = people.map(({ nickname, name }) => (nickname || name).trim().split(/\s+/)[0]);
  return (typed.trim() || firstNames.filter(Boolean).join(', ')).slice(0, LONGEST_NAME).trim() || 'Group';
}
