// The companies in which somebody holds shares, whoever keeps them in the register. Their address tells who it is.
import { ownedPart } from '#company-register/rules/numbers.ts';
import type { Shareholding } from '#company-register/rules/page-config.ts';
import { type Person, personById } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { addressesOf } from '../mail/mailboxes.ts';
import { hasOthers, heldBy } from './holders.ts';
import { companyRecord } from './state.ts';
import { type Company, companiesOf, companyById } from './store.ts';

export const holdsShares = (platform: Platform, person: Person, { id }: Company): boolean =>
  heldBy(platform.database, person, addressesOf(platform.database, person)).has(id);

/** Why others would lose something if somebody went, or they themselves a share in what is others'; empty when nobody would. */
export function sharedCompany(platform: Platform, id: string): string {
  const { database } = platform;
  const person = personById(database, id)!;
  const own = addressesOf(database, person);
  if (companiesOf(database, id).some((company) => hasOthers(database, company.id, person, own))) return 'a company with other shareholders';
  const isOthers = ([company, held]: [string, bigint]): boolean => held > 0n && companyById(database, company)?.owner !== id;
  return [...heldBy(database, person, own)].some(isOthers) ? 'shares in a company' : '';
}

export function shareholdingsOf(platform: Platform, person: Person): Shareholding[] {
  const { database } = platform;
  return [...heldBy(database, person, addressesOf(platform.database, person))]
    .map(([id, held]) => ({ company: companyById(database, id)!, held: String(held) }))
    .sort((one, other) => one.company.no - other.company.no)
    .map(({ company, held }) => {
      const { id, no, name, data, ready } = companyRecord(database, company);
      return { id, no, name, shares: held, ownership: ownedPart(held, data.shares ?? ''), downloadable: ready };
    });
}
