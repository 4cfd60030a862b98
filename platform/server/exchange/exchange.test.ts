import { beforeAll, expect, test } from 'vitest';
import { decimal } from '#exchange/rules/decimal.ts';
import type { ListingBankState } from '#exchange/rules/listing-records.ts';
import type { InstrumentFeed, MarketEntry, OrderAnswer, XchgMember } from '#exchange/rules/records.ts';
import { rows, run } from '../base/data/database.ts';
import { personAt, personById } from '../base/people/sessions.ts';
import { wordFile } from '../base/words/word-file.fixture.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';
import { bankingBookOf, feedOf } from './feed.ts';
import { newListing } from './listings.ts';
import { placeOrder } from './orders.ts';
import { marketEntries } from './securities.ts';
import { tradeRound } from './traders.ts';
import { addCash, addUnits, cashOf } from './wallets.ts';

const { platform, visitor, signedIn } = testPlatform();
const ME = '/marketplace/api/xchg/me';
const LISTINGS = '/marketplace/api/xchg/listings';
let anna: Visitor;
let jonas: Visitor;
let pavel: Visitor;
beforeAll(async () => {
  anna = await signedIn('member@zunt.example');
  jonas = await signedIn('second@zunt.example');
  pavel = await signedIn('admin@zunt.example');
});

const feed = async (symbol: string): Promise<InstrumentFeed> => (await visitor().get(`/api/xchg/markets/${symbol}`)).body;
const account = async (who: Visitor): Promise<XchgMember> => (await who.get(ME)).body;
const market = async (symbol: string): Promise<MarketEntry | undefined> =>
  (await visitor().get('/api/xchg/markets')).body.markets.find((entry: MarketEntry) => entry.symbol === symbol);
const cash = ({ wallet }: XchgMember, currency: string) => wallet!.cash.find((one) => one.currency === currency);

test('an order across the spread is filled at the waiting price, and once however often it comes', async () => {
  const { book } = await feed('HLVT');
  const [best] = book.asks;
  const before = await account(jonas);
  const order = { symbol: 'HLVT', side: 'buy', type: 'limit', price: '230', qty: '2' };
  const key = { 'Idempotency-Key': 'first' };
  const answers = [await jonas.post(`${ME}/orders`, order, key), await jonas.post(`${ME}/orders`, order, key)];
  for (const { body } of answers) expect(body).toMatchObject({ status: 'filled', filled: '2', reason: '' } satisfies Partial<OrderAnswer>);
  const after = await account(jonas);
  expect(after.answered).toEqual({ first: { status: 'filled', filled: '2', reason: '' } });
  expect(after.wallet!.positions.find(({ symbol }) => symbol === 'HLVT')!.qty).toBe('62');
  expect(Number(cash(after, 'EUR')!.balance)).toBeCloseTo(Number(cash(before, 'EUR')!.balance) - 2 * Number(best!.price), 6);
  // A device that was away for weeks still learns it.
  run(platform.database, 'update answered_requests set answered_at = answered_at - ?', 59 * 24 * 3600_000);
  expect((await account(jonas)).answered).toHaveProperty('first');
  expect((await feed('HLVT')).trades[0]).toMatchObject({ price: best!.price, qty: '2', side: 'buy' });
});

test('an order holds what it needs until it is cancelled, and nobody cancels another’s', async () => {
  const placed = (await jonas.post(`${ME}/orders`, { symbol: 'HLVT', side: 'sell', type: 'limit', price: '260.00', qty: '40' })).body;
  const [order] = placed.wallet.open;
  const position = (of: XchgMember) => of.wallet!.positions.find(({ symbol }) => symbol === 'HLVT')!;
  expect([placed.status, position(placed).available]).toEqual(['open', '22']);
  expect((await anna.post(`${ME}/orders/${order.id}/cancel`)).status).toBe(404);
  const free = (await jonas.post(`${ME}/orders/${order.id}/cancel`)).body;
  expect([position(free).available, free.wallet.history[0]]).toMatchObject(['62', { id: order.id, status: 'cancelled' }]);
});

