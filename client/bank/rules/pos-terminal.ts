// What the card terminal sends, and the slips that it prints. The engine behind it keeps the money.
import { newId } from '#page/rules/new-id.ts';
import { fmt } from './money.ts';
import {
  applyPos,
  emptyPos,
  POS_CURRENCIES,
  type PosAnswer,
  type PosLedgerView,
  type PosMessage,
  type PosMetadata,
  PosRefusal,
  type PosResponse,
  type PosTransaction,
} from './pos-engine.ts';
import type { BankSheet } from './sheet-layout.ts';

/** The code of the terminal that every member's bank holds. */
export const TERMINAL = 'WEBPOS01';

export const posBrands = [
  'ZUNT',
  'Visa',
  'Mastercard',
  'American Express',
  'Discover',
  'Diners Club',
  'JCB',
  'UnionPay',
  'Maestro',
  'RuPay',
  'Elo',
  'Hipercard',
  'Mir',
  'Troy',
  'Verve',
  'mada',
  'Cartes Bancaires',
  'Bancontact',
  'girocard',
  'Other',
];

/** Where the picture of a card brand stands. */
export const brandPicture = (brand: string): string =>
  brand === 'ZUNT'
    ? '/bank-assets/dezezir-logo.webp'
    : `/pos-demo/brands/${brand === 'Other' ? 'generic' : brand.toLowerCase().replaceAll(' ', '-')}.svg`;

export const posOperation = { '0100': 'Authorization', '0220': 'Settlement', '0200': 'Refund', '0400': 'Reversal' } as const;
export type Mti = keyof typeof posOperation;

export interface PosDraft extends PosMetadata {
  /** What was typed for a brand that is not offered. */
  customBrand: string;
  currency: string;
  amount: string;
}

export const newDraft = (): PosDraft => ({
  mode: 'online',
  brand: 'ZUNT',
  customBrand: '',
  currency: 'EUR',
  amount: '',
  cardPresence: 'not-present',
  invoice: '',
  invoiceSource: 'manual',
  authorizationReference: '',
});

/** An operation without a definite result yet. Its message is sent again as it was. */
export interface PosPending {
  operation: 'pay' | Mti;
  amount: string;
  originalId: string;
  message: PosMessage;
}

type PosStatus =
  | 'PAYMENT SUCCESSFUL'
  | 'REFUND SUCCESSFUL'
  | 'REVERSAL SUCCESSFUL'
  | 'AUTHORIZED — NOT SETTLED'
  | 'PAYMENT FAILED'
  | 'RESULT UNKNOWN — RETRY';

export interface PosSlip extends Partial<PosMetadata> {
  currency: string;
  at: string;
  requestId: string;
  operation: string;
  amount: string;
  status: PosStatus;
  responseCode?: string;
  authorizationCode?: string;
  rrn?: string;
  detail: string;
  /** Balances after it, in cents. */
  customer?: number;
  merchant?: number;
  /** A copy for a demonstration, which no ledger knows. */
  codeOnly?: boolean;
  /** Of the payment that it belongs to, which can be settled, reversed or refunded from here. */
  paymentId?: string;
}

const requestId = (): string => newId().replaceAll('-', '');

export function messageOf(draft: PosDraft, mti: Mti, amount: string, originalId = ''): PosMessage {
  const { customBrand, brand, ...fields } = draft;
  return { ...fields, brand: brand === 'Other' ? customBrand : brand, requestId: requestId(), mti, amount, channel: 'web', originalId };
}

/** A payment is settled at once: the message that follows its authorization. */
export const settlementOf = (message: PosMessage, id: string): PosMessage => ({
  ...message,
  mti: '0220',
  originalId: id,
  requestId: requestId(),
});

export const posEur = (minor: number | undefined, currency: string): string => `${fmt(minor ?? 0)} ${currency}`;

const SUCCESS: Record<Mti, PosStatus> = {
  '0100': 'AUTHORIZED — NOT SETTLED',
  '0220': 'PAYMENT SUCCESSFUL',
  '0200': 'REFUND SUCCESSFUL',
  '0400': 'REVERSAL SUCCESSFUL',
};

type Sent = Pick<PosMessage, 'mti' | 'amount' | 'currency'>;

