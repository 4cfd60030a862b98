// Whether somebody's name stands on a list of sanctions. An outside service would give the lists; these few names are examples.
import type { KycReview } from '#identity-check/rules/review.ts';

const LISTS: Record<string, [name: string, born: number][]> = {
  EU: [
    ['Elena Rossini', 1963],
    ['Viktor Example', 1958],
  ],
  UN: [['Omar Specimen', 1971]],
};

export const listCounts = (): Record<string, { count: number }> =>
  Object.fromEntries(Object.entries(LISTS).map(([source, names]) => [source, { count: names.length }]));

const wordsOf = (name: string): string[] =>
  name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .split(/[^a-z]+/)
    .filter(Boolean);

/** A name that begins like a listed one counts: people are written in many ways, and staff look at each. */
const isLike = (one: string, other: string): boolean => one.slice(0, 5) === other.slice(0, 5);

export function screen(legalName: string, listsAt: string): NonNullable<KycReview['screening']> | undefined {
  const words = wordsOf(legalName);
  if (!words.length) return undefined;
  const hits = Object.entries(LISTS).flatMap(([source, names]) =>
    names
      .filter(([name]) => wordsOf(name).every((listed) => words.some((word) => isLike(word, listed))))
      .map(([label, born]) => ({ source, label, years: [born] })),
  );
  return { status: hits.length ? 'hit' : 'clear', listsAt, hits };
}
