import { beforeEach, expect, test, vi } from 'vitest';
import { sayAtField } from '#page/forms/say-at-field.ts';
import { fill } from '#ui/fill.ts';
import markup from '../../pages/exchange/index.html?raw';
import { renderBook } from './book.ts';
import { startMarket } from './market.ts';
import { h } from './parts.ts';
import type { BankingBook, InstrumentFeed, MarketEntry, MarketPageConfig } from './rules/records.ts';
import { state } from './state.ts';
import './banking.ts';

const security = { symbol: 'OSTR', kind: 'share', status: 'listed', currency: 'CHF', name: 'Ostrelund', issuer: 'Ostrelund PLC', units: 5 };
const feed = (): InstrumentFeed => ({
  instrument: security,
  summary: { last: '84.20', change: '0.5', bid: '84.10', bidQty: 3 },
  book: { bids: [{ price: '84.10', qty: '3' }], asks: [{ price: '84.30', qty: '4' }] },
  trades: [{ at: '2026-12-22T10:00:00Z', price: '84.20', qty: '1', side: 'sell' }],
  candles: [{ d: '2026-12-22', o: '84', h: '85', l: '83', c: '84.2', v: '10' }],
  actions: [],
});
const entry = { ...security, last: '84.20', changePct: '0.5', isin: 'ZZ1' } as unknown as MarketEntry;
const bankBook: BankingBook = {
  offers: [
    { side: 'SELL', price: '90.50', quantity: '3', orders: 4 },
    { side: 'BUY', price: '89', quantity: '10', orders: 1 },
  ],
  trades: [{ executed_at: '2026-12-22T09:00:00Z', price: '90', quantity: '2' }],
};

/** What the server answers, by the address's last part. A function can make somebody wait. */
let answers: Record<string, () => unknown>;
const text = (selector: string): string => document.querySelector(selector)!.textContent!.trim();
const opened: string[] = [];

function start(config: Partial<MarketPageConfig>): void {
  const page = new DOMParser().parseFromString(markup, 'text/html');
  const block = h(
    'script',
    { id: 'xcConfig', type: 'application/json' },
    JSON.stringify({ debtKinds: ['bond'], kinds: { share: 'Share' }, ...config }),
  );
  document.body.replaceChildren(block, page.querySelector('main')!);
  startMarket();
}

beforeEach(() => {
  opened.length = 0;
  answers = { markets: () => ({ markets: [entry] }), OSTR: feed };
  window.zuntDesktopWindow = (path, options) => opened.push(`${path} ${options?.name?.slice(0, 10)}`) > 0;
  vi.stubGlobal('fetch', async (path: string) => {
    const name = path.includes('/banking/') ? 'bank' : path.split('/').at(-1)!;
    const body = await answers[name]?.();
    return new Response(JSON.stringify(body ?? { error: 'Not now' }), {
      status: body ? 200 : 503,
      headers: { 'Content-Type': 'application/json' },
    });
  });
});

