// A company's account at the exchange. It is opened once, with its terms accepted, and looked at again whenever its owner asks.
import { capitalOf, centsText, companyCents } from '#company/rules/numbers.ts';
import type { CompanyXchgAccount, StockRecord } from '#company/rules/records.ts';
import type { Database } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { yearSums } from './books/journal.ts';
import { type Company, changeCompany, companyName, type Kept } from './store.ts';

const CAPITAL = '3000';
const FIRST_ACCOUNT = 700_000;
const TERMS = 'ZUNT XCHG company account terms, 2026';
const ENTITY: [key: keyof CompanyXchgAccount['entity'], label: string][] = [
  ['issuer', 'company'],
  ['legalForm', 'legal form'],
  ['registerAuthority', 'register authority'],
  ['companyNumber', 'company number'],
  ['domicile', 'domicile'],
  ['lei', 'LEI'],
];

const entityOf = (kept: Kept): CompanyXchgAccount['entity'] =>
  Object.fromEntries(
    ENTITY.map(([key]) => [key, key === 'issuer' ? companyName({ kept }) : (kept.data[key] ?? '')]),
  ) as CompanyXchgAccount['entity'];

function stockOf({ data, isin }: Kept): StockRecord | undefined {
  const { shares = '', nominal = '', currency = '', shareType = '' } = data;
  if (!/^\d+$/.test(shares) || !nominal) return undefined;
  const kind = shareType.toLowerCase() || 'ordinary shares';
  return {
    shares,
    kind,
    currency,
    nominal,
    capital: capitalOf(shares, nominal),
    ...(isin && { isin }),
    recordedAt: new Date().toISOString(),
  };
}

const STOCK: [key: 'shares' | 'currency' | 'nominal' | 'isin', label: string][] = [
  ['shares', 'shares'],
  ['currency', 'currency'],
  ['nominal', 'nominal value'],
  ['isin', 'ISIN'],
];
const stockChanges = (recorded: StockRecord | undefined, now: StockRecord | undefined): string[] =>
  recorded ? STOCK.filter(([key]) => (recorded[key] ?? '') !== (now?.[key] ?? '')).map(([, label]) => label) : [];

/** The account as it is seen today, beside what the register says by now. */
export function accountNow(kept: Kept): CompanyXchgAccount | undefined {
  const { account } = kept;
  if (!account) return undefined;
  const entity = entityOf(kept);
  return {
    ...account,
    changed: ENTITY.filter(([key]) => account.entity[key] !== entity[key]).map(([key, label]) => `${label} ${entity[key] || 'empty'}`),
    issueChanged: stockChanges(account.portfolio.stock, stockOf(kept)),
  };
}

function reconciled(database: Database, { id, kept }: Company): CompanyXchgAccount['reconciliation'] {
  const booked = -yearSums(database, id)
    .filter(({ account }) => account === CAPITAL)
    .reduce((sum, { balance }) => sum + balance, 0n);
  const register = stockOf(kept)?.capital ?? '0.00';
  const state = booked === 0n ? 'not booked' : booked === companyCents(register) ? 'matches' : 'differs';
  return { state, books: centsText(booked), register };
}

/** Opens the account, and afterwards makes what is still missing of it and records the shares where they changed. */
export function lookAtAccount(database: Database, person: Person, company: Company, accept: boolean): void {
  const { id, no, kept } = company;
  if (!kept.account && !accept) refuse(400, 'Accept the account terms first');
  const stock = stockOf(kept);
  const opened: CompanyXchgAccount = kept.account ?? {
    entity: entityOf(kept),
    contract: { terms: TERMS, acceptedAt: new Date().toISOString() },
    operators: [
      { name: person.name, role: 'Owner' },
      ...kept.board.filter(({ aicr }) => aicr === 'cfo').map(({ name, title }) => ({ name, role: title })),
    ],
    bank: { currency: kept.data.currency ?? '' },
    portfolio: { account: `S-${FIRST_ACCOUNT + no}`, history: [] },
    erp: { status: 'simulated', reference: `ZUNT-${String(no).padStart(6, '0')}` },
    changed: [],
    issueChanged: [],
  };
  const { stock: recorded, history } = opened.portfolio;
  const isNew = !recorded || stockChanges(recorded, stock).length > 0;
  const portfolio = {
    ...opened.portfolio,
    ...(isNew && { stock, history: recorded ? [...history, recorded] : history }),
  };
  changeCompany(database, id, { account: { ...opened, portfolio, reconciliation: reconciled(database, company) } });
}
