// What the bank answers. Every screen is drawn from one `BankView`, and every write answers a whole new one.

import type { KycFiles } from '#identity-check/rules/review.ts';
import type { Routing } from './treasury.ts';

export interface BankAccount {
  id: string;
  number: string;
  holderName: string;
  /** The holder's user name. */
  holderEmail?: string;
  type: string;
  currency: string;
  status: 'active' | 'blocked';
  openedAt: string;
  balance: string;
  balanceText: string;
  /** What can be spent, where something is held on the account, such as for a card payment. */
  available?: string;
  /** Who opened the account for this holder. */
  sponsoredBy?: { name: string; relation: string };
  identified?: boolean;
  /** By when the holder of a sponsored account must identify themselves. */
  identifyBy?: string;
  company?: true;
  /** The member looks after it for its holder. */
  managed?: true;
}

export interface StatementRow {
  id: string;
  booking: number;
  date: string;
  text: string;
  reference: string;
  counterpart: string;
  /** Money out begins with "-". */
  amount: string;
  balance: string;
  currency: string;
  reversed: boolean;
  reversal: boolean;
  bookedBy?: string;
  /** Bookings that are one thing with it, such as an exchange, and are only taken back together. */
  together?: number[];
  account?: string;
}

export interface BankCard {
  id: string;
  accountId: string;
  accountNumber: string;
  currency: string;
  last4: string;
  name: string;
  kind: string;
  /** What its holder chose; the look of its kind without it. */
  design?: string;
  state: string;
  blocked: string;
  daily: string;
  monthly: string;
  orderedAt: string;
  /** The last load of an offline card, for its holder alone. */
  offline?: OfflineLoad;
}

/** What the back of a card tells, for as long as it is turned. */
export interface CardDetails {
  number: string;
  /** Month and year, such as 12/29. */
  validThru: string;
  cvv: string;
}

/** Money that waits on an offline card for whoever knows its code. */
export interface OfflineLoad {
  status: 'valid' | 'expired' | 'used' | 'locked';
  number: string;
  code: string;
  amount: string;
  collected: string;
  left: string;
  startsAt: string;
  expiresAt: string;
}

export interface CardPayment {
  no: string;
  accountNumber: string;
  /** The card as others may see it. */
  card: string;
  merchant: string;
  sector: string;
  paidAt: string;
  /** Empty until the payment has left the account. */
  debitedAt: string;
  amount: string;
  currency: string;
  status: 'successful' | 'reversed' | 'rejected';
  reason: string;
}

/** Twice a day the bank takes what was paid by card from the accounts. */
export interface ReconciliationRun {
  no: string;
  cutoff: string;
  count: number;
  totals: { currency: string; debited: string; credited: string; commission: string }[];
  matched: boolean;
}

export interface CreditPlanRow {
  no: number;
  due: string;
  days: number;
  interest: string;
  principal: string;
  instalment: string;
  /** Still owed after it. */
  rest: string;
}

export interface CreditSpending {
  text: string;
  at: string;
  /** The part that the credit paid. */
  amount: string;
  open: string;
  interest: string;
}

/** What a card may spend beyond its account's balance. */
export interface CreditLine {
  id: string;
  no: string;
  cardId: string;
  status: string;
  currency: string;
  limit: string;
  drawn: string;
  available: string;
  /** The interest that was booked so far. */
  booked: string;
  drawnMinor: number;
  /** The interest that runs up and was not booked when this was answered, in millionths of a cent. */
  unbookedMicro: number;
  /** A year's interest in millionths: 9.5 % is 95,000. */
  rate: number;
  rateText: string;
  collateral: { text: string };
  /** How much of the collateral's value the credit may be, in per cent. */
  advance: number;
  months: number;
  plan: CreditPlanRow[];
  planInterest: string;
  planTotal: string;
  spendings: CreditSpending[];
}

export interface SponsoredAccount {
  id: string;
  number: string;
  type: string;
  currency: string;
  status: string;
  holderName: string;
  holderEmail: string;
  relation: string;
  identifyBy: string;
  identified: boolean;
  /** False while the person has not registered yet. */
  registered?: boolean;
  cards?: { id: string; designedAt: string }[];
}

/** What the bank takes a fee for. */
export type FeeKind = 'exchange' | 'transfer' | 'card';

export interface Fee {
  kind: FeeKind;
  label: string;
  fixed: string;
  /** A hundred basis points are one per cent. */
  bps: string;
}

export interface BankUser {
  username: string;
  name: string;
  since: string;
  addresses?: string[];
}

/** An account at another bank to which the member sent before. */
export interface ExternalBeneficiary {
  id: string;
  name: string;
  iban: string;
  bic: string;
  bankName: string;
  currency: string;
  country: string;
}

