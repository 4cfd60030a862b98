import { row, rows, run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { servicesOf } from '../base/services.ts';

/** Stands beside a role that was taken away. */
export const BLOCKED = 'blocked';

/** What a person is besides a member; it decides which places their pages offer. */
export function rightsOf({ database }: Pick<Platform, 'database'>, person: string) {
  const roles = new Map(
    rows<{ role: string; detail: string }>(database, 'select role, detail from roles where person = ?', person).map((one) => [
      one.role,
      one.detail,
    ]),
  );
  return {
    isOrgAdmin: !!organisationOf({ database }, person),
    bondTeam: (roles.get('bond') ?? BLOCKED) !== BLOCKED && !servicesOf(database).isBlocked?.(person),
    productSeller: roles.has('seller'),
    productSellerName: roles.get('seller'),
  };
}

/** Whether somebody has a duty here, also while they are blocked. */
export const hasDuty = ({ database }: Pick<Platform, 'database'>, person: string): boolean =>
  !!row(database, 'select 1 from roles where person = ? and detail <> ?', person, BLOCKED) ||
  !!servicesOf(database).organisations?.givenTo(person);

/** Somebody has left an organisation. What they sell in a shop of their own stays theirs. */
export const endOrganisationDuties = ({ database }: Platform, person: string, organisation: string): number =>
  run(database, "delete from roles where person = ? and role = 'organisation' and detail = ?", person, organisation);

/** Nor do they work for the platform any more. */
export const endBondDuties = ({ database }: Platform, person: string): number =>
  run(database, "delete from roles where person = ? and role = 'bond'", person);

/** The organisation whose mailboxes somebody administers, as long as they work in it; empty when they administer none. */
export function organisationOf({ database }: Pick<Platform, 'database'>, person: string): string {
  const sql = "select detail from roles where person = ? and role = 'organisation'";
  const { organisations, isBlocked } = servicesOf(database);
  if (isBlocked?.(person)) return '';
  const organisation = row<{ detail: string }>(database, sql, person)?.detail || organisations?.givenTo(person);
  return organisation && organisations?.worksIn(person, organisation) ? organisation : '';
}
