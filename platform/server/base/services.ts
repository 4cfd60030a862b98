import type { Database } from './data/database.ts';

/**
 * What subsystems ask of those that stand on them and that they can't import, as the exchange asks the corporate register. Whoever asks
 * adds its entry here by declaration merging; whoever answers fills it in its `routes`, so it is absent before all of them are there.
 */
export interface Services {}

/** Each running system has its own. */
const known = new WeakMap<Database, Partial<Services>>();

export function servicesOf(database: Database): Partial<Services> {
  const services = known.get(database) ?? {};
  known.set(database, services);
  return services;
}