test('a waiting buyer whose money no longer covers the order buys nothing', async () => {
  const { bids, asks } = (await feed('HLVT')).book;
  const price = ((Number(bids[0]!.price) + Number(asks[0]!.price)) / 2).toFixed(2);
  const placed = (await jonas.post(`${ME}/orders`, { symbol: 'HLVT', side: 'buy', type: 'limit', price, qty: '3' })).body;
  const { id } = placed.wallet.open[0];
  const owner = personAt(platform.database, 'second@zunt.example')!.id;
  const all = cashOf(platform.database, owner, 'EUR');
  addCash(platform.database, owner, 'EUR', -all);
  const seller = personAt(platform.database, 'member@zunt.example')!.id;
  addUnits(platform.database, seller, 'HLVT', decimal('3'));
  const sale = (await anna.post(`${ME}/orders`, { symbol: 'HLVT', side: 'sell', type: 'limit', price, qty: '3' })).body;
  expect([sale.status, sale.filled]).toEqual(['open', '0']);
  await anna.post(`${ME}/orders/${sale.wallet.open[0].id}/cancel`);
  const { wallet } = await account(jonas);
  addCash(platform.database, owner, 'EUR', all);
  expect(wallet!.history.find((order) => order.id === id)).toMatchObject({ status: 'cancelled', reason: 'No longer covered' });
  expect(wallet!.positions.find(({ symbol }) => symbol === 'HLVT')!.qty).toBe('62');
});

test.each([
  [{ price: '1,50' }, 'Enter a price such as 84.20. For 1,50 write 1.50.'],
  [{ qty: '1.5' }, 'Enter a whole number of units'],
  [{ qty: '999999' }, 'Not covered by your free CHF. Pay into your trading cash under Portfolio.'],
  [{ side: 'sell', qty: '421' }, 'Only 420 OSTR are free to sell'],
  [{ symbol: 'NGML' }, 'Trading in NGML is halted'],
  [{ symbol: 'NONE' }, 'NONE is not listed here'],
])('an order with %j is refused', async (change, words) => {
  const order = { symbol: 'OSTR', side: 'buy', type: 'limit', price: '80.00', qty: '5', ...change };
  expect((await anna.post(`${ME}/orders`, order)).body).toMatchObject({ error: words });
});

test('money goes into the wallet and back once for each request', async () => {
  const before = await account(anna);
  const { id } = before.accounts!.find(({ currency }) => currency === 'EUR')!;
  const payment = { account: id, amount: '1,250.50', requestId: 'in' };
  await anna.post(`${ME}/deposits`, payment);
  const paid: XchgMember = (await anna.post(`${ME}/deposits`, payment)).body;
  expect(paid.accounts!.find((one) => one.id === id)!.balance).toBe('11,199.50');
  expect(Number(cash(paid, 'EUR')!.balance) - Number(cash(before, 'EUR')!.balance)).toBeCloseTo(1250.5, 6);
  expect(paid.wallet!.movements).toMatchObject([{ kind: 'deposit', amount: '1250.50', currency: 'EUR', status: 'booked' }]);

  const all = { account: id, amount: '7501', requestId: 'out' };
  expect(await anna.post(`${ME}/withdrawals`, all)).toMatchObject({ status: 422, body: { error: 'Only EUR 7,500.50 are free' } });
  expect((await anna.post(`${ME}/withdrawals`, { ...all, amount: '1250.50' })).body.accounts[0].balance).toBe('12,450.00');
  expect((await jonas.post(`${ME}/deposits`, payment)).status).toBe(404);
});

