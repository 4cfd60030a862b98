import { beforeAll, expect, test } from 'vitest';
import type { BankAnswer, BankView, Fee, FeeKind, ListPart, StatementRow } from '#bank/rules/records.ts';
import { rows, run } from '../base/data/database.ts';
import { foldStoredWords } from '../base/data/stored-words.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';
import { book } from './book.ts';
import { checkBook } from './journal/check-book.ts';
import { seedManyBookings } from './seed.ts';

const { platform, signedIn, visitor } = testPlatform();
const BANK = '/marketplace/api/bank/holvant';
let anna: Visitor;
let jonas: Visitor;
beforeAll(async () => {
  anna = await signedIn('member@zunt.example');
  jonas = await signedIn('second@zunt.example');
});

const view = async (who: Visitor): Promise<BankView> => (await who.get(`${BANK}/me`)).body;
const balances = async (who: Visitor): Promise<string[]> => (await view(who)).accounts.map(({ balanceText }) => balanceText);
const account = async (who: Visitor, currency: string): Promise<string> =>
  (await view(who)).accounts.find((one) => one.currency === currency)!.id;

/** What all sides of all bookings come to: nothing, as long as the book is whole. */
const remainder = (): unknown[] =>
  rows(
    platform.database,
    `select currency, sum(change) as left_over from (
       select currency, amount as change from bank_bookings join (select 'acc:' || id as ref from bank_accounts union select distinct credit from bank_bookings where credit like 'gl:%') on ref = credit
       union all select currency, -amount from bank_bookings join (select 'acc:' || id as ref from bank_accounts union select distinct debit from bank_bookings where debit like 'gl:%') on ref = debit
     ) group by currency having left_over <> 0`,
  );

test('a corrected way to an account elsewhere takes the place of the old one', async () => {
  const way = { name: 'Marta Novak', iban: 'AT61 1904 3002 3457 3201', bankName: 'Bank', currency: 'EUR', country: 'AT' };
  const save = (typed: object) => anna.post(`${BANK}/me/external-beneficiaries`, { ...way, ...typed });
  await save({ bic: 'BKAUATXW' });
  await save({ bic: 'BKAUATWW' });
  await save({ bic: 'BKAUATWW', currency: 'USD' });
  const kept = (await view(anna)).beneficiaries!.map(({ bic, currency }) => [bic, currency]);
  expect(kept).toEqual([
    ['BKAUATWW', 'EUR'],
    ['BKAUATWW', 'USD'],
  ]);
});

test('a transfer by address arrives once, however often its request comes', async () => {
  const body = { from: await account(anna, 'EUR'), to: 'SECOND@zunt.example', amount: '50.00', text: 'Train', requestId: 'train' };
  const [first, again] = [await anna.post(`${BANK}/me/transfers`, body), await anna.post(`${BANK}/me/transfers`, body)];
  expect([first.body.repeated, again.body.repeated, again.body.booking]).toEqual([undefined, true, first.body.booking]);
  expect([(await balances(anna))[0], await balances(jonas)]).toEqual(['EUR 12,400.00', ['EUR 2,550.00']]);
  const [line] = Object.values((await view(jonas)).statements!)[0]!.slice(-1);
  expect(line).toMatchObject({ text: 'Train', amount: '50.00', counterpart: (await view(anna)).accounts[0]!.number });
  expect(remainder()).toEqual([]);
});

test('on each side of a transfer stands the other one', async () => {
  const [{ id: from, number }] = (await view(anna)).accounts as [BankView['accounts'][number]];
  const send = (who: Visitor, body: object) => who.post(`${BANK}/me/transfers`, { amount: '50.00', requestId: 'plain', ...body });
  await send(anna, { from, to: 'second@zunt.example', text: 'Anna Berg', reference: number });
  const newest = async (who: Visitor) => Object.values((await view(who)).statements!)[0]!.at(-1);
  expect([await newest(anna), await newest(jonas)]).toMatchObject([
    { text: 'Jonas Weber', reference: '' },
    { text: 'Anna Berg', reference: number, counterpart: number },
  ]);
  const found = async (find: string) => (await anna.get(`${BANK}/me/statements/${from}?find=${find}`)).body.count;
  expect([await found('Jonas'), await found('Anna')]).toEqual([1, 0]);
  await send(jonas, { from: await account(jonas, 'EUR'), to: number });
});

