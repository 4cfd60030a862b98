import { fmt } from '#bank/rules/money.ts';
import type { BankAccount } from '#bank/rules/records.ts';
import type { Database } from '../base/database.ts';
import type { Person } from '../base/sessions.ts';
import type { Account } from './accounts.ts';
import { balanceOf } from './book.ts';
import { type Sponsorship, shownSponsorship } from './sponsorships.ts';

/** An account as its holder and staff see it. `sponsorship` is what there is of one. */
export function shownAccount(
  database: Database,
  account: Account,
  holder: Pick<Person, 'id' | 'name' | 'email'>,
  sponsorship?: Sponsorship,
): BankAccount {
  const { id, number, type, currency, status, opened_at, holder_name, awaited } = account;
  const holding = {
    holderName: holder_name || holder.name,
    holderEmail: awaited || holder.email,
    openedAt: new Date(opened_at).toISOString(),
  };
  const balance = fmt(balanceOf(database, account));
  return {
    ...{ id, number, type, currency, status, ...holding, balance, balanceText: `${currency} ${balance}` },
    ...(sponsorship && shownSponsorship(database, sponsorship, holder.id, awaited)),
  };
}
