// Once a company's shares trade, the exchange knows who has them: the register's list of holders follows each sale in the same step. Who was
// there before keeps their place and id. What waits in custody for people who are not registered stands under their names.
import { valuePerShare } from '#company/rules/numbers.ts';
import type { CompanyHolder } from '#company/rules/records.ts';
import type { Database } from '../base/data/database.ts';
import { personById } from '../base/people/sessions.ts';
import type { CompanyInTrade } from '../exchange/corporate-register.ts';
import { CUSTODY } from '../exchange/custody.ts';
import { traderName } from '../exchange/traders.ts';
import { lookAtAccount } from './exchange-account.ts';
import { holdersNamed } from './holders.ts';
import { changeCompany, changeHolders, companyById, companyOfListing } from './store.ts';

/** How many whole shares each of them has now. */
type Holdings = ReadonlyMap<string, bigint>;

function newHolder(database: Database, id: string): CompanyHolder {
  const { name, email = '' } =
    id === CUSTODY ? { name: 'Common custodial account' } : (personById(database, id) ?? { name: traderName(id) });
  return { id, name, email, address: '', shares: '0' };
}

/** Gives or takes shares until somebody's entries hold as many as they have: the first one first. Undefined when they do already. */
function levelled(entries: readonly CompanyHolder[], shares: bigint): CompanyHolder[] | undefined {
  let missing = shares - entries.reduce((sum, one) => sum + BigInt(one.shares), 0n);
  if (missing === 0n) return undefined;
  return entries.map((entry) => {
    const held = BigInt(entry.shares);
    const now = held + missing > 0n ? held + missing : 0n;
    missing -= now - held;
    return { ...entry, shares: String(now) };
  });
}

export function followHoldings(database: Database, { listing, parts }: CompanyInTrade, holdings: Holdings): void {
  const company = companyOfListing(database, listing);
  if (!company) return;
  const known = new Map<string, string[]>();
  for (const { holder, owner } of parts) {
    const party = owner || CUSTODY;
    if (holder) known.set(party, [...(known.get(party) ?? []), holder]);
  }
  const changed = [...holdings].flatMap(([owner, shares]) => {
    const entries = holdersNamed(database, company.id, [...(known.get(owner) ?? []), owner]).toReversed();
    // What lies in custody for nobody by name has an entry of its own.
    const isMissing = owner === CUSTODY ? !entries.some(({ id }) => id === owner) : entries.length === 0;
    const all = isMissing ? [newHolder(database, owner), ...entries] : entries;
    return levelled(all, shares) ?? [];
  });
  const isKept = ({ shares }: CompanyHolder): boolean => shares !== '0';
  if (changed.length === 0) return;
  const sold = changed.filter((one) => !isKept(one)).map(({ id }) => id);
  changeHolders(database, company.id, { put: changed.filter(isKept), sold });
}

/** Further shares were issued: whatever counts them goes on with the new number. */
export function followIssue(database: Database, { listing }: CompanyInTrade, shares: string): void {
  const company = companyOfListing(database, listing);
  if (!company) return;
  const { id, owner } = company;
  const { data, stockValue } = company.kept;
  changeCompany(database, id, {
    data: { ...data, shares },
    ...(stockValue && { stockValue: { ...stockValue, perShare: valuePerShare(stockValue.total, shares) } }),
  });
  const now = companyById(database, id)!;
  if (now.kept.account) lookAtAccount(database, personById(database, owner)!, now, false);
}