test('an exchange books both currencies and its commission, or nothing', async () => {
  const wanted = { from: await account(anna, 'EUR'), to: await account(anna, 'USD'), amount: '1,000.00' };
  const quote = await anna.get(`${BANK}/me/exchange/quote?${new URLSearchParams(wanted)}`);
  expect(quote.body).toMatchObject({ rate: '1.0825', converted: 'USD 1,082.50', fee: 'EUR 1.50', total: 'EUR 1,001.50' });
  const { accounts } = (await anna.post(`${BANK}/me/exchange`, { ...wanted, requestId: 'dollars' })).body as BankAnswer;
  expect(accounts.map(({ balanceText }) => balanceText)).toEqual(['EUR 11,398.50', 'USD 49,282.50', 'CHF 3,018.55']);
  const all = await anna.post(`${BANK}/me/exchange`, { ...wanted, amount: '11,398.50' });
  expect([all.status, all.body.error]).toEqual([409, 'Not covered by the balance']);
  expect(remainder()).toEqual([]);
});

test('nobody earns by exchanging cents to and fro where that costs nothing', async () => {
  run(platform.database, `update bank_fees set fixed = '0.00' where kind = 'exchange'`);
  const marta = await signedIn('third@zunt.example');
  await marta.post(`${BANK}/me/accounts`, { type: 'private', currency: 'AUD' });
  const [euros, dollars] = [await account(marta, 'EUR'), await account(marta, 'AUD')];
  const cent = (from: string, to: string) => marta.post(`${BANK}/me/exchange`, { from, to, amount: '0.01' });
  // A cent is worth 1.65 Australian ones, and one of those 0.6.
  await cent(euros, dollars);
  for (let time = 0; time < 2; time += 1) await cent(dollars, euros);
  expect(await balances(marta)).toEqual(['EUR 2,499.99', 'AUD 0.01']);
  run(platform.database, `update bank_fees set fixed = '0.50' where kind = 'exchange'`);
});

test('the sender pays the fee of a transfer, and it must be covered too', async () => {
  run(platform.database, `update bank_fees set fixed = '0.50' where kind = 'transfer'`);
  const body = { from: await account(jonas, 'EUR'), to: 'member@zunt.example', requestId: 'all' };
  const all = (await balances(jonas))[0]!.slice(4);
  expect((await jonas.post(`${BANK}/me/transfers`, { ...body, amount: all })).status).toBe(409);
  const shown = await jonas.post(`${BANK}/me/transfers`, { ...body, amount: '49.50', fee: 'EUR 0.10' });
  expect([shown.status, shown.body.fee]).toEqual([409, 'EUR 0.50']);
  expect((await jonas.post(`${BANK}/me/transfers`, { ...body, amount: '49.50' })).status).toBe(200);
  // What was booked hears its first answer, whatever it was shown.
  expect((await jonas.post(`${BANK}/me/transfers`, { ...body, amount: '49.50', fee: 'EUR 0.10' })).body.repeated).toBe(true);
  expect(await balances(jonas)).toEqual(['EUR 2,500.00']);
  run(platform.database, `update bank_fees set fixed = '0.00' where kind = 'transfer'`);
});

test('nobody sends or sees what is not theirs', async () => {
  const [hers, his] = [await account(anna, 'EUR'), await account(jonas, 'EUR')];
  const before = [await balances(anna), await balances(jonas)];
  for (const [path, body] of [
    ['transfers', { from: hers, to: his, amount: '1' }],
    ['exchange', { from: hers, to: his, amount: '1' }],
    ['exchange', { from: his, to: hers, amount: '1' }],
  ] as const) {
    expect((await jonas.post(`${BANK}/me/${path}`, body)).status).toBe(404);
  }
  // Another's account is found by its number or their address, never by the id that only they know.
  expect((await jonas.post(`${BANK}/me/transfers`, { from: his, to: hers, amount: '1' })).status).toBe(404);
  expect([await balances(anna), await balances(jonas)]).toEqual(before);
  expect((await visitor().get(`${BANK}/me`)).status).toBe(401);
  expect((await visitor().get(`${BANK}/rates?from=EUR&to=CHF`)).body).toMatchObject({ rate: 0.9412 });
});

