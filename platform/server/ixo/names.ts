// Names that are words as well: "call Mia now" is no Italian.
import { spokenLanguage } from '#ixo/rules/message-language.ts';
import { wordsOf } from '#ixo/rules/taken-back.ts';
import { kept } from '../base/data/kept.ts';
import type { Platform } from '../base/platform.ts';
import { contactsOf } from '../contacts/store.ts';
import { ownMailboxes } from '../mail/mailboxes.ts';

/** First names from somebody's address books that tell a language by themselves. */
const namesKnown = (platform: Platform, person: string): ReadonlySet<string> =>
  kept(platform.database, `names like words known to ${person}`, () => {
    const cards = ownMailboxes(platform.database, person).flatMap(({ id }) => contactsOf(platform, id));
    const names = new Set(cards.map(({ firstName, name }) => wordsOf(firstName || name)[0] ?? ''));
    return new Set([...names].filter((name) => spokenLanguage(name)));
  });

/** Those that were said. */
export function namesTaken(platform: Platform, person: string, said: readonly string[]): string[] {
  const known = namesKnown(platform, person);
  return known.size > 0 ? [...new Set(said.flatMap(wordsOf))].filter((word) => known.has(word)) : [];
}
