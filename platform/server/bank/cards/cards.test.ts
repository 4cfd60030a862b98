import { beforeAll, expect, test } from 'vitest';
import { accountRef } from '#bank/rules/book.ts';
import type { BankCard, BankView } from '#bank/rules/records.ts';
import { decimal } from '#exchange/rules/decimal.ts';
import { rows, run } from '../../base/data/database.ts';
import { freeUnits } from '../../exchange/wallets.ts';
import { testPlatform, type Visitor } from '../../platform.fixture.ts';
import { balanceOf, book, freeOn } from '../book.ts';
import { checkBook } from '../journal/check-book.ts';
import { cardById } from './cards.ts';
import { collectInstalments, creditsOn } from './credits.ts';
import { payByCard, reconcile } from './payments.ts';

const { platform, signedIn } = testPlatform();
const { database } = platform;
const ME = '/marketplace/api/bank/holvant/me';
const STAFF = '/admin/api/bank/holvant';
let anna: Visitor;
let jonas: Visitor;
let pavel: Visitor;
beforeAll(async () => {
  anna = await signedIn('member@zunt.example');
  jonas = await signedIn('second@zunt.example');
  pavel = await signedIn('admin@zunt.example');
});

const put = (who: Visitor, path: string, body: object) => who.post(path, body, {}, 'PUT');
const view = async (who: Visitor): Promise<BankView> => (await who.get(ME)).body;
const card = async (who: Visitor, kind: string): Promise<BankCard> => (await view(who)).cards!.find((one) => one.kind === kind)!;
const freeCents = (id: string) => freeOn(database, { id, currency: 'EUR' });
const balance = (id: string) => balanceOf(database, { id, currency: 'EUR' });

test('a card’s number goes to its holder alone, on request alone, and stands nowhere readable', async () => {
  const own = await card(anna, 'black');
  const { body } = await anna.get(`${ME}/cards/${own.id}/details`);
  expect(body).toEqual({
    number: expect.stringMatching(new RegExp(`^9410 75\\d\\d \\d{4} ${own.last4}$`)),
    validThru: expect.stringMatching(/^\d\d\/\d\d$/),
    cvv: expect.stringMatching(/^\d{3}$/),
  });
  expect((await jonas.get(`${ME}/cards/${own.id}/details`)).status).toBe(404);
  expect((await put(jonas, `${ME}/cards/${own.id}`, { blocked: true })).status).toBe(404);
  const plain = body.number.replaceAll(' ', '');
  const kept = JSON.stringify([await view(anna), rows(database, 'select * from bank_cards')]);
  expect([kept.includes(body.number), kept.includes(plain)]).toEqual([false, false]);
});

test('a card is ordered once, delivered by staff, and what the bank blocked its holder cannot free', async () => {
  const [account] = (await view(jonas)).accounts;
  const order = { kind: 'gold', name: ' Jonas   Weber ', daily: '100.00', monthly: '500.00', account: account!.id, requestId: 'gold' };
  const [first, again] = [await jonas.post(`${ME}/cards`, order), await jonas.post(`${ME}/cards`, order)];
  expect([again.body.card, again.body.repeated]).toEqual([first.body.card, true]);
  const path = `${STAFF}/cards/${first.body.card}?account=${account!.id}`;
  expect(await card(jonas, 'gold')).toMatchObject({ state: 'ordered', name: 'Jonas Weber', daily: '100.00' });
  expect((await put(pavel, path, { delivered: true })).body.cards.at(-1)).toMatchObject({ state: 'active' });
  await put(pavel, path, { blocked: true });
  expect((await put(jonas, `${ME}/cards/${first.body.card}`, { blocked: false })).status).toBe(409);
  expect((await put(jonas, `${ME}/cards/${first.body.card}`, { daily: '900.00', monthly: '500.00' })).body.error).toMatch(/at most/);
});

