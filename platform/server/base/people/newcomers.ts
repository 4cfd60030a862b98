// Somebody new on the platform may be awaited: a subsystem says here what it does when they come, or have a mailbox of their own.
import type { Database } from '../data/database.ts';
import { servicesOf } from '../services.ts';

interface Newcomer {
  id: string;
  email: string;
}
type Welcome = (newcomer: Newcomer) => void;

declare module '../services.ts' {
  interface Services {
    welcomes: Welcome[];
  }
}
const welcomes = (database: Database): Welcome[] => (servicesOf(database).welcomes ??= []);

export const whenSomebodyComes = (database: Database, welcome: Welcome): void => void welcomes(database).push(welcome);

/** Whoever adds a person, or their first mailbox, says so within the same step. */
export function sayNewcomer(database: Database, newcomer: Newcomer): void {
  for (const welcome of welcomes(database)) welcome(newcomer);
}
