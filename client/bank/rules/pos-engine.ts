// The host of a card-payment terminal, for one simulated customer and one simulated merchant. The caller keeps the ledger, and
// changes it by nothing but `applyPos`, one message at a time.

export const POS_CURRENCIES = ['EUR', 'USD', 'GBP', 'CHF', 'CAD', 'AUD', 'NZD', 'AED', 'SAR', 'SGD', 'HKD', 'CNY'];

type Mti = '0100' | '0220' | '0200' | '0400';
type Channel = 'physical' | 'web';

export interface PosMetadata {
  mode: 'online' | 'offline';
  brand: string;
  cardPresence: 'nfc' | 'nft' | 'not-present';
  invoice: string;
  invoiceSource: 'manual' | 'checkout';
  /** Agreed beforehand; never a PIN. */
  authorizationReference: string;
}

export interface PosMessage extends Partial<PosMetadata> {
  requestId: string;
  mti: Mti;
  amount: string;
  currency: string;
  channel: Channel;
  originalId?: string;
}

export interface PosTransaction {
  id: string;
  rrn: string;
  authorizationCode: string;
  amountMinor: number;
  currency: string;
  channel: Channel;
  metadata: PosMetadata;
  status: 'authorized' | 'settled' | 'reversed' | 'refunded';
  refundedMinor: number;
  at: string;
  settledAt?: string;
  reversedAt?: string;
}

interface MerchantLine {
  account: string;
  debitMinor: number;
  creditMinor: number;
}

interface PosBooking {
  id: string;
  originalId: string;
  at: string;
  kind: 'settlement' | 'refund';
  amountMinor: number;
  currency: string;
  customerChangeMinor: number;
  merchantChangeMinor: number;
  merchantLines: MerchantLine[];
}

interface PosReceiptMessage extends PosMetadata {
  mti: Mti;
  amount: string;
  currency: string;
  channel: Channel;
  originalId: string;
}

export interface PosResponse {
  simulated: true;
  metadata: PosMetadata;
  at: string;
  requestId: string;
  mti: string;
  responseCode: '00' | '51';
  responseText: string;
  transaction: PosTransaction | null;
  booking: PosBooking | null;
  scope: string;
}

export interface PosAnswer extends PosResponse {
  /** The answer of an earlier message: nothing happened again. */
  duplicate: boolean;
  accounts: PosLedgerView;
}

interface PosRequestRecord {
  fingerprint: string;
  message: PosReceiptMessage;
  response: PosResponse;
}

export interface PosLedger {
  version: 1;
  simulated: true;
  currency: string;
  customerMinor: number;
  merchantMinor: number;
  transactions: PosTransaction[];
  /** By request id, in the order in which they came. */
  requests: Record<string, PosRequestRecord>;
  journals: PosBooking[];
  invoiceDemo?: true;
}

export interface PosLedgerView {
  simulated: true;
  currency: string;
  customer: { account: string; balanceMinor: number; heldMinor: number; availableMinor: number };
  merchant: { account: string; balanceMinor: number };
  transactions: PosTransaction[];
  journals: PosBooking[];
  receipts: { message: PosReceiptMessage; response: PosResponse }[];
}

/** A message that was not taken; the ledger is as it was. */
export class PosRefusal extends Error {
  status: number;
  constructor(message: string, status = 400) {
    super(message);
    this.name = 'PosRefusal';
    this.status = status;
  }
}

const refuse = (message: string, status?: number): never => {
  throw new PosRefusal(message, status);
};

const OPENING_MINOR = 100_000;
const MOST_REQUESTS = 2000;
const SCOPE = 'Simulated accounts only. No external settlement or customer ledger changes.';
const RESPONSE_TYPES: Record<Mti, string> = { '0100': '0110', '0220': '0230', '0200': '0210', '0400': '0410' };
const METADATA = ['mode', 'brand', 'cardPresence', 'invoice', 'invoiceSource', 'authorizationReference'] as const;
const FIELDS = new Set<string>(['requestId', 'mti', 'amount', 'currency', 'channel', 'originalId', ...METADATA]);
const REQUEST_ID = /^[a-z0-9]{6,32}$/i;

const posCurrency = (currency: unknown): string =>
  POS_CURRENCIES.find((known) => known === currency) ?? refuse('Unsupported simulator currency.');

export function emptyPos(currency = 'EUR'): PosLedger {
  return {
    version: 1,
    simulated: true,
    currency: posCurrency(currency),
    customerMinor: OPENING_MINOR,
    merchantMinor: 0,
    transactions: [],
    requests: {},
    journals: [],
  };
}

/** A ledger whose customer holds just what an invoice asks for. */
export function invoiceDemoPos(currency?: string, amount?: unknown): PosLedger {
  const ledger = emptyPos(currency);
  const funded = typeof amount === 'string' && /^\d{1,12}\.\d{2}$/.test(amount) ? Number(amount.replace('.', '')) : 0;
  return funded ? { ...ledger, invoiceDemo: true, customerMinor: funded } : ledger;
}

