// Money and units under steps in any order: people trade, pay, found companies, come and leave, answers are lost, and the clock runs ahead.
// After each step the books agree. The steps are the same at each run.
import { afterEach, expect, test, vi } from 'vitest';
import { type CorporateState, FILING, RESOLUTION } from '#company/rules/records.ts';
import { decimal, decimalText, ONE } from '#exchange/rules/decimal.ts';
import { type Account, allAccounts } from './bank/accounts.ts';
import { BANK, STAFF as BANK_STAFF } from './bank/answers.ts';
import { balanceOn, freeOn } from './bank/book.ts';
import { collectInstalments } from './bank/cards/credits.ts';
import { reconcile } from './bank/cards/payments.ts';
import { checkBook } from './bank/journal/check-book.ts';
import { shutUnidentified } from './bank/sponsorships.ts';
import { type Database, row, rows, run } from './base/data/database.ts';
import { allCompanies } from './companies/store.ts';
import { waitingIn } from './exchange/corporate-register.ts';
import { CUSTODY } from './exchange/custody.ts';
import { payDebt } from './exchange/debt-payments.ts';
import { houseBook } from './exchange/house.ts';
import { ME } from './exchange/members.ts';
import { unitsOf } from './exchange/wallets.ts';
import { addMember } from './identity/member-passwords.ts';
import { addMailbox } from './mail/mailboxes.ts';
import { PASSWORD, testPlatform, type Visitor } from './platform.fixture.ts';

const DAY = 86_400_000;
const STEPS = 200;
const SEED = 7;
const REGISTER = '/marketplace/api/corporate';
const LISTINGS = '/marketplace/api/xchg/listings';
const HOUSE = '/admin/api/xchg';
const ADMIN = 'admin@zunt.example';

afterEach(() => void vi.useRealTimers());

function dice(seed: number) {
  let state = seed;
  const next = (): number => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
  const to = (most: number): number => Math.floor(next() * most);
  return { to, of: <One>(list: readonly One[]): One => list[to(list.length)]!, at: (chance: number): boolean => next() < chance };
}

/** What trading wallets hold beyond what the bank keeps for them: the examples brought their own. */
function unbacked(database: Database): Record<string, string> {
  const sums = new Map<string, bigint>();
  for (const { currency, balance } of rows<{ currency: string; balance: string }>(
    database,
    'select * from exchange_cash order by currency',
  ))
    sums.set(currency, (sums.get(currency) ?? 0n) + decimal(balance));
  const kept = (currency: string): bigint => (BigInt(balanceOn(database, 'gl:xchg', currency)) * ONE) / 100n;
  return Object.fromEntries([...sums].map(([currency, sum]) => [currency, decimalText(sum - kept(currency))]));
}

/** Whatever does not agree. */
function faults(database: Database): unknown[] {
  const parties = "owner not in (select id from people) and owner not like '%:%'";
  const registers = allCompanies(database).flatMap(({ kept }) => {
    const shares = `select symbol, units from exchange_securities where listing = ? and kind = 'share' and status <> 'pending'`;
    const traded = row<{ symbol: string; units: string }>(database, shares, kept.listing?.id ?? '');
    const waiting = traded ? waitingIn(database, traded.symbol).reduce((sum, { units }) => sum + units, 0n) : 0n;
    const isRight = !traded || (kept.held === traded.units && waiting <= unitsOf(database, CUSTODY, traded.symbol));
    return isRight ? [] : { company: kept.data.issuer, held: kept.held, traded };
  });
  return [
    ...(checkBook(database).check.ok ? [] : ['the book']),
    ...allAccounts(database).filter((account) => freeOn(database, account) < 0),
    ...houseBook(database).custodyLedger.assets.filter(({ difference }) => difference !== '0'),
    ...rows(database, `select * from exchange_cash where balance <> '0' and ${parties}`),
    ...rows(database, `select * from exchange_holdings where units <> '0' and ${parties}`),
    ...registers,
  ];
}