test('a security comes from a draft through a second person’s review to trading', async () => {
  const created: ListingBankState = (await anna.post(LISTINGS, { kind: 'share' })).body;
  const address = `${LISTINGS}/${created.open}`;
  const refused = await anna.post(`${address}/submit`);
  const missing = 'Please fill in: Symbol, Name, Units issued, Issue price, Issuer, Domicile';
  expect(refused).toMatchObject({ status: 422, body: { error: missing, field: 'symbol' } });
  const data = { symbol: 'acme', name: 'Acme Lamps', units: '1,000', refPrice: '20', issuer: 'Acme', domicile: 'AT', other: 'x' };
  const saved: ListingBankState = (await anna.post(address, { data }, {}, 'PUT')).body;
  expect(saved.mine[0]).toMatchObject({
    status: 'draft',
    data: { symbol: 'ACME', currency: 'EUR' },
    auto: { cfi: 'ESVUFR', fisn: 'ACME/SH ACME' },
  });
  expect(saved.mine[0]!.data).not.toHaveProperty('other');
  const papers = `/exchange/listings/${created.open}/documents/prospectus`;
  expect((await jonas.get(papers)).status).toBe(404);
  await anna.post(`${address}/submit`);
  expect((await jonas.get(papers)).status).toBe(200);
  expect((await anna.post(`${address}/live`, { gateways: ['zunt'] })).status).toBe(409);

  expect((await anna.post(`${address}/review`, { action: 'green-light', note: '' })).status).toBe(403);
  const waiting: ListingBankState = (await jonas.get(LISTINGS)).body;
  expect(waiting).toMatchObject({ role: { counsel: true }, review: [{ id: created.open }] });
  await jonas.post(`${address}/review`, { action: 'return', note: 'Name the sector' });
  expect((await anna.post(address, { data: { sector: 'Lamps' } }, {}, 'PUT')).body.mine[0].history.at(-1).note).toBe('Name the sector');
  await anna.post(`${address}/submit`);
  // What counsel has read is what they decide on.
  const seen = waiting.review[0]!.updatedAt;
  expect((await jonas.post(`${address}/review`, { action: 'green-light', note: '', seen })).body.error).toMatch(
    /^This listing has changed/,
  );
  await jonas.post(`${address}/review`, { action: 'green-light', note: '' });
  expect(await market('ACME')).toBeUndefined();
  const live = await anna.post(`${address}/live`, { gateways: ['zunt'] });
  expect(live.body.mine[0]).toMatchObject({ status: 'live', greenLight: { name: 'Jonas Weber' } });
  expect(await market('ACME')).toMatchObject({ status: 'listed', refPrice: '20.00', name: 'Acme Lamps' });
  const kept = (await account(anna)).wallet!.positions.find(({ symbol }) => symbol === 'ACME');
  expect(kept).toMatchObject({ qty: '1000', keeper: true });

  const { press } = live.body.mine[0];
  expect(press.slug).toBe('acme-on-zunt-xchg');
  // The press prints it once an administrator publishes it.
  expect((await anna.get(`/press/article/${press.slug}`)).status).toBe(404);
});

test('a company’s shares go to its shareholders, and its sheet can issue no others', async () => {
  const part = (owner: string, shares: string) => ({ owner, name: owner, shares, to: '' });
  const id = newListing(platform.database, personById(platform.database, 'member')!, {
    kind: 'share',
    data: { symbol: 'PARTS', name: 'x', units: '10000', refPrice: '1', issuer: 'x', domicile: 'AT' },
    more: { distribution: [part('member', '600'), part('second', '400')] },
  });
  const address = `${LISTINGS}/${id}`;
  expect((await anna.post(`${address}/submit`)).body.error).toBe('Units issued: the company has 1000 shares');
  await anna.post(address, { data: { units: '1000' } }, {}, 'PUT');
  await anna.post(`${address}/submit`);
  await jonas.post(`${address}/review`, { action: 'green-light', note: '' });
  await anna.post(`${address}/live`, { gateways: ['zunt'] });
  const held = async (who: Visitor) => (await account(who)).wallet!.positions.find(({ symbol }) => symbol === 'PARTS')!.qty;
  expect([await held(anna), await held(jonas)]).toEqual(['600', '400']);
});

test.each(['1’000', '1 000', '1,000'])('a sheet that passes with %s goes live with it', async (figure) => {
  const symbol = `GRP${figure.charCodeAt(1)}`;
  const { body } = await anna.post(LISTINGS, {
    kind: 'bond',
    data: {
      symbol,
      name: 'x',
      units: figure,
      nominal: figure,
      refPrice: '99.5',
      couponRate: '1',
      maturity: '2099-01-01',
      issuer: 'x',
      domicile: 'AT',
    },
  });
  const address = `${LISTINGS}/${body.open}`;
  await anna.post(`${address}/submit`);
  await jonas.post(`${address}/review`, { action: 'green-light', note: '' });
  expect((await anna.post(`${address}/live`, { gateways: ['zunt'] })).status).toBe(200);
  expect((await feed(symbol)).instrument).toMatchObject({ units: '1000', nominal: '1000.00' });
});

test('a sheet says only what its lists offer: trading reckons with it', async () => {
  const texts = {
    symbol: 'EVER',
    name: 'x',
    units: '9',
    refPrice: '100',
    couponRate: '1',
    maturity: '2099-01-01',
    issuer: 'x',
    domicile: 'AT',
  };
  const { open } = (await anna.post(LISTINGS, { kind: 'bond', data: { ...texts, couponsPerYear: 'Infinity' } })).body;
  const refused = await anna.post(`${LISTINGS}/${open}/submit`);
  expect(refused).toMatchObject({ status: 422, body: { error: 'Coupons a year: choose one of the list' } });
});

