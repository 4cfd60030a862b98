// Somebody new on the platform may be awaited: a subsystem says here what it does when they come, or have a mailbox of their own.
import type { Database } from './database.ts';

export interface Newcomer {
  id: string;
  email: string;
}
type Welcome = (newcomer: Newcomer) => void;

const waiting = new WeakMap<Database, Welcome[]>();

export const whenSomebodyComes = (database: Database, welcome: Welcome): void =>
  void waiting.set(database, [...(waiting.get(database) ?? []), welcome]);

/** Whoever adds a person, or their first mailbox, says so within the same step. */
export function sayNewcomer(database: Database, newcomer: Newcomer): void {
  for (const welcome of waiting.get(database) ?? []) welcome(newcomer);
}
