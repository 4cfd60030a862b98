import { fmt } from '#bank/rules/money.ts';
import type { BankAccount } from '#bank/rules/records.ts';
import type { Database } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import type { Account } from './accounts.ts';
import { balanceOf } from './book.ts';
import { type Sponsorship, shownSponsorship } from './sponsorships.ts';

export const shownBalance = (currency: string, cents: number): Pick<BankAccount, 'balance' | 'balanceText'> => {
  const balance = fmt(cents);
  return { balance, balanceText: `${currency} ${balance}` };
};

/** Whose account it is, and of what kind. `sponsorship` is what there is of one. */
export function shownHolding(
  database: Database,
  { id, number, type, currency, status, opened_at, holder_name, awaited }: Account,
  holder: Pick<Person, 'id' | 'name' | 'email'>,
  sponsorship?: Sponsorship,
): Omit<BankAccount, 'balance' | 'balanceText'> {
  return {
    ...{ id, number, type, currency, status },
    holderName: holder_name || holder.name,
    holderEmail: awaited || holder.email,
    openedAt: new Date(opened_at).toISOString(),
    ...(sponsorship && shownSponsorship(database, sponsorship, holder.id, awaited)),
  };
}

/** An account as its holder and staff see it. */
export const shownAccount = (database: Database, account: Account, ...more: HolderOf): BankAccount => ({
  ...shownHolding(database, account, ...more),
  ...shownBalance(account.currency, balanceOf(database, account)),
});
type HolderOf = [holder: Pick<Person, 'id' | 'name' | 'email'>, sponsorship?: Sponsorship];