test('of many transfers at once only those are booked that the balance covers', async () => {
  const from = await account(jonas, 'EUR');
  const send = (requestId: string) => jonas.post(`${BANK}/me/transfers`, { from, to: 'third@zunt.example', amount: '300', requestId });
  const answers = await Promise.all(['1', '1', '2', '3', '4', '5', '6', '7', '8', '9', '9'].map(send));
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(9);
  expect(await balances(jonas)).toEqual(['EUR 100.00']);
  expect(remainder()).toEqual([]);
  const back = { from: await account(await signedIn('third@zunt.example'), 'EUR'), to: 'second@zunt.example', amount: '2,400' };
  await (await signedIn('third@zunt.example')).post(`${BANK}/me/transfers`, back);
});

test.each([
  ['transfers', { amount: '12,50' }, 400, 'Enter an amount such as 250.00. For 12,50 write 12.50.'],
  ['transfers', { amount: '99999999' }, 409, 'Not covered by the balance'],
  ['transfers', { amount: '1', to: 'nobody@zunt.example' }, 404, 'No account in EUR was found for this destination'],
  ['accounts', { type: 'trust', currency: 'EUR' }, 400, 'Choose an account type'],
  ['accounts', { type: 'private', currency: 'toString' }, 400, 'Choose a currency'],
])('%s refuses %j', async (path, odd, status, error) => {
  const body = { from: await account(jonas, 'EUR'), to: 'member@zunt.example', ...odd };
  expect(await jonas.post(`${BANK}/me/${path}`, body)).toMatchObject({ status, body: { error } });
});

test('an account is opened once for a request that comes again', async () => {
  const body = { type: 'business', currency: 'GBP', requestId: 'pounds' };
  const [first, again] = [await jonas.post(`${BANK}/me/accounts`, body), await jonas.post(`${BANK}/me/accounts`, body)];
  expect(again.body.account).toBe(first.body.account);
  expect(await balances(jonas)).toEqual(['EUR 2,500.00', 'GBP 0.00']);
});

test('of thousands of bookings the newest come along, and all others can be read, found and printed', async () => {
  seedManyBookings(platform);
  const { accounts, statements, earlier } = await view(anna);
  const { id, balance } = accounts.at(-1)!;
  const newest = statements![id]!;
  expect([newest.length, earlier![id], newest.at(-1)!.balance]).toEqual([100, 1900, balance]);
  const read = async (query: string): Promise<ListPart<StatementRow>> => (await anna.get(`${BANK}/me/statements/${id}?${query}`)).body;
  const all = await read('from=0&count=2000');
  expect([all.count, all.rows.length, all.rows[0]!.text, all.rows.slice(1900)]).toEqual([2000, 2000, 'Example booking 1', newest]);
  expect((await read('from=150&count=100')).rows).toEqual(all.rows.slice(150, 250));
  const out = newest.find(({ amount }) => amount.startsWith('-'))!.amount;
  for (const [find, count] of [
    ['example booking 17', 111],
    [newest[0]!.date, 2000],
    ['Cash &', 667],
    ['100.00', 667],
    [out, all.rows.filter(({ amount }) => amount === out).length],
    ['%', 0],
  ] as const) {
    expect((await read(new URLSearchParams({ find }).toString())).count, find).toBe(count);
  }
  expect((await read(`find=today&day=${newest[0]!.date.slice(4)}`)).count).toBe(2000);
  expect((await jonas.get(`${BANK}/me/statements/${id}`)).status).toBe(404);
  expect(remainder()).toEqual([]);
});

test('a search finds words however their letters are written, also in bookings that were stored before letters were folded', async () => {
  const { id, number } = (await view(jonas)).accounts[0]!;
  const sent = { to: number, amount: '1.00', text: 'Müller, Große Straße', reference: 'ÉTÉ', requestId: 'letters' };
  await anna.post(`${BANK}/me/transfers`, { ...sent, from: await account(anna, 'EUR') });
  const found = async (): Promise<number[]> => {
    const counts = ['muller', 'MÜLLER', 'strasse', 'été', 'ete'].map(async (find) => {
      return (await jonas.get(`${BANK}/me/statements/${id}?${new URLSearchParams({ find })}`)).body.count;
    });
    return Promise.all(counts);
  };
  expect(await found()).toEqual([1, 1, 1, 1, 1]);
  run(platform.database, 'update bank_bookings set words = lower(text || char(10) || reference)');
  run(platform.database, "delete from done_steps where step like 'folded words of bank_bookings%'");
  expect(await found()).toEqual([0, 0, 0, 0, 0]);
  foldStoredWords(platform.database, 'bank_bookings', ['booking']);
  expect(await found()).toEqual([1, 1, 1, 1, 1]);
});

