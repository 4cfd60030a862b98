// The accounts that the bank has at other banks, with all that a payer needs.
import { NEEDED_ROUTING, NEW_COMMON, type NetworkAccount, type Routing } from '#bank/rules/treasury.ts';
import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';
import { CURRENCIES } from '../rates.ts';
import { accountById, openTreasuryAccount } from './ledger.ts';

export const networkTables = `
  create table bank_network_accounts (
    no integer primary key autoincrement, id text not null unique, revision integer not null, common_account text not null references bank_treasury_accounts (id),
    data text not null);`;

interface Kept {
  id: string;
  revision: number;
  common_account: string;
  data: string;
}

const shown = ({ id, revision, common_account, data }: Kept): NetworkAccount => ({
  ...JSON.parse(data),
  id,
  revision: String(revision),
  commonAccountId: common_account,
});

export const networkAccounts = (database: Database): NetworkAccount[] =>
  rows<Kept>(database, 'select * from bank_network_accounts order by no').map(shown);

type Typed = Routing & Pick<NetworkAccount, 'id' | 'revision' | 'commonAccountId' | 'evidence'>;

const LABELS: Record<(typeof NEEDED_ROUTING)[number], string> = {
  label: 'the account label',
  country: 'the bank country',
  currency: 'the currency',
  commonAccountId: 'the common account',
  bankName: 'the bank name',
  accountHolder: 'the account holder',
  accountNumber: 'the account number',
};

export function saveNetworkAccount(database: Database, { id, revision, commonAccountId, ...typed }: Typed): { id: string } {
  const missing = NEEDED_ROUTING.find((field) => !{ ...typed, commonAccountId }[field].trim());
  if (missing) refuse(400, `Enter ${LABELS[missing]}`, { field: missing });
  if (!ZUVEDIZUZ_COUNTRIES.some(({ code }) => code === typed.country)) refuse(400, 'Choose the bank country', { field: 'country' });
  if (!CURRENCIES.includes(typed.currency)) refuse(400, 'Choose the currency', { field: 'currency' });
  if (typed.aba && !/^\d{9}$/.test(typed.aba)) refuse(400, 'An ABA routing number has nine digits', { field: 'aba' });
  const before = id ? row<Kept>(database, 'select * from bank_network_accounts where id = ?', id) : undefined;
  if (id && !before) refuse(404, 'This account was not found');
  if (before && String(before.revision) !== revision)
    refuse(409, 'Somebody else saved this account meanwhile. Cancel, and edit it as it is now.');
  const common =
    commonAccountId === NEW_COMMON
      ? openTreasuryAccount(database, { type: 'common', name: typed.label, currency: typed.currency }).id
      : commonAccountId;
  const linked = accountById(database, common);
  if (linked?.type !== 'common' || linked.currency !== typed.currency)
    refuse(400, `Choose a common account in ${typed.currency}`, { field: 'commonAccountId' });
  const kept = { id: before?.id ?? crypto.randomUUID(), revision: (before?.revision ?? 0) + 1, data: JSON.stringify(typed) };
  if (before) {
    const values = [kept.revision, common, kept.data, kept.id];
    run(database, 'update bank_network_accounts set revision = ?, common_account = ?, data = ? where id = ?', ...values);
  } else {
    const values = [kept.id, kept.revision, common, kept.data];
    run(database, 'insert into bank_network_accounts (id, revision, common_account, data) values (?, ?, ?, ?)', ...values);
  }
  return { id: kept.id };
}