test('what was paid is held at once, leaves the account once, and the merchant pays the commission', async () => {
  const { id, accountId } = await card(anna, 'virtual');
  const [free, before] = [freeCents(accountId), balance(accountId)];
  const paying = cardById(database, id);
  const at = Date.now();
  const pay = (amount: number) => payByCard(database, paying, { merchant: 'Lantern Hotels', sector: 'travel', amount }, at);
  expect([pay(200_00), pay(50_01)]).toEqual(['', 'Above the daily limit']);
  expect([freeCents(accountId), balance(accountId)]).toEqual([free - 200_00, before]);
  for (const cutoff of [at, at + 1, at + 1]) reconcile(database, cutoff);
  expect([freeCents(accountId), balance(accountId)]).toEqual([free - 200_00, before - 200_00]);
  const { cardPayments, reconciliations } = (await pavel.get(`${STAFF}?account=${accountId}`)).body as BankView;
  expect(cardPayments!.slice(0, 2)).toMatchObject([
    { status: 'rejected', reason: 'Above the daily limit', debitedAt: '' },
    { status: 'successful', amount: '-200.00', debitedAt: expect.stringMatching(/Z$/) },
  ]);
  expect(reconciliations).toMatchObject([
    { count: 1, matched: true, totals: [{ currency: 'EUR', debited: '200.00', credited: '197.20', commission: '2.80' }] },
    { count: 0, totals: [] },
  ]);
  // Whoever asks again after a lost answer learns that nothing was paid.
  const refused = { card: id, merchant: 'Lantern Hotels', sector: 'travel', amount: '50.01', requestId: 'refused' };
  const heard = [await pavel.post(`${STAFF}/card-payments`, refused), await pavel.post(`${STAFF}/card-payments`, refused)];
  expect(heard.map(({ body }) => [body.rejected, body.repeated])).toEqual([
    ['Above the daily limit', undefined],
    ['Above the daily limit', true],
  ]);
  expect((await pavel.get(`${STAFF}?sent=refused`)).body.arrived).toEqual([]);
  expect(checkBook(database).check.ok).toBe(true);
});

test('two collections of one load never take more than it holds, and five wrong codes end it', async () => {
  const { id, accountId } = await card(anna, 'offline');
  const to = (await view(jonas)).accounts[0]!.number;
  await anna.post(`${ME}/cards/${id}/load`, { amount: '100.00', hours: 24 });
  const free = freeCents(accountId);
  const { number, code } = (await card(anna, 'offline')).offline!;
  const collect = (body: object) => jonas.post(`${ME}/offline/collect`, { card: number, code, to, amount: '60.00', ...body });
  const answers = await Promise.all(['one', 'two', 'one'].map((requestId) => collect({ requestId })));
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 200, 409]);
  expect((await card(anna, 'offline')).offline).toMatchObject({ status: 'valid', collected: '60.00', left: '40.00' });
  expect(freeCents(accountId)).toBe(free);
  // What was refused while the card was blocked is collected by the same request afterwards.
  const late = async (blocked: boolean): Promise<number> => {
    await put(anna, `${ME}/cards/${id}`, { blocked });
    return (await collect({ requestId: 'late', amount: '10.00' })).status;
  };
  expect([await late(true), await late(false), (await card(anna, 'offline')).offline!.left]).toEqual([409, 200, '30.00']);
  const wrong = code === '000000' ? '000001' : '000000';
  // The same request again is the same try.
  for (const requestId of ['a', 'a', 'b', 'c', 'd']) expect((await collect({ code: wrong, requestId })).status).toBe(409);
  expect((await card(anna, 'offline')).offline).toMatchObject({ status: 'valid' });
  await collect({ code: wrong, requestId: 'e' });
  expect((await jonas.get(`${ME}?sent=a,one`)).body.arrived).toEqual(['one']);
  expect((await card(anna, 'offline')).offline).toMatchObject({ status: 'locked', code: '', left: '0.00' });
  expect([freeCents(accountId), (await collect({ amount: '1.00' })).status]).toEqual([free + 30_00, 409]);
});

