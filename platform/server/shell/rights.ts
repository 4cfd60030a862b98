import { row, rows, run } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';

/** Stands beside a role that was taken away. */
export const BLOCKED = 'blocked';

/** What a person is besides a member; it decides which places their pages offer. */
export function rightsOf({ database }: Platform, person: string) {
  const roles = new Map(
    rows<{ role: string; detail: string }>(database, 'select role, detail from roles where person = ?', person).map((one) => [
      one.role,
      one.detail,
    ]),
  );
  return {
    isOrgAdmin: roles.has('organisation'),
    bondTeam: (roles.get('bond') ?? BLOCKED) !== BLOCKED,
    productSeller: roles.has('seller'),
    productSellerName: roles.get('seller'),
  };
}

/** Somebody has left an organisation. What they sell in a shop of their own stays theirs. */
export function endDuties({ database }: Platform, person: string, organisation: string): void {
  run(database, "delete from roles where person = ? and (role = 'bond' or (role = 'organisation' and detail = ?))", person, organisation);
}

/** The organisation whose mailboxes somebody administers; empty when they administer none. */
export const organisationOf = ({ database }: Platform, person: string): string =>
  row<{ detail: string }>(database, "select detail from roles where person = ? and role = 'organisation'", person)?.detail ?? '';