/** Somebody of the staff, in the administration beside their own mailbox. */
async function staff() {
  const who = await signedIn('admin@zunt.example');
  const OFFICE = '/admin/api/bank/holvant';
  return {
    get: async (open = ''): Promise<BankView> => (await who.get(OFFICE + open)).body,
    send: (path: string, body: unknown, method = 'POST') => who.post(OFFICE + path, body as object, {}, method),
  };
}

test('what staff book by hand reaches the customer, and is taken back by its mirror', async () => {
  const office = await staff();
  const credit = `acc:${await account(jonas, 'EUR')}`;
  const before = await balances(jonas);
  const typed = { debit: 'gl:cash', credit, amount: '12.50', date: '2026-12-01', text: 'Goodwill', reference: '' };
  const { body: booked } = await office.send(`/bookings?account=${credit.slice(4)}`, typed);
  expect(booked.statement.rows.at(-1)).toMatchObject({ amount: '12.50', counterpart: 'Cash & deposits', bookedBy: 'Pavel Novák' });
  expect(Object.values((await view(jonas)).statements!)[0]!.at(-1)).not.toHaveProperty('bookedBy');
  expect((await office.send(`/bookings/${booked.booking}/reverse`, {})).body.repeated).toBeUndefined();
  expect((await office.send(`/bookings/${booked.booking}/reverse`, {})).body.wasReversed).toBe(true);
  expect(await balances(jonas)).toEqual(before);
  const [line, mirror] = Object.values((await view(jonas)).statements!)[0]!.slice(-2);
  expect([line, mirror]).toMatchObject([{ reversed: true }, { reversal: true, amount: '-12.50' }]);
  expect((await office.send(`/bookings/${mirror!.id}/reverse`, {})).status).toBe(409);
});

test('an exchange is taken back whole, and only what its receiver still has', async () => {
  const office = await staff();
  const before = await balances(anna);
  const sides = { from: await account(anna, 'EUR'), to: await account(anna, 'USD') };
  const { booking } = (await anna.post(`${BANK}/me/exchange`, { ...sides, amount: '100' })).body;
  // Whichever of its three bookings is named.
  expect((await office.send(`/bookings/${booking + 1}/reverse`, {})).status).toBe(200);
  expect((await office.send(`/bookings/${booking}/reverse`, {})).body.wasReversed).toBe(true);
  expect(await balances(anna)).toEqual(before);

  const send = (who: Visitor, from: string, to: string, amount: string) => who.post(`${BANK}/me/transfers`, { from, to, amount });
  const [hers, his] = [await account(anna, 'EUR'), await account(jonas, 'EUR')];
  const sent = (await send(anna, hers, 'second@zunt.example', '10.00')).body.booking;
  const all = (await balances(jonas))[0]!.slice(4);
  expect((await send(jonas, his, 'third@zunt.example', all)).status).toBe(200);
  expect(await office.send(`/bookings/${sent}/reverse`, {})).toMatchObject({ status: 409, body: { error: 'Not covered by the balance' } });
  expect((await balances(jonas))[0]).toBe('EUR 0.00');
  expect(remainder()).toEqual([]);
  const gift = { debit: 'gl:cash', credit: `acc:${his}`, amount: 2_500_00, currency: 'EUR', text: 'Gift' };
  book(platform.database, gift, { as: 'bank' });
});

test('a blocked account pays nobody, until staff book on it', async () => {
  const office = await staff();
  const from = await account(anna, 'CHF');
  run(platform.database, `update bank_accounts set status = 'blocked' where id = ?`, from);
  const entry = { debit: `acc:${from}`, credit: 'gl:cards', amount: 1, currency: 'CHF', text: 'Card payment' };
  expect(() => book(platform.database, entry, { as: 'bank' })).toThrow('This account is blocked');
  expect(() => book(platform.database, entry, { as: 'member', by: 'somebody else' })).toThrow('Choose one of your accounts');
  const typed = { debit: entry.debit, credit: 'gl:cash', amount: '0.01', date: '2026-12-01', text: 'Correction' };
  expect((await office.send('/bookings', typed)).status).toBe(200);
  run(platform.database, `update bank_accounts set status = 'active' where id = ?`, from);
});

