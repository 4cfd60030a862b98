// When somebody's account, duty or mailbox ends, what was theirs goes along. Whoever keeps something that others have too says here what stays.
import type { Database } from '../data/database.ts';
import { servicesOf } from '../services.ts';

interface Farewell {
  /** What somebody must settle before their account can end, as the end of a sentence; empty when nothing. */
  owes?(person: string): string;
  /** Clears away what is theirs alone, or closes it, before their account ends in the same step. */
  goes?(person: string): void;
  /** Passes on what they held as an administrator, who is none any more. */
  stepsDown?(person: string): void;
  /** Clears away what only this mailbox had, and names the tables of which everything else stays. */
  keepsFor?(mailbox: string): readonly string[];
}

declare module '../services.ts' {
  interface Services {
    farewells: Farewell[];
  }
}
const farewells = (database: Database): Farewell[] => (servicesOf(database).farewells ??= []);

export const whenSomebodyGoes = (database: Database, farewell: Farewell): void => void farewells(database).push(farewell);

export const openMatters = (database: Database, person: string): string[] =>
  farewells(database).flatMap(({ owes }) => owes?.(person) || []);

export function sayFarewell(database: Database, person: string): void {
  for (const { goes } of farewells(database)) goes?.(person);
}

export function saySteppedDown(database: Database, person: string): void {
  for (const { stepsDown } of farewells(database)) stepsDown?.(person);
}

/** Whoever ends a mailbox says so within the same step, and leaves these tables as they are. */
export const keptForOthers = (database: Database, mailbox: string): Set<string> =>
  new Set(farewells(database).flatMap(({ keepsFor }) => keepsFor?.(mailbox) ?? []));