export function posView({ currency, customerMinor, merchantMinor, transactions, journals, requests }: PosLedger): PosLedgerView {
  const held = transactions.reduce((sum, { status, amountMinor }) => sum + (status === 'authorized' ? amountMinor : 0), 0);
  return {
    simulated: true,
    currency,
    customer: { account: 'SIM-CUSTOMER', balanceMinor: customerMinor, heldMinor: held, availableMinor: customerMinor - held },
    merchant: { account: 'SIM-MERCHANT', balanceMinor: merchantMinor },
    transactions,
    journals,
    receipts: Object.values(requests).map(({ message, response }) => ({ message, response })),
  };
}

function minor(text: unknown, wide: boolean): number {
  const form = wide ? /^(0|[1-9]\d{0,11})\.\d{2}$/ : /^(0|[1-9]\d{0,5})\.\d{2}$/;
  if (typeof text !== 'string' || !form.test(text)) return refuse('Amount must be a positive decimal with two places, for example 42.00.');
  return Number(text.replace('.', '')) || refuse('Amount must be greater than zero.');
}

/** Each digit is equally likely: the last six values of a byte would favour some. */
function digits(count: number): string {
  let text = '';
  while (text.length < count) {
    for (const byte of crypto.getRandomValues(new Uint8Array(count))) if (byte < 250 && text.length < count) text += byte % 10;
  }
  return text;
}

const among = <Choice extends string>(choices: readonly Choice[], given: unknown, words: string): Choice =>
  choices.find((choice) => choice === given) ?? refuse(words);
const matching = (form: RegExp, given: unknown, words: string): string =>
  typeof given === 'string' && form.test(given) ? given : refuse(words);

function readMetadata(message: Record<string, unknown>): PosMetadata {
  const presences = ['nfc', 'nft', 'not-present'] as const;
  const mode = among(['online', 'offline'], message.mode || 'online', 'Select online or offline.');
  const cardPresence = among(presences, message.cardPresence || 'not-present', 'Select NFC, NFT or card not present.');
  const invoiceSource = among(['manual', 'checkout'], message.invoiceSource || 'manual', 'Invalid invoice source.');
  const brand = matching(/^[a-z0-9 .&()-]{1,40}$/i, message.brand ?? 'ZUNT', 'Enter a card brand of 1–40 characters.');
  const tooLong = 'Invoice number must contain at most 64 letters, digits or separators.';
  const invoice = matching(/^[a-z0-9 ./_-]{0,64}$/i, message.invoice || '', tooLong);
  const odd = 'Authorization reference must contain exactly 4 or 6 digits. Do not enter a PIN.';
  const authorizationReference = matching(/^(\d{4}|\d{6})?$/, message.authorizationReference || '', odd);
  if (mode === 'offline' && !authorizationReference) refuse('Offline simulation requires a 4- or 6-digit authorization reference.');
  if (invoiceSource === 'checkout' && !invoice) refuse('Checkout has not supplied an invoice number.');
  return { mode, brand, cardPresence, invoice, invoiceSource, authorizationReference };
}

interface Payment extends PosReceiptMessage {
  requestId: string;
  amountMinor: number;
  metadata: PosMetadata;
  fingerprint: string;
}

function readMessage(ledger: PosLedger, given: unknown): Payment {
  if (!given || typeof given !== 'object' || Array.isArray(given)) return refuse('A payment message is required.');
  const message = given as Record<string, unknown>;
  if (Object.keys(message).some((key) => !FIELDS.has(key))) {
    refuse('Only simulator fields are accepted. Do not send card numbers, PINs or security codes.');
  }
  const requestId = matching(REQUEST_ID, message.requestId, 'Request identifier must contain 6–32 letters or digits.');
  const mti = among(['0100', '0220', '0200', '0400'], message.mti, 'Supported message types: 0100, 0220, 0200, 0400.');
  posCurrency(message.currency ?? 'EUR');
  if (message.currency !== ledger.currency) refuse('Currency does not match this simulator ledger.');
  const { currency } = ledger;
  const channel = among(['physical', 'web'], message.channel, 'Select physical or web checkout.');
  const originalId = matching(/^([a-z0-9]{6,32})?$/i, message.originalId ?? '', 'Invalid original request identifier.');
  const amountMinor = minor(message.amount, !!ledger.invoiceDemo);
  const metadata = readMetadata(message);
  const said: unknown[] = [mti, amountMinor, currency, channel, originalId];
  if (METADATA.some((key) => Object.hasOwn(message, key))) said.push(metadata);
  const receipt = { mti, amount: String(message.amount), currency, channel, originalId, ...metadata };
  return { ...receipt, requestId, amountMinor, metadata, fingerprint: JSON.stringify(said) };
}

interface Outcome {
  transaction: PosTransaction | null;
  booking?: PosBooking;
}

