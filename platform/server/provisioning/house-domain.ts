// The domain of a house of real members: as a start named it the last time.
import { row, run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { domainsOfMailboxes } from '../mail/mailboxes.ts';

export const domainTables = ['create table provisioned_domain (name text not null);'];

/** A start without the setting goes on with the domain that the house had. An older house is known by its mailboxes. */
export function keptDomain({ database, settings: { givenDomain, memberDomain } }: Platform): string {
  const kept = row<{ name: string }>(database, 'select name from provisioned_domain')?.name;
  const domain = givenDomain ?? kept ?? domainsOfMailboxes(database)[0] ?? memberDomain;
  if (domain !== kept) {
    run(database, 'delete from provisioned_domain');
    run(database, 'insert into provisioned_domain values (?)', domain);
  }
  return domain;
}
