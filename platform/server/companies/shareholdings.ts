// The companies in which somebody holds shares, whoever keeps them in the register. Their address tells who it is.
import { ownedPart } from '#company-register/rules/numbers.ts';
import type { Shareholding } from '#company-register/rules/page-config.ts';
import { type Database, row, rows } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';
import type { Person } from '../base/sessions.ts';
import { ownAddresses } from './road/applications.ts';
import { companyRecord } from './state.ts';
import { type Company, companyById } from './store.ts';

/** The member whose address this is; empty when it is nobody's here. */
export const memberAt = (database: Database, email: string): string =>
  row<{ id: string }>(
    database,
    `select id from people where email = ?1 collate nocase
     union select person from mailbox_people join mailboxes on mailboxes.id = mailbox where address = ?1 or sender_address = ?1 collate nocase`,
    email,
  )?.id ?? '';

export const holdsShares = (platform: Platform, person: Person, { kept }: Company): boolean => {
  const own = ownAddresses(platform, person).map((address) => address.toLowerCase());
  return kept.holders.some(({ email }) => own.includes(email.toLowerCase()));
};

export function shareholdingsOf(platform: Platform, person: Person): Shareholding[] {
  const { database } = platform;
  const own = ownAddresses(platform, person).map((address) => address.toLowerCase());
  const found = rows<{ id: string }>(
    database,
    `select distinct companies.id from companies, json_each(record, '$.holders') as holder, json_each(?) as own
     where lower(holder.value ->> 'email') = own.value order by no`,
    JSON.stringify(own),
  );
  return found.map(({ id }) => {
    const { no, name, holders, data, ready } = companyRecord(database, companyById(database, id)!);
    const shares = holders
      .filter(({ email }) => own.includes(email.toLowerCase()))
      .reduce((sum, holder) => sum + BigInt(holder.shares || 0), 0n);
    return { id, no, name, shares: String(shares), ownership: ownedPart(String(shares), data.shares ?? ''), downloadable: ready };
  });
}
