// Which member a company's shareholder is. What waits in custody for somebody who was not known before comes to them from here.

import type { CompanyHolder } from '#company/rules/records.ts';
import { decimalText } from '#exchange/rules/decimal.ts';
import { searchable } from '#page/rules/searchable.ts';
import { type Database, inOneStep, row } from '../base/database.ts';
import { personById } from '../base/sessions.ts';
import { type DistributedUnits, waitingIn } from '../exchange/corporate-register.ts';
import { CUSTODY } from '../exchange/custody.ts';
import { creditPart, type Listing, listingsWhere, welcomeHolder } from '../exchange/listings.ts';
import { unitsOf } from '../exchange/wallets.ts';
import { memberBehind } from '../mail/mailboxes.ts';
import { holdersNamed, sharesWithoutHolder } from './holders.ts';
import { allCompanies, type Company, changeCompany } from './store.ts';

/** By their address; whoever founded a company may have entered themselves by name alone. */
export function memberOfHolder(database: Database, { owner }: Company, { name, email }: Pick<CompanyHolder, 'name' | 'email'>): string {
  if (email) return memberBehind(database, email)?.id ?? '';
  return searchable(name) === searchable(personById(database, owner)?.name ?? '') ? owner : '';
}

/** Before parts were handed over whole, staff gave them away by hand, and they went on waiting: to whom it went says the journal. */
function givenByHand(database: Database, symbol: string, { shares }: DistributedUnits): string | undefined {
  const found = row<{ destination: string }>(
    database,
    `select destination from custody_journal where symbol = ? and source = ? and reference = 'Allocation' and quantity = ? order by no desc`,
    ...[symbol, CUSTODY, shares],
  );
  return found?.destination;
}

function settleWaiting(database: Database, company: Company, listing: Listing): void {
  const symbol = listing.data.symbol ?? '';
  for (const { part, units } of waitingIn(database, symbol)) {
    const waiting = waitingIn(database, symbol).reduce((sum, one) => sum + one.units, 0n);
    const receiver = waiting > unitsOf(database, CUSTODY, symbol) && givenByHand(database, symbol, { ...part, shares: decimalText(units) });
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