test('a credit pays what the account lacks, and its interest is booked as it was shown', async () => {
  const { id: gold, accountId } = (await card(jonas, 'virtual'))!;
  const pays = (amount: number, at: number) =>
    payByCard(database, cardById(database, gold), { merchant: 'Tamsel Rail', sector: 'travel', amount }, at);
  const other = (await jonas.post(`${ME}/accounts`, { type: 'private', currency: 'EUR' })).body.account;
  book(database, { debit: 'gl:cash', credit: accountRef(other), amount: 2_000_00, currency: 'EUR', text: 'Savings' }, { as: 'bank' });
  run(database, 'update bank_cards set daily = 100000000, monthly = 100000000 where id = ?', gold);
  const collateral = { collateralKind: 'cash', collateralAccount: other, collateral: '2,000.00' };
  const grant = { card: gold, ...collateral, advance: '90', limit: '1,800.01', rate: '9.5', months: '12' };
  const path = `${STAFF}/credits?account=${accountId}`;
  expect((await pavel.post(path, grant)).body.error).toBe('This collateral allows a credit of up to EUR 1,800.00');
  const [credit] = ((await pavel.post(path, { ...grant, limit: '1,800.00' })).body as BankView).credits!;
  expect((await jonas.post(`${ME}/transfers`, { from: other, to: 'member@zunt.example', amount: '1.00' })).status).toBe(409);

  const now = Date.now();
  const rest = freeCents(accountId);
  expect(pays(rest + 1_000_00, now)).toBe('');
  expect(pays(800_01, now)).toBe('Not covered by the balance');
  const [after] = creditsOn(database, [accountId], now + 86_400_000);
  // 1,000.00 × 9.5 % ÷ 365
  expect(after).toMatchObject({
    drawn: '1,000.00',
    available: '800.00',
    unbookedMicro: 26_027_397,
    planTotal: expect.stringMatching(/^1,05/),
  });
  run(database, 'update bank_credits set accrued_at = accrued_at - 86400000');
  book(database, { debit: 'gl:cash', credit: accountRef(accountId), amount: 1_000_00, currency: 'EUR', text: 'Salary' }, { as: 'bank' });
  const booked = (await pavel.post(`${STAFF}/credits/${credit!.id}/interest?account=${accountId}`, {})).body as BankView;
  expect(booked.credits![0]).toMatchObject({ booked: '0.26' });
  expect(booked.credits![0]!.unbookedMicro).toBeLessThan(100_000);
  // What the account lacks comes from the money that is blocked for it.
  const missing = 1_000_00 - freeCents(accountId);
  expect(missing).toBeGreaterThan(0);
  await pavel.post(`${STAFF}/credits/${credit!.id}/end`, {});
  expect([creditsOn(database, [accountId]), freeCents(accountId), freeCents(other)]).toEqual([[], 0, 2_000_00 - missing]);

  // Where both are too little they pay a part, and nobody borrows more without collateral.
  const [next] = ((await pavel.post(path, { ...grant, collateral: '1,000.00', advance: '100', limit: '1,000.00' })).body as BankView)
    .credits!;
  expect(pays(1_000_00, now)).toBe('');
  run(database, 'update bank_holds set amount = 30000 where held_for = ?', `credit:${next!.id}`);
  await pavel.post(`${STAFF}/credits/${next!.id}/end`, {});
  expect(creditsOn(database, [accountId], now)).toMatchObject([{ drawn: '700.00', available: '0.00', spendings: [{ open: '700.00' }] }]);
  const none = (await pavel.post(`${STAFF}/credits/${next!.id}/end`, {})).body.error;
  expect([none, pays(1, now)]).toEqual(['Not covered by the balance: EUR 700.00 is missing', 'Not covered by the balance']);
  expect(checkBook(database).check.ok).toBe(true);
});

test('instalments are taken when they are due, each as the plan says, and wait for an account that lacks the money', async () => {
  const marta = await signedIn('third@zunt.example');
  const [account] = (await view(marta)).accounts;
  const id = account!.id;
  const open = async (body: object): Promise<string> =>
    (await marta.post(`${ME}/accounts`, { currency: 'EUR', type: 'private', ...body })).body.account;
  const savings = await open({});
  const pay = (to: string, amount: number) =>
    book(database, { debit: 'gl:cash', credit: accountRef(to), amount, currency: 'EUR', text: 'Salary' }, { as: 'bank' });
  pay(savings, 1_000_00);
  const order = { kind: 'virtual', name: 'Marta Keller', daily: '9000.00', monthly: '9000.00', account: id };
  const { card: own } = (await marta.post(`${ME}/cards`, order)).body;
  const collateral = { collateralKind: 'cash', collateralAccount: savings, collateral: '1,000.00' };
  await pavel.post(`${STAFF}/credits?account=${id}`, {
    card: own,
    ...collateral,
    advance: '90',
    limit: '900.00',
    rate: '9.5',
    months: '3',
  });

  const credit = (now: number) => creditsOn(database, [id], now)[0]!;
  const spend = (amount: number, at: number) =>
    expect(payByCard(database, cardById(database, own), { merchant: 'Ferry', sector: 'travel', amount }, at)).toBe('');
  const start = Date.UTC(2030, 0, 31, 9);
  spend(freeCents(id) + 100_00, start);
  spend(200_01, start + 1);
  const { plan, planTotal } = credit(start + 1);
  expect(plan.map(({ due, principal }) => `${due} ${principal}`)).toEqual(['2030-02-28 100.00', '2030-03-31 100.00', '2030-04-30 100.01']);

  const due = (row: number): number => Date.parse(plan[row]!.due);
  collectInstalments(database, due(0));
  expect(credit(due(0))).toMatchObject({ drawn: '300.01', plan: [{ no: 1 }, { no: 2 }, { no: 3 }] });
  pay(id, 1_000_00);
  const before = balance(id);
  const taken = (): string => ((before - balance(id)) / 100).toFixed(2);
  collectInstalments(database, due(0) - 1);
  expect(taken()).toBe('0.00');
  for (const _ of [1, 2]) collectInstalments(database, due(0));
  expect(taken()).toBe(plan[0]!.instalment);
  expect(credit(due(0))).toMatchObject({ drawn: '200.01', plan: plan.slice(1), spendings: [{ open: '200.01' }, { open: '0.00' }] });
  const [first] = (await pavel.get(`${STAFF}/statements/${encodeURIComponent(accountRef(id))}`)).body.rows.filter(
    ({ reference }: { reference: string }) => reference === 'Instalment 1',
  );
  expect((await pavel.post(`${STAFF}/bookings/${first.id}/reverse`, {})).status).toBe(409);

  // A server that slept through both of them takes each as of its day.
  collectInstalments(database, due(2) + 200 * 86_400_000);
  expect(taken()).toBe(planTotal);
  expect(credit(due(2))).toMatchObject({ drawn: '0.00', available: '900.00', plan: [] });
  expect(checkBook(database).check.ok).toBe(true);
});