test('whatever people do, no money and no unit is lost or comes from nowhere', async () => {
  const { of, to, at: chance } = dice(SEED);
  let now = Date.parse('2026-03-02T09:00:00Z');
  vi.useFakeTimers({ toFake: ['Date'], now });
  const { platform, signedIn } = testPlatform();
  const { database } = platform;
  run(database, "insert or ignore into exchange_counsel values ('second', 0), ('third', 0)");
  const people = ['member@zunt.example', 'second@zunt.example', 'third@zunt.example'];
  const ids = new Map(
    [...people, ADMIN].map((email) => [email, row<{ id: string }>(database, 'select id from people where email = ?', email)!.id]),
  );
  const sessions = new Map<string, Visitor>();
  const done: string[] = [];
  let requests = 0;

  async function send(who: string, path: string, body: object = {}) {
    requests += 1;
    const requestId = String(requests);
    const ask = async () => {
      const visitor = sessions.get(who) ?? (await signedIn(who));
      sessions.set(who, visitor);
      return visitor.post(path, { requestId, ...body }, { 'Idempotency-Key': requestId });
    };
    let answer = await ask();
    if (answer.status === 401 && sessions.delete(who)) answer = await ask();
    done.push(`${who} ${path} ${JSON.stringify(body)} ${answer.status} ${answer.body?.error ?? ''}`);
    expect(answer.status, done.slice(-8).join('\n')).toBeLessThan(500);
    // The answer was lost.
    if (chance(0.2)) await ask();
    return answer;
  }
  const accountsOf = (who: string): Account[] => allAccounts(database).filter(({ holder, awaited }) => holder === ids.get(who) && !awaited);
  const amount = (): string => `${1 + to(2000)}.${10 + to(90)}`;
  const day = (days: number): string => new Date(now + days * DAY).toISOString().slice(0, 10);
  const securities = (where: string) =>
    rows<{ symbol: string; keeper: string; price: string }>(
      database,
      `select symbol, keeper, coalesce(last / 10000.0, terms ->> 'refPrice') as price from exchange_securities where ${where} order by place desc limit 8`,
    );
  const nameOf = (id: string): string | undefined => people.find((email) => ids.get(email) === id);

  const steps: Record<string, () => Promise<unknown>> = {
    async trade() {
      const who = of(people);
      const { symbol, price } = of(securities("status = 'listed'"));
      const side = unitsOf(database, ids.get(who)!, symbol) > 0n && chance(0.6) ? 'sell' : 'buy';
      await send(who, `${ME}/orders`, {
        symbol,
        side,
        type: of(['limit', 'market']),
        price: Number(price).toFixed(2),
        qty: String(1 + to(40)),
      });
    },
    async pay() {
      const who = of(people);
      const [from, to] = [of(accountsOf(who)), of(allAccounts(database))];
      if (!from) return send(who, `${BANK}/me/accounts`, { type: 'private', currency: 'EUR' });
      const wallet = { account: from.id, amount: amount() };
      await send(who, `${ME}/${of(['deposits', 'deposits', 'withdrawals'])}`, wallet);
      return send(who, `${BANK}/me/transfers`, { from: from.id, to: to.number, amount: amount(), text: '', reference: '', fee: '' });
    },
    async fund() {
      const { id } = of(allAccounts(database));
      const booking = { debit: 'gl:cash', credit: `acc:${id}`, amount: '20000.00', date: day(0), text: 'Cash', reference: '' };
      const { body } = await send(ADMIN, `${BANK_STAFF}/bookings`, booking);
      if (chance(0.2)) await send(ADMIN, `${BANK_STAFF}/bookings/${body.booking}/reverse`);
    },
    async card() {
      const who = of(people);
      const [account, other] = accountsOf(who).filter(({ currency }) => currency === 'EUR');
      if (!account || !other) return send(who, `${BANK}/me/accounts`, { type: 'private', currency: 'EUR' });
      const booking = { debit: 'gl:cash', credit: `acc:${other.id}`, amount: '500.00', date: day(0), text: 'Cash', reference: '' };
      await send(ADMIN, `${BANK_STAFF}/bookings`, booking);
      const ordered = { kind: 'virtual', name: 'A B', daily: '90000', monthly: '90000', account: account.id };
      const { card } = (await send(who, `${BANK}/me/cards`, ordered)).body;
      if (!card) return undefined;
      const terms = { advance: '100', limit: '500', rate: '9.5', months: '6', symbol: '', units: '' };
      const collateral = { collateralKind: 'cash', collateralAccount: other.id, collateral: '500' };
      await send(ADMIN, `${BANK_STAFF}/credits`, { card, ...terms, ...collateral });
      // More than the account holds.
      const price = ((freeOn(database, account) + 300_00) / 100).toFixed(2);
      return send(ADMIN, `${BANK_STAFF}/card-payments`, { card, merchant: 'Shop', sector: '', amount: price });
    },
    async endCredit() {
      const credit = of(rows<{ id: string }>(database, "select id from bank_credits where status = 'active'"));
      if (credit) await send(ADMIN, `${BANK_STAFF}/credits/${credit.id}/end`);
    },
    async houseNote() {
      const sheet = {
        kind: 'note',
        name: 'House note',
        issuer: 'HOLVANT',
        currency: 'EUR',
        units: '1000',
        refPrice: '100',
        nominal: '100',
      };
      const interest = { couponRate: '4.25', couponsPerYear: '4', issueDate: day(to(90) - 45), maturity: day(60 + to(400)) };
      await send(ADMIN, `${HOUSE}/house`, { offer: true, listing: { ...sheet, ...interest } });
    },
    async found() {
      const who = of(people);
      const holder = (id: string, name: string, email: string, shares: string) => ({ id, name, email, address: '', shares });
      const others = [holder('b', 'Otto', `guest${to(6)}@x.example`, '250'), holder('c', 'Quill', of(['', of(people)]), '150')];
      const data = { issuer: 'Fjord Ferries', domicile: 'AT', currency: 'EUR', shares: '1000', nominal: '1.00' };
      const { created } = (await send(who, REGISTER, { data, holders: [holder('a', 'Founder', who, '600'), ...others] }))
        .body as CorporateState;
      await send(who, `${REGISTER}/${created}/split`, { shares: '100000' });
      for (const kind of [FILING, RESOLUTION])
        await send(who, `${REGISTER}/${created}/documents`, { kind, name: 'Proof.pdf', contentBase64: btoa('%PDF-1.4') });
      await send(who, `${REGISTER}/${created}/lawfirm/sent`, { reference: '' });
    },
    async leadOn() {
      const company = of(allCompanies(database).filter(({ owner, kept }) => nameOf(owner) && kept.lawfirm.sentAt));
      if (!company) return;
      const { id, kept, owner } = company;
      const who = nameOf(owner)!;
      const counsel = people.slice(1, 3).find((email) => email !== who)!;
      if (!kept.lawfirm.receivedAt) return send(counsel, `${REGISTER}/${id}/lawfirm/received`);
      const toBook = houseBook(database).custodyCompanies.find((one) => one.id === id);
      if (toBook && chance(0.4))
        return send(ADMIN, `${HOUSE}/custody/company/${id}/book`, { snapshot: toBook.snapshot, reference: 'Capital' });
      if (!kept.listing) return send(who, `${REGISTER}/${id}/listing`, { refPrice: '0.50' });
      const address = `${LISTINGS}/${kept.listing.id}`;
      if (chance(0.1)) return send(who, `${address}/withdraw`);
      await send(who, `${address}/submit`);
      await send(counsel, `${address}/review`, { action: 'green-light', note: '' });
      return send(who, `${address}/live`, { gateways: ['zunt'] });
    },
    async dividend() {
      const kept = of(securities("keeper in (select id from people) and status = 'listed' and kind = 'share'"));
      const who = nameOf(kept?.keeper ?? '');
      if (who) await send(who, `${ME}/listings/${kept.symbol}/${of(['dividend', 'issue'])}`, { perUnit: '0.0003', qty: '500' });
    },
    async handOver() {
      const [symbol, part] =
        of(
          securities("kind = 'share' and status = 'listed'").flatMap((one) =>
            waitingIn(database, one.symbol).map((waits) => [one.symbol, waits] as const),
          ),
        ) ?? [];
      const back = chance(0.3);
      if (part) await send(ADMIN, `${HOUSE}/custody/allocate`, { symbol, email: of(people), qty: decimalText(part.units), back });
    },
    async come() {
      const email = `guest${to(6)}@x.example`;
      if (people.includes(email)) return;
      const id = `guest ${requests}`;
      addMember(database, { id, name: 'Guest', email, password: PASSWORD });
      run(database, "update people set password_state = 'own' where id = ?", id);
      addMailbox(platform, { id, address: email, name: 'Guest', owner: id });
      ids.set(email, id);
      people.push(email);
      const gift = {
        type: 'private',
        name: 'Friend',
        manage: 'invite',
        email: `guest${to(6)}@x.example`,
        relation: 'friend',
        currency: 'EUR',
      };
      await send(email, `${BANK}/me/sponsor`, gift);
    },
    async leave() {
      const who = people.length > 3 ? of(people.slice(3)) : '';
      if (who && (await send(who, '/api/account/delete', { password: PASSWORD })).status === 200) people.splice(people.indexOf(who), 1);
      expect((await sessions.get(ADMIN)?.get(BANK_STAFF))?.status ?? 200).toBeLessThan(500);
    },
    async wait() {
      now += of([0, 1, 7, 31, 200]) * DAY + to(DAY);
      vi.setSystemTime(now);
      payDebt(database);
      reconcile(database, now);
      collectInstalments(database);
      shutUnidentified(database);
    },
  };

  const before = unbacked(database);
  for (let step = 0; step < STEPS; step += 1) {
    const name = chance(0.25) ? of(['trade', 'leadOn']) : of(Object.keys(steps));
    done.push(name);
    await steps[name]!();
    expect([faults(database), unbacked(database)], done.slice(-12).join('\n')).toEqual([[], before]);
  }
});