export function posMakeSlip(answer: PosResponse & Partial<Pick<PosAnswer, 'duplicate' | 'accounts'>>, message: Sent): PosSlip {
  const { metadata, at, responseCode, responseText, transaction, duplicate, accounts } = answer;
  return {
    ...metadata,
    currency: message.currency,
    at,
    requestId: answer.requestId,
    operation: posOperation[message.mti],
    amount: `${message.amount} ${message.currency}`,
    status: responseCode === '00' ? SUCCESS[message.mti] : 'PAYMENT FAILED',
    responseCode,
    authorizationCode: transaction?.authorizationCode,
    rrn: transaction?.rrn,
    paymentId: transaction?.id,
    detail: responseText + (duplicate ? ' · Duplicate request; no second booking' : ''),
    customer: accounts?.customer.balanceMinor,
    merchant: accounts?.merchant.balanceMinor,
  };
}

export function failureSlip(message: PosMessage, status: PosStatus, detail: string): PosSlip {
  const { mti, amount, currency, requestId: id, channel: _, originalId: __, ...fields } = message;
  return {
    ...fields,
    currency,
    at: new Date().toISOString(),
    requestId: id,
    operation: posOperation[mti],
    amount: `${amount || '0.00'} ${currency}`,
    status,
    detail,
  };
}

/** The lines of a slip. The authorization code is never among them. */
export function slipRows(slip: PosSlip): [label: string, value: string][] {
  const { customer, merchant, currency } = slip;
  return [
    ['Merchant', 'SIM-MERCHANT'],
    ['Customer', 'SIM-CUSTOMER'],
    ['Terminal', TERMINAL],
    ['Date', slip.at],
    ['Request', slip.requestId],
    ['Operation', slip.operation],
    ['Mode', slip.mode || 'online'],
    ['Card brand', slip.brand || 'ZUNT'],
    ['Card presence', slip.cardPresence || 'not-present'],
    ['Invoice', slip.invoice || '—'],
    ['Invoice source', slip.invoiceSource || 'manual'],
    ['Amount', slip.amount],
    ['Result', slip.status],
    ['Response', slip.responseCode || '—'],
    ['Authorization Code', slip.authorizationCode || slip.authorizationReference ? '********' : '—'],
    ['Retrieval reference', slip.rrn || '—'],
    [slip.detail, ''],
    ...(customer === undefined ? [] : [['Customer balance', posEur(customer, currency)] as [string, string]]),
    ...(merchant === undefined ? [] : [['Merchant balance', posEur(merchant, currency)] as [string, string]]),
  ];
}

export const slipHead = ({ codeOnly }: PosSlip): [string, string] => [
  codeOnly ? 'DEZEZir · DEMO COPY' : 'DEZEZir · CUSTOMER COPY',
  'SIMULATOR — NO REAL PAYMENT',
];

export const posSlipText = (slip: PosSlip): string =>
  [...slipHead(slip), ...slipRows(slip).map(([label, value]) => (value ? `${label}: ${value}` : label))].filter(Boolean).join('\n');

export const posSheet = (slip: PosSlip): BankSheet => ({
  file: `DEZEZir-slip-${slip.requestId}`,
  title: `DEZEZir · ${slip.status}`,
  subject: `DEZEZir · ${slip.status}`,
  text: posSlipText(slip),
  facts: [
    ['Environment', 'SIMULATOR — NO REAL PAYMENT'],
    ['Date', slip.at],
    ['Request', slip.requestId],
    ['Merchant', 'SIM-MERCHANT'],
  ],
  tables: [
    {
      columns: [
        ['Payment slip', 0.35],
        ['Result', 0.65],
      ],
      rows: [...slipHead(slip).map((line) => [line, '']), ...slipRows(slip)],
    },
  ],
});

/** As it goes out: two decimals, or what was typed, for the bank to refuse. */
export function amountText(typed: string): string {
  const text = typed.trim();
  if (!/^\d+(?:\.\d{0,2})?$/.test(text)) return text;
  const [whole = '', part = ''] = text.split('.');
  return `${whole.replace(/^0+(?=\d)/, '')}.${part.padEnd(2, '0')}`;
}

export const isCode = (code: string): boolean => /^(?:\d{4}|\d{6})$/.test(code);

