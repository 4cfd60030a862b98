// The applications of people who have no identity documents.
import type { AssistedApplication } from '#identity-check/rules/review.ts';
import { type Database, row, run } from '../base/data/database.ts';

export const assistedTables =
  'create table assisted_applications (person text primary key references people on delete cascade, record text not null);';

export function assistedOf(database: Database, person: string): AssistedApplication | undefined {
  const kept = row<{ record: string }>(database, 'select record from assisted_applications where person = ?', person);
  return kept && (JSON.parse(kept.record) as AssistedApplication);
}

export const keepAssisted = (database: Database, person: string, application: AssistedApplication): number =>
  run(database, 'insert or replace into assisted_applications values (?, ?)', person, JSON.stringify(application));