test('pledged digital assets are not sold until their credit has ended', async () => {
  const { id, accountId } = await card(anna, 'black');
  const grant = {
    card: id,
    collateralKind: 'crypto',
    symbol: 'aure',
    units: '2.5',
    advance: '50',
    limit: '50.00',
    rate: '9.5',
    months: '12',
  };
  const path = `${STAFF}/credits?account=${accountId}`;
  const refusal = async (more: object): Promise<string> => (await pavel.post(path, { ...grant, ...more })).body.error;
  expect([await refusal({ limit: '5,000.01' }), await refusal({ symbol: 'BTC' }), await refusal({ symbol: 'VELA' })]).toEqual([
    expect.stringMatching(/^This collateral allows a credit of up to EUR 1\d\d\.\d\d$/),
    'BTC cannot be pledged. The holder’s securities account holds AURE, GREEN.',
    'VELA cannot be pledged. The holder’s securities account holds AURE, GREEN.',
  ]);
  const free = freeUnits(database, 'member', 'AURE');
  const [credit] = ((await pavel.post(path, grant)).body as BankView).credits!;
  expect(credit!.collateral.text).toBe('2.5 AURE in the securities account');
  expect(free - freeUnits(database, 'member', 'AURE')).toBe(decimal('2.5'));
  await pavel.post(`${STAFF}/credits/${credit!.id}/end`, {});
  expect(freeUnits(database, 'member', 'AURE')).toBe(free);
});

test('a card pays until the end of its month, then makes room for another', async () => {
  const [account] = (await view(jonas)).accounts;
  const order = { kind: 'virtual', name: 'Jonas Weber', daily: '100.00', monthly: '500.00', account: account!.id };
  const ordered = async (): Promise<string | undefined> => (await jonas.post(`${ME}/cards`, order)).body.card;
  let last = await ordered();
  for (let next = last; next; next = await ordered()) last = next;
  const { cards } = await view(jonas);
  expect(cards).toHaveLength(10);
  const salary = { debit: 'gl:cash', credit: accountRef(account!.id), amount: 1_000_00, currency: 'EUR', text: 'Salary' };
  book(database, salary, { as: 'bank' });
  const pays = (at: string): string =>
    payByCard(database, cardById(database, last!), { merchant: 'Ferry', sector: 'travel', amount: 1_00 }, Date.parse(at));
  run(database, `update bank_cards set valid_thru = '02/26' where id = ?`, last!);
  expect([pays('2026-02-28T23:59Z'), pays('2026-03-01T00:00Z')]).toEqual(['', 'Card expired']);
  const after = await view(jonas);
  expect(after.cards!.map(({ id }) => id)).toEqual(cards!.map(({ id }) => id).filter((id) => id !== last));
  expect(after.cardPayments).toEqual(expect.arrayContaining([expect.objectContaining({ reason: 'Card expired' })]));
  expect(await ordered()).toBeTruthy();
});