/** One of the bank's own sides of a booking. */
export interface LedgerAccount {
  ref: string;
  label: string;
  /** Empty when it takes every currency. */
  currency: string;
}

export interface Customer {
  key: string;
  name: string;
  email: string;
  accounts: string[];
  currencies: string[];
  /** What moved on their accounts, by currency. */
  turnover: string[];
  cards: number;
  /** The code of their card terminal, if they have one. */
  pos: string;
  light: 'red' | 'green';
  /** While they are blocked: what they have to do. */
  note: string;
  canBlock: boolean;
  canUnblock: boolean;
  /** How far their identity check is, and its id. */
  identity: string;
  kycId: string;
  kycFiles?: KycFiles;
}

/** A booking on any of a customer's accounts. */
export type HistoryRow = StatementRow & { account: string };

/** Something that the bank itself owns. */
export interface Holding {
  key: string;
  ref: string;
  name: string;
  kindLabel: string;
  currency: string;
  note: string;
  balance: string;
  balanceText: string;
}

/** A part of a long list, in its own order: `from` is the place of its first row, and `count` how many there are in all. */
export interface ListPart<Row> {
  count: number;
  from: number;
  rows: Row[];
}

/** Of a search also what was found comes to. */
export interface StatementPart extends ListPart<StatementRow> {
  moneyIn?: string;
  moneyOut?: string;
}

/** Of a long list its newest rows come along; how many older ones there are is told beside it. */
export interface BankView {
  /** Of the requests that the page named as sent without an answer: those that were carried out. */
  arrived?: string[];
  building?: { number: string; name: string };
  user?: BankUser;
  /** What the bank asks of this member before they can go on. */
  asked?: string[];
  accounts: BankAccount[];
  /** To staff: names the state of accounts and customers. A page that has one is told only what changed in them since. */
  state?: string;
  onlyChanges?: true;
  /** By account, oldest first. */
  statements?: Record<string, StatementRow[]>;
  earlier?: Record<string, number>;
  cards?: BankCard[];
  /** Newest first. */
  cardPayments?: CardPayment[];
  credits?: CreditLine[];
  /** To staff: what the holder of the open account has in digital assets. */
  pledgeable?: PledgeableAsset[];
  reconciliations?: ReconciliationRun[];
  sponsoring?: SponsoredAccount[];
  unidentified?: boolean;
  /** Where money from other banks can be sent. */
  receivingBanks?: (Routing & { id: string })[];
  beneficiaries?: ExternalBeneficiary[];
  fees?: Fee[];
  customers?: Customer[];
  /** Of the one account that staff look at. */
  statement?: { account: string; rows: StatementRow[]; earlier?: number };
  /** Newest first. */
  /** The newest first, and how many stand before them. */
  customerHistory?: { customer: string; rows: HistoryRow[]; earlier: number };
  ledgerAccounts?: LedgerAccount[];
  holdings?: Holding[];
  holdingKinds?: { key: string; label: string }[];
  holdingStatement?: { holding: string; rows: StatementRow[]; earlier?: number };
  check?: BookkeepingCheck;
  trialBalance?: LedgerSum[];
  /** Newest first. */
  journal?: JournalRow[];
  earlierJournal?: number;
}

export interface PledgeableAsset {
  symbol: string;
  units: string;
}

export interface LedgerSum {
  account: string;
  currency: string;
  debit: string;
  credit: string;
}

export interface JournalRow {
  date: string;
  booking: number;
  text: string;
  reference: string;
  reversed: boolean;
  debit: string;
  credit: string;
  amount: string;
  bookedBy: string;
}

/** What the bank's server found in its own book. */
export interface BookkeepingCheck {
  ok: boolean;
  bookings: number;
  problems: { text: string }[];
  /** Differences beyond those listed. */
  more: number;
  totals: { currency: string; debit: string; credit: string; equal: boolean }[];
}

/** The answer of a write, with what it made. */
export interface BankAnswer extends BankView {
  account?: string;
  card?: string;
  booking?: number;
  holding?: string;
  /** The request had been carried out before: nothing was booked again. */
  repeated?: true;
  /** A colleague had taken the booking back before. */
  wasReversed?: true;
  /** Why a card payment was not taken, also when it is asked for again. */
  rejected?: string;
}

export interface Quote {
  from: string;
  to: string;
  rate: string;
  converted: string;
  fee: string;
  total: string;
  /** `ecb` for the central bank's reference rate. */
  source: string;
  at: string;
}

/** The price of one unit of a currency in another. */
export interface Rate {
  rate: number;
  source: string;
  at: string;
}
