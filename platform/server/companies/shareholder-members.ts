// Which member a company's shareholder is. What waits in custody for somebody who was not known before comes to them from here.

import type { CompanyHolder } from '#company/rules/records.ts';
import { searchable } from '#page/rules/searchable.ts';
import { type Database, inOneStep } from '../base/data/database.ts';
import { personById } from '../base/people/sessions.ts';
import { waitingIn } from '../exchange/corporate-register.ts';
import { allocatedTo, CUSTODY } from '../exchange/custody.ts';
import { creditPart, welcomeHolder } from '../exchange/going-live.ts';
import { type Listing, listingsWhere } from '../exchange/listings.ts';
import { unitsOf } from '../exchange/wallets.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import { heldByName, holdersNamed, sharesWithoutHolder } from './holders.ts';
import { allCompanies, type Company, changeCompany, changeHolders } from './store.ts';

/** By their address; whoever founded a company may have entered themselves by name alone. */
export function memberOfHolder(database: Database, { owner }: Company, { name, email }: Pick<CompanyHolder, 'name' | 'email'>): string {
  if (email) return memberBehind(database, email)?.id ?? '';
  return searchable(name) === searchable(personById(database, owner)?.name ?? '') ? owner : '';
}

/** Whoever entered themselves by name alone is known by their address from now on. */
export function knowByAddress(database: Database, id: string): void {
  const person = personById(database, id)!;
  for (const { company, ...holder } of heldByName(database, person))
    changeHolders(database, company, { put: [{ ...holder, email: person.email }] });
}

function settleWaiting(database: Database, company: Company, listing: Listing): void {
  const symbol = listing.data.symbol ?? '';
  for (const { part, units } of waitingIn(database, symbol)) {
    const waiting = waitingIn(database, symbol).reduce((sum, one) => sum + one.units, 0n);
    // Before parts were handed over whole, staff gave them away by hand, and they went on waiting.
    const receiver = waiting > unitsOf(database, CUSTODY, symbol) && allocatedTo(database, symbol, units);
    if (receiver) creditPart(database, listing.id, part, receiver);
  }
  for (const part of listing.more.distribution ?? []) {
    const [holder] = part.owner || !part.holder ? [] : holdersNamed(database, company.id, [part.holder]);
    const member = holder && memberOfHolder(database, company, holder);
    if (member) welcomeHolder(database, listing.id, holder.id, member);
  }
}

/** What earlier releases left in the register without a way on. */
export function bringCompaniesOn(database: Database): void {
  inOneStep(database, () => {
    for (const company of allCompanies(database)) {
      const { id, kept } = company;
      const listing = kept.listing && listingsWhere(database, 'id = ?', kept.listing.id)[0];
      if (listing?.status === 'withdrawn') changeCompany(database, id, { listing: undefined });
      else if (listing) settleWaiting(database, company, listing);
      const missing = kept.lawfirm.receivedAt && !listing ? sharesWithoutHolder(kept) : '';
      if (missing) changeCompany(database, id, { lawfirm: { returnedAt: new Date().toISOString(), note: missing } });
    }
  });
}
