// Answers in the tab what the bank's server answers, from the example book.
import { accountRef } from './book.ts';
import { CARD_KINDS, MAX_CARDS } from './cards.ts';
import { DAY, type DemoBank, type DemoBook, type DemoCard, demoBalance, demoView, enter, openAccount } from './demo-book.ts';
import { exchangeEntries, quoteOf } from './exchange.ts';
import { cents, converted, costOf } from './money.ts';
import type { BankAnswer, Quote } from './records.ts';

export interface DemoRequest {
  method?: string;
  body?: unknown;
}

const DAYS_TO_IDENTIFY = 30;

const refuse = (words: string): never => {
  throw new Error(words);
};
const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value));

/** Answers one request of the bank's pages. `path` is what follows the bank's own address. */
export async function demoRequest(bank: DemoBank, book: DemoBook, path: string, request: DemoRequest = {}): Promise<BankAnswer | object> {
  const { method = 'GET', body } = request;
  const input = (body ?? {}) as Record<string, unknown>;
  const [, card = '', details = ''] = /^\/cards\/([^/]+)(\/details)?$/.exec(path) ?? [];
  const done = (made: Partial<BankAnswer> = {}): BankAnswer => {
    bank.keep(book);
    return { ...made, ...demoView(bank, book) };
  };
  if (method === 'GET' && !path) return demoView(bank, book);
  if (method === 'POST' && path === '/accounts') return done({ account: openOwn(bank, book, input) });
  if (method === 'GET' && card && details) return cardDetails(bank, book, card);
  if (method === 'PUT' && card && !details) {
    changeCard(cardOf(book, card), input);
    return done();
  }
  if (method === 'POST' && path === '/cards') return done({ card: orderCard(bank, book, input) });
  if (method === 'POST' && path === '/sponsor') return done({ account: sponsor(bank, book, input) });
  if (method === 'GET' && path.startsWith('/exchange/quote?')) {
    const asked = Object.fromEntries(new URLSearchParams(path.slice(path.indexOf('?') + 1)));
    return (await exchange(bank, book, asked)).quote;
  }
  if (method === 'POST' && path === '/exchange') return done({ booking: (await exchange(bank, book, input)).book() });
  if (method === 'POST' && path === '/transfers') return done({ booking: transfer(bank, book, input) });
  return refuse('This operation is unavailable in the public preview');
}

function openOwn(bank: DemoBank, book: DemoBook, { type, currency }: Record<string, unknown>): string {
  if (!bank.types.includes(textOf(type))) refuse('Choose an account type');
  if (!bank.currencies.includes(textOf(currency))) refuse('Choose a currency');
  return openAccount(bank, book, { type: textOf(type), currency: textOf(currency) }).id;
}

function sponsor(bank: DemoBank, book: DemoBook, input: Record<string, unknown>): string {
  const name = textOf(input.name).trim();
  const email = textOf(input.email).trim();
  if (!name) refuse('Name is required');
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) refuse("Enter the user's email address");
  if (!bank.currencies.includes(textOf(input.currency))) refuse('Choose the currency');
  return openAccount(bank, book, {
    type: input.type === 'business' ? 'business' : 'private',
    currency: textOf(input.currency),
    sponsoring: {
      holderName: name.slice(0, 120),
      holderEmail: email.toLowerCase(),
      relation: textOf(input.relation),
      identifyBy: new Date(bank.now().getTime() + DAYS_TO_IDENTIFY * DAY).toISOString(),
    },
  }).id;
}

const cardOf = ({ cards }: DemoBook, id: string): DemoCard => cards.find((card) => card.id === id) ?? refuse('This card was not found');

function cardDetails({ securityCode }: DemoBank, book: DemoBook, wanted: string): object {
  const { id, number, validThru, name } = cardOf(book, wanted);
  return { id, number, validThru, cvv: securityCode, name };
}

const limitsOf = (daily: number, monthly: number): { daily: number; monthly: number } =>
  daily <= monthly ? { daily, monthly } : refuse('The daily limit is at most the monthly limit');

