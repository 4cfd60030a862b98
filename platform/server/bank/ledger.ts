// The sides of the book that are not a customer's: the bank's own, and each of its holdings in its one currency.
import type { LedgerAccount } from '#bank/rules/records.ts';
import { type Database, row, rows } from '../base/data/database.ts';

/** Each takes every currency. A service that moves money of its own adds its side here. */
const LEDGER = {
  'gl:opening': 'Opening balances',
  'gl:cash': 'Cash & deposits',
  'gl:cards': 'Card payments',
  'gl:outside': 'Payments with other banks',
  'gl:exchange': 'Currency exchange',
  'gl:xchg': 'ZUNT XCHG trading wallets',
  'gl:house': 'Payments on the house’s own securities',
  'gl:fees': 'Fees & charges',
  'gl:credits': 'Card credits',
  'gl:interest': 'Interest on credits',
} as const satisfies Record<`gl:${string}`, string>;

export const holdingRef = (key: string): string => `gl:${key}`;

interface HoldingRow {
  key: string;
  name: string;
  currency: string;
}
const ofHolding = ({ key, name, currency }: HoldingRow): LedgerAccount => ({ ref: holdingRef(key), label: name, currency });
const isOwn = (side: string): side is keyof typeof LEDGER => Object.hasOwn(LEDGER, side);

export const ledgerAccounts = (database: Database): LedgerAccount[] => [
  ...Object.entries(LEDGER).map(([ref, label]) => ({ ref, label, currency: '' })),
  ...rows<HoldingRow>(database, 'select * from bank_holdings order by opened_at, key').map(ofHolding),
];

export function ledgerSide(database: Database, side: string): LedgerAccount | undefined {
  if (isOwn(side)) return { ref: side, label: LEDGER[side], currency: '' };
  const holding = row<HoldingRow>(database, 'select * from bank_holdings where key = ?', side.replace(/^gl:/, ''));
  return holding && ofHolding(holding);
}
