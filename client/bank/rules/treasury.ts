// The bank's own ledger beside its customers' book, and the accounts that it keeps at other banks.
import { searchable } from '#page/rules/searchable.ts';

export type TreasuryType = 'common' | 'suspense';

export interface TreasuryAccount {
  id: string;
  number: string;
  name: string;
  type: TreasuryType;
  /** A currency's code or an instrument's symbol. */
  currency: string;
  /** Debit less credit. */
  balance: string;
}

interface TreasuryCorrespondent {
  id: string;
  bankName: string;
  currency: string;
  accountId: string;
}

export interface TreasuryMessage {
  direction: 'outbox' | 'inbox';
  format: string;
  status: string;
  clearingAccount?: { kind: 'network' | 'treasury'; id: string; label: string; currency: string };
  content: string;
}

export interface TreasuryJournal {
  id: string;
  reference: string;
  currency: string;
  amount: string;
  debit: string;
  credit: string;
  date: string;
  evidence: string;
  bookedAt: string;
  bookedBy: string;
  /** The journal that this one takes back. */
  reverses?: string;
}

/** Where money for one of the bank's accounts at another bank is sent. */
export interface Routing {
  label: string;
  country: string;
  currency: string;
  bankName: string;
  accountHolder: string;
  accountType: string;
  accountNumber: string;
  bic: string;
  aba: string;
  bankAddress: string;
  holderAddress: string;
  transitNumber: string;
  institutionNumber: string;
  intermediaryBank: string;
  intermediaryBic: string;
  intermediaryAccount: string;
  reference: string;
}
export type RoutingField = keyof Routing;

export interface NetworkAccount extends Routing {
  id: string;
  /** Grows with every save. */
  revision: string;
  commonAccountId: string;
  evidence: string;
}

/** The longest text of each field, and which of them a record needs. */
export const ROUTING_LENGTHS: Record<RoutingField | 'evidence' | 'commonAccountId', number> = {
  label: 120,
  country: 2,
  currency: 3,
  commonAccountId: 60,
  bankName: 140,
  accountHolder: 140,
  accountType: 7,
  accountNumber: 70,
  bic: 11,
  aba: 9,
  bankAddress: 300,
  holderAddress: 300,
  transitNumber: 30,
  institutionNumber: 30,
  intermediaryBank: 140,
  intermediaryBic: 11,
  intermediaryAccount: 70,
  reference: 300,
  evidence: 300,
};
export const NEEDED_ROUTING = ['label', 'country', 'currency', 'commonAccountId', 'bankName', 'accountHolder', 'accountNumber'] as const;
/** Opens a common account of its own for a new record. */
export const NEW_COMMON = '__new__';

export interface TreasuryBook {
  currencies?: string[];
  accounts: TreasuryAccount[];
  correspondents: TreasuryCorrespondent[];
  networkAccounts: NetworkAccount[];
  reconciliations: unknown;
  /** Oldest first. */
  messages: TreasuryMessage[];
  trialBalance: unknown;
  auditValid: boolean;
  /** The newest, oldest of them first; so many stand before them. */
  journals: TreasuryJournal[];
  earlierJournals?: number;
  audit: Record<string, unknown>[];
  earlierAudit?: number;
}

/** What was made by a write, and the whole book after it. */
export interface TreasuryAnswer {
  result: { id?: string };
  book: TreasuryBook;
}

export const INSTRUMENTS = ['ZG', 'ZGi', 'QUORLEN_GREEN_BOND'];
export const unitsOf = ({ currencies }: Pick<TreasuryBook, 'currencies'>, otherwise: readonly string[]): string[] => [
  ...(currencies ?? otherwise),
  ...INSTRUMENTS,
];

export interface AccountFilter {
  query: string;
  type: string;
  currency: string;
}

export function accountsFor(accounts: readonly TreasuryAccount[], { query, type, currency }: AccountFilter): TreasuryAccount[] {
  const words = searchable(query.trim());
  return accounts.filter(
    (one) =>
      (!type || one.type === type) &&
      (!currency || one.currency === currency) &&
      [one.number, one.name, one.currency, one.type].some((text) => searchable(text).includes(words)),
  );
}

export const isFound = ({ label, bankName, currency, accountNumber }: Routing, query: string): boolean => {
  const words = searchable(query.trim());
  return [label, bankName, currency, accountNumber].some((text) => searchable(text).includes(words));
};