test('a dividend reaches everybody who holds units, and further units come to the keeper', async () => {
  const [before, other] = [await account(anna), await account(jonas)];
  const pay = () => anna.post(`${ME}/listings/GREEN/dividend`, { perUnit: '0.01' }, { 'Idempotency-Key': 'lost' });
  await pay();
  const paid = await pay();
  const total = Number(cash(before, 'EUR')!.balance) - Number(cash(paid.body, 'EUR')!.balance);
  expect(paid.body.wallet.actions.at(-1)).toMatchObject({ kind: 'dividend', keeper: true, total: total.toFixed(2) });
  const received = await account(jonas);
  expect(Number(cash(received, 'EUR')!.balance) - Number(cash(other, 'EUR')!.balance)).toBeCloseTo(2.5, 6);
  expect(received.wallet!.actions.at(-1)).toMatchObject({ symbol: 'GREEN', mine: '2.50', qty: '250', keeper: false });
  await anna.post(`${ME}/listings/GREEN/issue`, { qty: '1000' });
  expect((await feed('GREEN')).instrument.units).toBe('801000');
  expect((await jonas.post(`${ME}/listings/GREEN/issue`, { qty: '1000' })).status).toBe(403);
});

test('administrators halt a security and choose counsel; others do not', async () => {
  expect([(await anna.get('/admin/api/xchg')).status, (await visitor().get(ME)).status]).toEqual([401, 401]);
  const halted = await pavel.post('/admin/api/xchg/listings/TMSL/halt');
  expect(halted.body.instruments.find(({ symbol }: { symbol: string }) => symbol === 'TMSL').status).toBe('halted');
  expect((await anna.post(`${ME}/orders`, { symbol: 'TMSL', side: 'buy', type: 'market', qty: '1' })).status).toBe(409);
  await pavel.post('/admin/api/xchg/listings/TMSL/resume');
  const stranger = await pavel.post('/admin/api/xchg/counsel', { email: 'nobody@zunt.example' });
  expect(stranger).toMatchObject({ status: 404, body: { field: 'email' } });
  const { counsel } = (await pavel.post('/admin/api/xchg/counsel', { email: 'third@zunt.example' })).body.listings;
  expect(counsel.map(({ name }: { name: string }) => name)).toEqual(['Jonas Weber', 'Marta Keller']);
  expect((await pavel.post('/admin/api/xchg/counsel/third/remove')).body.listings.counsel).toHaveLength(1);
});

test('who has no mailbox yet looks on', async () => {
  const aiko = await signedIn('new@zunt.example');
  expect(await account(aiko)).toMatchObject({ signedIn: true, registered: false });
  expect((await aiko.post(`${ME}/orders`, { symbol: 'OSTR', side: 'buy', type: 'market', qty: '1' })).status).toBe(403);
  expect((await aiko.get(LISTINGS)).body.error).toBe('Only a registered user lists here.');
});

test('a term sheet becomes a draft, with what is to be checked', async () => {
  const sheet =
    'Bond\nIssuer: Lantern & Sons\nCoupon: 4.25 % a year\nMaturity: 15 September 2031\nDenomination: EUR 1,000\nFrequency: semi-annual';
  const paragraphs = sheet.replace('&', '&amp;').split('\n').join('</w:t></w:p><w:p><w:t>');
  const contentBase64 = wordFile(`<w:document><w:p><w:t>${paragraphs}</w:t></w:p></w:document>`).toString('base64');
  const { mine, open }: ListingBankState = (await anna.post(`${LISTINGS}/compose`, { fileName: 'terms.docx', contentBase64 })).body;
  const record = mine.find(({ id }) => id === open)!;
  expect([record.kind, record.data]).toMatchObject([
    'bond',
    { issuer: 'Lantern & Sons', couponRate: '4.25', maturity: '2031-09-15', nominal: '1000', couponsPerYear: '2' },
  ]);
  expect(record.composed!.check).toContain('Symbol: not found in the papers');
  const text = 'Bond\nCoupon: 4,25 %\nMaturity: 05.06.2031\nDenomination: 1.000\nIssue price: 99,5 %';
  const german: ListingBankState = (await anna.post(`${LISTINGS}/compose`, { text, requestId: 'lost' })).body;
  // Asked again after a lost answer, it is still the one draft.
  const again: ListingBankState = (await anna.post(`${LISTINGS}/compose`, { text, requestId: 'lost' })).body;
  expect([again.open, again.mine.length]).toEqual([german.open, german.mine.length]);
  expect(german.mine.find(({ id }) => id === german.open)!.data).toMatchObject({
    couponRate: '4.25',
    maturity: '2031-06-05',
    nominal: '1000',
    refPrice: '99.5',
  });
  const broken = await anna.post(`${LISTINGS}/compose`, {
    fileName: 'x.pdf',
    contentBase64: Buffer.from('%PDF-nothing').toString('base64'),
  });
  expect(broken.status).toBe(422);
});

