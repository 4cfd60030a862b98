// Where a transfer goes, found from what somebody typed, and the sheet that tells another bank about it.
import type { BankAccount } from './records.ts';
import type { BankSheet } from './sheet-layout.ts';
import type { Routing } from './treasury.ts';

/** The same for every way to write an account's number. */
export const transferAccountKey = (value: string | undefined): string => (value ?? '').replace(/[\s-]/g, '').toUpperCase();

export type KnownRouting = Partial<Routing>;
type KnownAccount = Pick<BankAccount, 'id' | 'number' | 'currency' | 'status'> & Partial<BankAccount>;

type TransferDestination<Account = KnownAccount, Known = KnownRouting> =
  | { kind: 'empty' }
  | { kind: 'error'; error: string }
  | { kind: 'internal'; account?: Account; number?: string }
  | { kind: 'external'; record?: Known };

const INTERNAL = /^\d{2}-?\d{6}-?\d{2}$/;
const ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export function resolveTransferDestination<Account extends KnownAccount, Known extends KnownRouting>(
  accounts: readonly Account[],
  records: readonly Known[],
  source: Pick<KnownAccount, 'id' | 'currency'>,
  typed: string,
  member: boolean,
): TransferDestination<Account, Known> {
  const key = transferAccountKey(typed);
  const error = (words: string) => ({ kind: 'error', error: words }) as const;
  if (!key) return { kind: 'empty' };
  const account = accounts.find(({ number }) => transferAccountKey(number) === key);
  if (account) {
    if (account.status !== 'active') return error('The destination account is not active.');
    if (account.id === source.id) return error('Choose a different destination account.');
    if (account.currency !== source.currency)
      return error(`The accounts have different currencies. Choose an account in ${source.currency}.`);
    return { kind: 'internal', account };
  }
  if (INTERNAL.test(typed.replace(/\s/g, ''))) {
    if (!member) return error('This internal account number was not found in this bank.');
    return { kind: 'internal', number: `${key.slice(0, 2)}-${key.slice(2, 8)}-${key.slice(8)}` };
  }
  if (member && ADDRESS.test(typed.trim())) return { kind: 'internal', number: typed.trim() };
  const matching = records.filter(
    ({ accountNumber, currency }) => currency === source.currency && transferAccountKey(accountNumber) === key,
  );
  if (matching.length > 1)
    return error('More than one registered account matches. Resolve the duplicate routing details in the account register.');
  return { kind: 'external', record: matching[0] };
}

/** With both marks an amount can mean one thing only, as in 1.599,00, which the register writes with its currency. */
export const AMOUNT_PATTERN = '(€\\s*)?(\\d+([.,]\\d{1,2})?|[1-9]\\d{0,2}((\\.\\d{3})+,|(,\\d{3})+\\.)\\d{1,2})';

/** What was typed, with a point before the cents. Undefined when it is no amount above nothing. */
export function transferAmount(typed: string, currency: string): string | undefined {
  if (!new RegExp(`^${AMOUNT_PATTERN}$`).test(typed) || !/[1-9]/.test(typed)) return undefined;
  if (typed.startsWith('€') && currency !== 'EUR') return undefined;
  return typed
    .replace(/[€\s]/g, '')
    .replace(/[.,](?=\d{3})/g, '')
    .replace(',', '.');
}

export type SheetRow = readonly [label: string, value: string | undefined];

/** What a payer or another bank needs to know of an account. */
export const bankFacts = (routing: KnownRouting): SheetRow[] => [
  ['Bank', routing.bankName],
  ['Bank country', routing.country],
  ['BIC / SWIFT', routing.bic],
  [routing.accountType === 'iban' ? 'IBAN' : 'Account number', routing.accountNumber],
  ['Account holder', routing.accountHolder],
  ['Account holder address', routing.holderAddress],
  ['Bank address', routing.bankAddress],
  ['ABA routing number', routing.aba],
  ['Transit number', routing.transitNumber],
  ['Institution number', routing.institutionNumber],
  ['Intermediary bank', routing.intermediaryBank],
  ['Intermediary BIC / SWIFT', routing.intermediaryBic],
  ['Intermediary account', routing.intermediaryAccount],
  ['Standing instructions', routing.reference],
];

const PIECE = 78;

/** A long value takes several rows of a printed table. */
export const transferSheetRows = (rows: readonly SheetRow[]): string[][] =>
  rows.flatMap(([label, value = '']) => {
    const characters = [...value];
    const pieces = Array.from({ length: Math.max(1, Math.ceil(characters.length / PIECE)) }, (_, at) =>
      characters.slice(at * PIECE, (at + 1) * PIECE).join(''),
    );
    return pieces.map((piece, at) => [at ? '' : label, piece]);
  });

export const filledRows = (rows: readonly SheetRow[]): SheetRow[] => rows.filter(([, value]) => value?.trim());

export type Direction = 'outgoing' | 'incoming';

export function buildTransferSheet(direction: Direction, rows: readonly SheetRow[]): BankSheet {
  const filled = filledRows(rows);
  const title = `${direction === 'outgoing' ? 'Outgoing' : 'Incoming'} transfer instructions`;
  const told = filled.map(([label, value]) => `${label}: ${value}`);
  const note = 'Account routing instructions. This document does not confirm payment or settlement.';
  return {
    file: `${direction}-transfer-instructions`,
    title,
    subject: title,
    text: [title, '', ...told, '', note].join('\n'),
    facts: [],
    tables: [
      {
        columns: [
          ['Field', 0.28],
          ['Details', 0.72],
        ],
        rows: transferSheetRows(filled),
      },
    ],
  };
}