function changeCard(card: DemoCard, { daily, monthly, blocked }: Record<string, unknown>): void {
  const limit = (given: unknown, before: number, field: string): number => (given === undefined ? before : cents(textOf(given), field));
  Object.assign(card, limitsOf(limit(daily, card.daily, 'daily'), limit(monthly, card.monthly, 'monthly')));
  if (typeof blocked === 'boolean') card.blocked = blocked ? 'member' : '';
}

function orderCard(bank: DemoBank, book: DemoBook, input: Record<string, unknown>): string {
  const name = textOf(input.name).replace(/\s+/g, ' ').trim();
  const kind = textOf(input.kind);
  const account = book.accounts.find(({ id }) => id === input.account) ?? refuse('Choose one of your accounts for the card');
  if (!Object.hasOwn(CARD_KINDS, kind)) refuse('Choose the card');
  if (book.cards.length >= MAX_CARDS) refuse(`A member keeps at most ${MAX_CARDS} cards`);
  if (!name || name.length > 26) refuse('The name on the card has up to 26 letters');
  const limits = limitsOf(cents(textOf(input.daily), 'daily'), cents(textOf(input.monthly), 'monthly'));
  const now = bank.now();
  const sequence = book.cards.length + 1;
  const two = (value: number): string => String(value % 100).padStart(2, '0');
  const card: DemoCard = {
    id: `demo-card-${sequence}-${now.getTime().toString(36)}`,
    number: `0000 ${bank.building.number}99 0000 ${String(sequence).padStart(4, '0')}`,
    accountId: account.id,
    name,
    kind,
    blocked: '',
    ...limits,
    validThru: `${two(now.getUTCMonth() + 1)}/${two(now.getUTCFullYear() + 4)}`,
    orderedAt: now.toISOString(),
  };
  book.cards.push(card);
  return card.id;
}

function transfer(bank: DemoBank, book: DemoBook, input: Record<string, unknown>): number {
  const to = textOf(input.to).trim();
  const sender = book.accounts.find(({ id }) => id === input.from);
  const receiver = book.accounts.find(({ id, number }) => id === to || number === to);
  if (!sender || !receiver || sender === receiver) return refuse('Choose two different accounts');
  if (sender.currency !== receiver.currency) refuse('Both accounts need the same currency');
  const amount = cents(textOf(input.amount));
  const fee = costOf(bank.fees, 'transfer', amount);
  if (amount + fee > demoBalance(book, sender.id)) refuse('Not covered by the balance');
  const debit = accountRef(sender.id);
  const { currency } = sender;
  const booking = enter(bank, book, {
    debit,
    credit: accountRef(receiver.id),
    amount,
    text: textOf(input.text).slice(0, 140) || 'Transfer',
    reference: textOf(input.reference).slice(0, 60),
    currency,
  });
  if (fee) enter(bank, book, { debit, credit: 'Fees & charges', amount: fee, text: 'Transfer fee', currency });
  return booking;
}

/** What an exchange would bring, and the way to book it. The balance is looked at when it is booked: the rate has taken its time. */
async function exchange(bank: DemoBank, book: DemoBook, input: Record<string, unknown>): Promise<{ quote: Quote; book(): number }> {
  const source = book.accounts.find(({ id }) => id === input.from);
  const target = book.accounts.find(({ id }) => id === input.to);
  if (!source || !target || source.currency === target.currency) return refuse('Choose an account in another currency');
  const amount = cents(textOf(input.amount));
  const { rate, source: rateSource, at } = await bank.demoRate(source.currency, target.currency);
  const arriving = converted(amount, rate);
  const cost = costOf(bank.fees, 'exchange', amount);
  if (!arriving) refuse('Enter an amount above 0.00');
  return {
    quote: quoteOf({ from: source.currency, to: target.currency, amount, arriving, cost, rate, source: rateSource, at }),
    book() {
      if (amount + cost > demoBalance(book, source.id)) refuse('Not covered by the balance');
      return exchangeEntries({ source, target, amount, arriving, cost })
        .map((entry) => enter(bank, book, entry))
        .at(0)!;
    },
  };
}