test('of a security that the bank trades only the bank’s own picture shows, and every order goes to its window', async () => {
  let read!: (book: BankingBook) => void;
  answers.bank = () =>
    new Promise((resolve) => {
      read = resolve;
    });
  start({ banking: true });
  await vi.waitFor(() => expect(text('#xcChange')).toBe('Last DEZEZir trade'));
  // Before the bank has answered, too.
  expect([text('#xcLast'), text('#xcTrades'), text('#xcAsks'), text('#xcSpreadLast')]).toEqual(['—', '', '', 'No open orders.']);
  expect(text('#xcList')).toBe('OSTRDEZEZirOstrelundCHF');
  read(bankBook);
  await vi.waitFor(() => expect(text('#xcLast')).toBe('90.00'));
  expect([text('#xcAsks'), text('#xcBids'), text('#summary > div')]).toEqual(['90.503 × 4', '89.0010 × 1', 'DEZEZir bid89.00 × 10']);

  document.querySelector<HTMLElement>('#xcAsks > div')!.click();
  const field = (id: string, value: string): void => {
    const input = document.querySelector<HTMLInputElement>(id)!;
    input.value = value;
    input.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const submit = (): string => {
    document.querySelector<HTMLElement>('#xcSubmit')!.click();
    return text('#xcTicketMsg');
  };
  field('#xcQty', '1e3');
  expect(submit()).toBe('Enter a positive quantity.');
  field('#xcQty', '0.5');
  field('#xcPrice', '-1');
  expect(submit()).toBe('Enter a positive price.');
  field('#xcPrice', '90');
  expect(submit()).toBe('');
  document.querySelector<HTMLElement>('#xcBankPortfolio')!.click();
  expect(opened).toEqual([
    '/exchange/trade?symbol=OSTR&side=BUY&quantity=3&price=90.50 portfolio-',
    '/exchange/trade?symbol=OSTR&side=buy&quantity=0.5&price=90 portfolio-',
    '/exchange/trade?view=portfolio portfolio-',
  ]);
  window.zuntDesktopWindow = () => false;
  expect(submit()).toBe('Open the trading window using Buy or Sell again.');
});

test('a bank’s book that cannot be read says why, in place of its prices', async () => {
  start({ banking: true });
  await vi.waitFor(() =>
    expect([text('#xcSpreadLast'), text('#xcNoTrades'), text('#xcChart')]).toEqual([
      'Not now',
      'Not now',
      expect.stringContaining('Not now'),
    ]),
  );
});

test('somebody at the keys stays at a price while the book moves, and at its neighbour when it goes', async () => {
  const levels = (...prices: string[]) => prices.map((price) => ({ price, qty: '5' }));
  const show = (...bids: string[]): void => {
    state.data = { ...feed(), book: { bids: levels(...bids), asks: [] } };
    renderBook();
  };
  start({});
  await vi.waitFor(() => expect(text('#xcSymbol')).toBe('OSTR'));
  show('84', '83', '82');
  const row = document.querySelectorAll<HTMLElement>('#xcBids > div')[1]!;
  row.focus();
  show('84.50', '84', '83');
  expect([document.activeElement, row.textContent]).toEqual([row, '83.005']);
  show('84.50', '84');
  expect(document.activeElement!.textContent).toBe('84.005');
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(document.querySelector<HTMLInputElement>('#xcPrice')!.value).toBe('84');
});

test('in a low window a pressed price is seen in its order, and whoever only chooses a security reads on', async () => {
  answers.markets = () => ({ markets: [entry, { ...entry, symbol: 'VELA' }] });
  start({});
  await vi.waitFor(() => expect(text('#xcBids')).not.toBe(''));
  const column = document.querySelector<HTMLElement>('.xc-side')!;
  Object.assign(column.style, { height: '60px', overflow: 'auto' });
  column.scrollTop = 40;
  document.querySelector<HTMLElement>('#xcBids > div')!.click();
  expect(column.scrollTop).toBe(0);
  column.scrollTop = 40;
  document.querySelector<HTMLElement>('#xcList [data-symbol=VELA]')!.click();
  expect(column.scrollTop).toBe(40);
});

test('whoever comes back to their sheets reads what was done with them from a company’s window meanwhile', async () => {
  const read = vi.fn(() => ({ mine: [], review: [], role: {} }));
  Object.assign(answers, { me: () => ({ signedIn: true }), listings: read });
  start({ signedIn: true });
  document.querySelector<HTMLElement>('[data-tab=list]')!.click();
  await vi.waitFor(() => expect(read.mock.calls.length).toBeGreaterThan(1));
  read.mockClear();
  dispatchEvent(new Event('focus'));
  // Sooner than by itself.
  await vi.waitFor(() => expect(read).toHaveBeenCalled(), 2000);
});

test('whoever calls the list of securities writes what they look for', async () => {
  start({});
  document.querySelector<HTMLElement>('.xc-call-list')!.click();
  await vi.waitFor(() => expect(document.activeElement!.id).toBe('xcSearch'));
});

test('whoever wants half of their money’s worth before there is a price is asked for it', async () => {
  const none = { open: [], history: [], positions: [], trades: [], movements: [], listings: [], actions: [] };
  const cash = [{ currency: 'CHF', balance: '1000', available: '1000' }];
  answers.me = () => ({ signedIn: true, registered: true, wallet: { ...none, cash } });
  start({ signedIn: true });
  await vi.waitFor(() => expect([text('#xcFree'), text('#xcBids')]).toEqual(['1,000.00 CHF', '84.103']));
  const [price, quantity] = ['#xcPrice', '#xcQty'].map((id) => document.querySelector<HTMLInputElement>(id)!);
  const half = document.querySelector<HTMLElement>('[data-pct="50"]')!;
  half.click();
  expect([document.activeElement, quantity!.value, text('.error')]).toEqual([price, '', 'Enter a price such as 84.20']);
  document.querySelector<HTMLElement>('#xcBids > div')!.click();
  sayAtField(quantity!, 'Enter a whole number of units');
  half.click();
  expect([quantity!.value, document.querySelector('.error')]).toEqual(['5', null]);
});

test('without a list the exchange says so, and the next one chooses a security', async () => {
  answers.markets = () => undefined;
  start({});
  await vi.waitFor(() => expect(text('#xcNoList')).toBe('The exchange is not available. Try again'));
});

test('a redraw keeps what was typed, the focus and what a form said; what has another key is another', () => {
  const place = document.body.appendChild(h('div'));
  const card = (key: string, words: string) =>
    h('form', { 'data-key': key }, h('label', {}, words, h('input', { value: '' })), h('p', { 'data-kept': true }));
  fill(place, card('a', 'one'), card('b', 'two'));
  const [, second] = place.querySelectorAll('input');
  second!.value = 'typed';
  second!.focus();
  place.querySelectorAll('p')[1]!.textContent = 'Refused';
  fill(place, h('p', { 'data-key': 'new' }), card('b', 'three'), card('c', 'four'));
  expect([document.activeElement, second!.value, place.textContent]).toEqual([second, 'typed', 'threeRefusedfour']);
  expect(place.querySelectorAll('input')[1]!.value).toBe('');
  place.remove();
});

test('a chosen security never stands beside the price of the last one, however long its own figures take', async () => {
  answers.markets = () => ({ markets: [entry, { ...entry, symbol: 'VELA', last: '17.86', changePct: '-1' }] });
  start({});
  await vi.waitFor(() => expect(text('#xcLast')).toBe('84.20'));
  document.querySelector<HTMLElement>('#xcList [data-symbol=VELA]')!.click();
  expect([text('#xcSymbol'), text('#xcLast'), text('#xcChange')]).toEqual(['VELA', '17.86', '-1.00%']);
});

test('an order goes to the bank also while the figures of a security that it trades are still to come', async () => {
  answers.markets = () => ({ markets: [entry, { ...entry, symbol: 'VELA' }] });
  start({ banking: true, signedIn: true });
  await vi.waitFor(() => expect(text('#xcChange')).toBe('Last DEZEZir trade'));
  answers.VELA = () => new Promise(() => {});
  document.querySelector<HTMLElement>('#xcList [data-symbol=VELA]')!.click();
  document.querySelector<HTMLInputElement>('#xcQty')!.value = '2';
  document.querySelector<HTMLInputElement>('#xcPrice')!.value = '17';
  document.querySelector<HTMLElement>('#xcSubmit')!.click();
  expect(opened).toEqual(['/exchange/trade?symbol=VELA&side=buy&quantity=2&price=17 portfolio-']);
});