const matches = ({ authorizationCode, metadata, currency }: PosTransaction, code: string, wanted: string): boolean =>
  currency === wanted && (authorizationCode === code || metadata.authorizationReference === code);

/** The one authorization with this code; nothing when two have it. */
export function findAuthorization(ledger: PosLedgerView | undefined, code: string, currency: string): PosTransaction | undefined {
  if (!ledger || !isCode(code)) return undefined;
  const found = ledger.transactions.filter((transaction) => matches(transaction, code, currency));
  return found.length === 1 ? found[0] : undefined;
}

/** The slip to print again for a code. In a demonstration a code that nobody knows prints a copy of its own. */
export function codeReceipt(
  ledger: PosLedgerView | undefined,
  code: string,
  draft: PosDraft,
  isDemonstration: boolean,
): PosSlip | undefined {
  const { currency } = draft;
  const transaction = findAuthorization(ledger, code, currency);
  const receipts = ledger?.receipts ?? [];
  const last = transaction && receipts.findLast(({ response }) => response.transaction?.id === transaction.id);
  if (last) return posMakeSlip(last.response, last.message);
  const isKnown = ledger?.transactions.some((one) => matches(one, code, currency));
  const declined = receipts.filter(
    ({ message, response }) => response.responseCode !== '00' && message.currency === currency && message.authorizationReference === code,
  );
  if (declined.length === 1 && !isKnown) return posMakeSlip(declined[0]!.response, declined[0]!.message);
  if (declined.length > 0 || isKnown || !isDemonstration) return undefined;
  return demoReceipt(ledger, code, draft);
}

/** A payment on a ledger of its own, which nobody sees afterwards. */
function demoReceipt(view: PosLedgerView | undefined, code: string, draft: PosDraft): PosSlip {
  const ledger = emptyPos(draft.currency);
  if (view?.currency === draft.currency) ledger.customerMinor = view.customer.availableMinor;
  const made = messageOf({ ...draft, authorizationReference: code }, '0100', amountText(draft.amount));
  const message = { ...made, invoice: made.invoice || `DEMO-${made.requestId.slice(0, 10)}` };
  try {
    const authorized = applyPos(ledger, message);
    if (authorized.responseCode !== '00') return { ...posMakeSlip(authorized, message), codeOnly: true };
    const settlement = settlementOf(message, message.requestId);
    return { ...posMakeSlip(applyPos(ledger, settlement), settlement), codeOnly: true };
  } catch (failure) {
    if (!(failure instanceof PosRefusal)) throw failure;
    return { ...failureSlip(message, 'PAYMENT FAILED', failure.message), codeOnly: true };
  }
}

const SHOWN_REFUSALS = 5;

/** What was refused lately, the newest first. */
export function refusals(ledger: PosLedgerView | undefined, slip: PosSlip | undefined): { id: string; amount: string; why: string }[] {
  const declined = (ledger?.receipts ?? [])
    .filter(({ response }) => response.responseCode !== '00')
    .map(({ message, response }) => ({
      id: response.requestId,
      amount: `${message.amount} ${message.currency}`,
      why: response.responseText,
    }));
  if (slip?.status === 'PAYMENT FAILED' && slip.detail && !declined.some(({ id }) => id === slip.requestId))
    declined.push({ id: slip.requestId, amount: slip.amount, why: slip.detail });
  return declined.slice(-SHOWN_REFUSALS).reverse();
}

interface CheckoutInvoice {
  invoice: string;
  currency: string;
  amount: string;
}

/** An invoice as the checkout page hands it over; nothing else is taken. */
export function checkoutInvoice(data: unknown): CheckoutInvoice | undefined {
  const { source, type, invoice, currency, amount } = (data ?? {}) as Record<string, unknown>;
  if (source !== 'zunt-checkout' || type !== 'pos-invoice') return undefined;
  if (typeof invoice !== 'string' || !invoice || invoice.length > 64) return undefined;
  if (typeof currency !== 'string' || !POS_CURRENCIES.includes(currency)) return undefined;
  if (typeof amount !== 'string' || !/^\d+(?:\.\d{1,2})?$/.test(amount)) return undefined;
  return { invoice, currency, amount: amountText(amount) };
}