function authorize(ledger: PosLedger, payment: Payment, at: string): Outcome {
  const { requestId, originalId, amountMinor, currency, channel, metadata } = payment;
  if (originalId) refuse('An authorization must not reference another transaction.');
  if (amountMinor > posView(ledger).customer.availableMinor) return { transaction: null };
  const transaction: PosTransaction = {
    id: requestId,
    rrn: digits(12),
    authorizationCode: digits(6),
    amountMinor,
    currency,
    channel,
    metadata,
    status: 'authorized',
    refundedMinor: 0,
    at,
  };
  ledger.transactions.push(transaction);
  return { transaction };
}

/** Settles, reverses or refunds what was authorized before. */
function followUp(ledger: PosLedger, payment: Payment, at: string): Outcome {
  const { mti, originalId, amountMinor, currency, channel } = payment;
  const transaction =
    ledger.transactions.find(({ id }) => id === originalId) ??
    refuse('Original authorization was not found in this simulator ledger.', 404);
  if (transaction.channel !== channel || transaction.currency !== currency) {
    refuse('Channel and currency must match the original authorization.');
  }
  if (mti !== '0200' && amountMinor !== transaction.amountMinor) refuse('Settlement and reversal must match the authorized amount.');
  if (mti === '0220') {
    if (transaction.status !== 'authorized') refuse('Only an unsettled authorization can be settled.', 409);
    Object.assign(transaction, { status: 'settled', settledAt: at });
    return { transaction, booking: enter(ledger, payment, 'settlement', at) };
  }
  if (mti === '0400') {
    if (transaction.status !== 'authorized') {
      refuse('Only an unsettled authorization can be reversed. Use refund after settlement.', 409);
    }
    Object.assign(transaction, { status: 'reversed', reversedAt: at });
    return { transaction };
  }
  if (transaction.status !== 'settled') refuse('Refund requires a settled payment.', 409);
  if (amountMinor > transaction.amountMinor - transaction.refundedMinor) refuse('Refund exceeds the remaining settled amount.', 409);
  if (amountMinor > ledger.merchantMinor) refuse('Merchant simulator balance is insufficient.', 409);
  transaction.refundedMinor += amountMinor;
  if (transaction.refundedMinor === transaction.amountMinor) transaction.status = 'refunded';
  return { transaction, booking: enter(ledger, payment, 'refund', at) };
}

function enter(ledger: PosLedger, payment: Payment, kind: PosBooking['kind'], at: string): PosBooking {
  const { requestId: id, originalId, amountMinor, currency } = payment;
  const toMerchant = kind === 'settlement' ? amountMinor : -amountMinor;
  const [debited, credited] =
    kind === 'settlement' ? ['Cash at bank', 'POS settlement clearing'] : ['POS settlement clearing', 'Cash at bank'];
  const booking: PosBooking = {
    id,
    originalId,
    at,
    kind,
    amountMinor,
    currency,
    customerChangeMinor: -toMerchant,
    merchantChangeMinor: toMerchant,
    merchantLines: [
      { account: debited!, debitMinor: amountMinor, creditMinor: 0 },
      { account: credited!, debitMinor: 0, creditMinor: amountMinor },
    ],
  };
  ledger.customerMinor -= toMerchant;
  ledger.merchantMinor += toMerchant;
  ledger.journals.push(booking);
  return booking;
}

/** Takes one message, or refuses it and leaves the ledger as it was. A message that comes again gets its first answer. */
export function applyPos(ledger: PosLedger, message: unknown, now = new Date()): PosAnswer {
  const payment = readMessage(ledger, message);
  const { requestId, amountMinor: _, metadata, fingerprint, ...receipt } = payment;
  const before = Object.hasOwn(ledger.requests, requestId) ? ledger.requests[requestId] : undefined;
  if (before) {
    if (before.fingerprint !== fingerprint) refuse('Request identifier was already used for a different payment.', 409);
    return { ...structuredClone(before.response), duplicate: true, accounts: posView(ledger) };
  }
  if (Object.keys(ledger.requests).length >= MOST_REQUESTS) refuse('This simulator ledger has reached its 2,000-request limit.', 409);
  const at = now.toISOString();
  const { transaction, booking = null } = (payment.mti === '0100' ? authorize : followUp)(ledger, payment, at);
  const approved = metadata.mode === 'offline' ? 'Approved in simulator; offline reference format checked only' : 'Approved';
  const response: PosResponse = {
    simulated: true,
    metadata,
    at,
    requestId,
    mti: RESPONSE_TYPES[payment.mti],
    responseCode: transaction ? '00' : '51',
    responseText: transaction ? approved : 'Insufficient simulated funds',
    transaction: structuredClone(transaction),
    booking,
    scope: SCOPE,
  };
  ledger.requests[requestId] = { fingerprint, message: receipt, response: structuredClone(response) };
  return { ...response, duplicate: false, accounts: posView(ledger) };
}