test('what went into a trading wallet is not taken back while the wallet keeps it', async () => {
  const office = await staff();
  const from = await account(jonas, 'EUR');
  expect((await jonas.post('/marketplace/api/xchg/me/deposits', { account: from, amount: '5' })).status).toBe(200);
  const before = await balances(jonas);
  const [line] = (await view(jonas)).statements![from]!.slice(-1);
  expect((await office.send(`/bookings/${line!.id}/reverse`, {})).status).toBe(409);
  expect(await balances(jonas)).toEqual(before);
  await jonas.post('/marketplace/api/xchg/me/withdrawals', { account: from, amount: '5' });
});

test('what the bank owns grows by a debit, and takes one currency', async () => {
  const office = await staff();
  const { holding } = (await office.send('/holdings', { name: 'Gold', kind: 'metal', currency: 'USD', note: '' })).body;
  const typed = { debit: `gl:${holding}`, credit: 'gl:opening', amount: '1,000', date: '2026-12-01', text: 'Bought' };
  const { body } = await office.send(`/bookings?holding=${holding}`, typed);
  expect(body.holdings).toMatchObject([{ name: 'Gold', kindLabel: 'Precious metal', balanceText: 'USD 1,000.00' }]);
  expect(body.holdingStatement.rows).toMatchObject([{ amount: '1,000.00', balance: '1,000.00' }]);
  const euros = `acc:${await account(anna, 'EUR')}`;
  for (const [odd, error] of [
    [{ credit: euros }, 'Both accounts need the same currency'],
    [{ credit: 'acc:nobody' }, 'Choose the accounts to book on'],
    [{ debit: 'gl:cash' }, 'Choose an account or a holding to book on'],
    [{ date: '2026-02-30' }, 'Choose the value date'],
    [{ date: '0026-12-01' }, 'Choose the value date'],
    [{ debit: euros, amount: '99999999' }, 'Not covered by the balance'],
  ] as const) {
    expect((await office.send('/bookings', { ...typed, ...odd })).body.error).toBe(error);
  }
  expect((await office.get()).check).toMatchObject({ ok: true });
});

test('staff see that the book is in order, and set the fees that members pay', async () => {
  expect((await anna.get('/admin/api/bank/holvant')).status).toBe(401);
  const office = await staff();
  const { check, journal, earlierJournal } = await office.get();
  expect(check).toMatchObject({ ok: true, problems: [], more: 0 });
  expect([journal![0]!.booking, journal!.length + earlierJournal!]).toEqual([check!.bookings, check!.bookings]);
  const fees: Record<FeeKind, Pick<Fee, 'fixed' | 'bps'>> = {
    exchange: { fixed: '0.00', bps: '25' },
    transfer: { fixed: '0.10', bps: '0' },
    card: { fixed: '0.00', bps: '150' },
  };
  expect((await office.send('/fees', { ...fees, transfer: { fixed: '1', bps: '10001' } }, 'PUT')).status).toBe(400);
  expect((await view(anna)).fees![0]).toMatchObject({ kind: 'exchange', fixed: '0.50', bps: '10' });
  expect((await office.send('/fees', fees, 'PUT')).status).toBe(200);
  // Each kind has its row.
  expect(Object.fromEntries((await view(anna)).fees!.map(({ kind, fixed, bps }) => [kind, { fixed, bps }]))).toEqual(fees);
});

test('a booking that names no account is found by the check', async () => {
  run(
    platform.database,
    `insert into bank_bookings (date, text, reference, debit, credit, amount, currency, booked_by, booked_at) values ('', '', '', 'acc:nobody', 'gl:cash', 5, 'EUR', '', 0)`,
  );
  const { check } = checkBook(platform.database);
  expect(check).toMatchObject({ ok: false, problems: [{ text: expect.stringContaining('no account in EUR on the debit side') }] });
  expect(check!.totals.filter(({ equal }) => !equal).map(({ currency }) => currency)).toEqual(['EUR']);
});

test('a page that had no answer hears what was carried out, of its own person alone', async () => {
  const from = await account(anna, 'EUR');
  const send = (amount: string, requestId: string) =>
    anna.post(`${BANK}/me/transfers`, { from, to: 'second@zunt.example', amount, requestId });
  expect([(await send('1.00', 'done')).status, (await send('999999.00', 'refused')).status]).toEqual([200, 409]);
  const arrived = async (who: Visitor) => (await who.get(`${BANK}/me?sent=refused,done,never`)).body.arrived;
  expect([await arrived(anna), await arrived(jonas), (await view(anna)).arrived]).toEqual([['done'], [], undefined]);
});