test('the invented traders keep a market that never crosses, with money and units of their own', () => {
  const { database } = platform;
  const sums = () => [
    rows(database, 'select symbol, sum(units) as units from exchange_holdings group by symbol'),
    rows<{ money: number }>(database, `select sum(balance) as money from exchange_cash where currency = 'CHF'`).map(({ money }) =>
      Math.round(money),
    ),
  ];
  const before = sums();
  let state = 7;
  const random = (): number => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
  const trades = (): number =>
    rows<{ count: number }>(database, `select count(*) as count from exchange_trades where symbol = 'OSTR'`)[0]!.count;
  const first = trades();
  for (let round = 0; round < 600; round += 1) tradeRound(database, 'OSTR', random);
  expect(trades() - first).toBeGreaterThan(30);
  const [{ bid, ask, last }] = rows<{ bid: number; ask: number; last: number }>(
    database,
    `select (select max(price) from exchange_orders where symbol = 'OSTR' and side = 'buy' and status = 'open') as bid,
            (select min(price) from exchange_orders where symbol = 'OSTR' and side = 'sell' and status = 'open') as ask,
            last from exchange_securities where symbol = 'OSTR'`,
  ) as [{ bid: number; ask: number; last: number }];
  expect(bid).toBeLessThan(ask);
  expect(Math.abs(last / 842_000 - 1)).toBeLessThan(0.1);
  expect(sums()).toEqual(before);
});

test('what others do with an order is seen the next time its owner looks', async () => {
  const price = String(Number((await feed('HLVT')).book.asks[0]!.price) - 0.05);
  const order = { symbol: 'HLVT', type: 'limit', price } as const;
  const buy = (qty: string) => placeOrder(platform.database, 'trader:birch', { ...order, side: 'buy', qty });
  const seen = async () => {
    const { open, history, positions } = (await account(jonas)).wallet!;
    const { qty, available } = positions.find(({ symbol }) => symbol === 'HLVT')!;
    return [open[0]?.filled, Number(qty) - Number(available), history[0]?.status];
  };
  const [, , last] = await seen();
  await jonas.post(`${ME}/orders`, { ...order, side: 'sell', qty: '5' });
  expect(await seen()).toEqual(['0', 5, last]);
  buy('2');
  expect(await seen()).toEqual(['2', 3, last]);
  buy('3');
  expect(await seen()).toEqual([undefined, 0, 'filled']);
});

test('whoever watches gets what stands in the book after each kind of change, and nothing while it stays', async () => {
  const { database } = platform;
  const watched = async (path: string, wanted: object): Promise<string> => {
    const { body, headers } = await visitor().get(path);
    expect(body).toEqual(JSON.parse(JSON.stringify(wanted)));
    return headers.get('ETag')!;
  };
  const watch = async (): Promise<string[]> => [
    await watched('/api/xchg/markets/HLVT', feedOf(database, 'HLVT')),
    await watched('/api/xchg/markets', { markets: marketEntries(database) }),
    await watched('/api/xchg/banking/HLVT', bankingBookOf(database, 'HLVT')),
  ];
  let before = await watch();
  const [ask] = (await feed('HLVT')).book.asks;
  const order = { symbol: 'HLVT', type: 'limit', qty: '1' };
  const changes: (() => Promise<unknown>)[] = [
    () => jonas.post(`${ME}/orders`, { ...order, side: 'sell', price: String(Number(ask!.price) - 0.05) }),
    async () => jonas.post(`${ME}/orders/${(await account(jonas)).wallet!.open[0]!.id}/cancel`),
    () => jonas.post(`${ME}/orders`, { ...order, side: 'buy', price: '400' }),
    () => pavel.post('/admin/api/xchg/listings/HLVT/halt'),
    () => pavel.post('/admin/api/xchg/listings/HLVT/resume'),
    async () => tradeRound(database, 'HLVT', () => 0.01),
  ];
  for (const change of changes) {
    await change();
    const after = await watch();
    expect(after[0]).not.toBe(before[0]);
    before = after;
  }
  expect((await visitor().get('/api/xchg/markets/HLVT', { 'If-None-Match': before[0]! })).status).toBe(304);
});
