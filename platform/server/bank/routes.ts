// The bank. Whose account it is, is looked at with every request; money moves in one step with its request id.
import { accountRef } from '#bank/rules/book.ts';
import { exchangeEntries, quoteOf } from '#bank/rules/exchange.ts';
import { arrivingOf, commission } from '#bank/rules/money.ts';
import type { BankAnswer } from '#bank/rules/records.ts';
import { forGuests } from '../base/access.ts';
import type { Database } from '../base/database.ts';
import { readFields, text, textUpTo } from '../base/fields.ts';
import { once } from '../base/once.ts';
import { page } from '../base/pages.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { hashToken, type Person, signedIn } from '../base/sessions.ts';
import { type Account, accountOf, accountTables, BUILDING, openAccount, receivingAccount } from './accounts.ts';
import { book, bookTables, type NewEntry } from './book.ts';
import { ACCOUNT_TYPES, amountOf, checkKind } from './fields.ts';
import { memberView } from './member-view.ts';
import { CURRENCIES, feeOf, rateOf } from './rates.ts';
import { seedBank, seedManyBookings } from './seed.ts';
import { staffRoutes } from './staff-routes.ts';

const DIVISION = 'holvant';
const BANK = `/marketplace/api/bank/${DIVISION}`;

function ownActive(database: Database, holder: string, id: string, otherwise: string): Account {
  const account = accountOf(database, holder, id) ?? refuse(404, otherwise);
  return account.status === 'active' ? account : refuse(409, 'This account is blocked');
}

/** Answers a write with the whole new state, and says when the request had been carried out before. */
function answerOnce(asked: Asked, platform: Platform, requestId: string, work: (database: Database) => Partial<BankAnswer>): Response {
  let isNew = false;
  const made = once(asked, platform, requestId, () => {
    isNew = true;
    return work(platform.database);
  });
  const view = memberView(platform.database, asked.get('person'));
  return asked.json({ ...made, ...(!isNew && { repeated: true as const }), ...view } satisfies BankAnswer);
}

interface Exchange {
  from: string;
  to: string;
  amount: string;
}

function exchangeOf(database: Database, holder: string, asked: Exchange) {
  const noPair = 'Choose an account in another currency';
  const source = ownActive(database, holder, asked.from, noPair);
  const target = ownActive(database, holder, asked.to, noPair);
  if (source.currency === target.currency) refuse(400, noPair);
  const amount = amountOf(asked.amount);
  const { rate, fee, source: rateSource, at } = rateOf(database, source.currency, target.currency);
  const arriving = arrivingOf(amount, rate) || refuse(400, 'Enter an amount above 0.00');
  return { source, target, amount, arriving, cost: commission(fee, amount), rate, rateSource, at };
}

function exchange(database: Database, holder: string, asked: Exchange): number {
  const planned = exchangeOf(database, holder, asked);
  const own = { exchange: 'gl:exchange', fees: 'gl:fees' };
  return book(database, exchangeEntries(planned, own), { as: 'member', by: holder }, { whole: true });
}

interface Transfer extends Exchange {
  text: string;
  reference: string;
}

function transfer(database: Database, holder: string, asked: Transfer): number {
  const source = ownActive(database, holder, asked.from, 'Choose the account to send from');
  const to = asked.to.trim();
  const target = accountOf(database, holder, to) ?? receivingAccount(database, to, source.currency);
  // One answer for all: it tells nobody who has an account here.
  if (target?.status !== 'active' || (target.currency !== source.currency && target.holder !== holder)) {
    return refuse(404, `No account in ${source.currency} was found for this destination`);
  }
  if (target.id === source.id) refuse(400, 'Choose two different accounts');
  if (target.currency !== source.currency) refuse(400, 'Both accounts need the same currency');
  const amount = amountOf(asked.amount);
  const fee = commission(feeOf(database, 'transfer'), amount);
  const { currency } = source;
  const debit = accountRef(source.id);
  const said = { text: asked.text || 'Transfer', reference: asked.reference };
  const entries: NewEntry[] = [{ debit, credit: accountRef(target.id), amount, currency, ...said }];
  if (fee) entries.push({ debit, credit: 'gl:fees', amount: fee, currency, text: 'Transfer fee' });
  return book(database, entries, { as: 'member', by: holder });
}

export const bank: Subsystem = {
  name: 'bank',
  tables: [...accountTables, bookTables],
  routes(app, platform) {
    const { database } = platform;

    const bankPage = (asked: Asked, mode: 'demo' | 'member' | 'back', person?: Person): Promise<Response> =>
      page(asked, platform, 'bank', {
        words: {
          mode,
          anonymous: signedIn(asked, platform, 'member') ? '' : 'true',
          division: DIVISION,
          types: JSON.stringify(ACCOUNT_TYPES),
          currencies: JSON.stringify(CURRENCIES),
          number: BUILDING.number,
          building: BUILDING.name,
          person: person?.name ?? 'Demo visitor',
          // Tells this person's things in a browser's tab from another's, without naming them.
          owner: person ? hashToken(person.id).slice(0, 32) : '',
          another: mode === 'back' ? 'another=1&' : '',
          here: encodeURIComponent(asked.req.path),
        },
      });
    // A visitor finds the example bank here, which their browser keeps by itself. The first is the office's way in.
    for (const address of ['/bank', `/marketplace/hall/${DIVISION}/bank`]) {
      app.get(address, forGuests, (asked) => {
        const member = signedIn(asked, platform, 'member');
        return bankPage(asked, member ? 'member' : 'demo', member);
      });
    }
    // The example for members too: theirs begins empty.
    app.get(`/marketplace/hall/${DIVISION}/bank/demo`, forGuests, (asked) => bankPage(asked, 'demo', signedIn(asked, platform, 'member')));
    app.get(`/admin/bank/${DIVISION}`, (asked) => bankPage(asked, 'back', asked.get('person')));

    staffRoutes(app, platform);

    app.get(`${BANK}/rates`, forGuests, (asked) => {
      const { from = '', to = '' } = asked.req.query();
      return asked.json(rateOf(database, from, to));
    });

    app.get(`${BANK}/me`, (asked) => asked.json(memberView(database, asked.get('person'))));

    app.post(`${BANK}/me/accounts`, async (asked) => {
      const { type, currency, requestId } = await readFields(asked, { type: text, currency: text, requestId: text });
      checkKind(type, currency);
      const holder = asked.get('person').id;
      return answerOnce(asked, platform, requestId, () => ({ account: openAccount(database, { holder, type, currency }).id }));
    });

    app.get(`${BANK}/me/exchange/quote`, (asked) => {
      const { from = '', to = '', amount = '' } = asked.req.query();
      const { source, target, rateSource, ...planned } = exchangeOf(database, asked.get('person').id, { from, to, amount });
      return asked.json(quoteOf({ ...planned, from: source.currency, to: target.currency, source: rateSource }));
    });

    app.post(`${BANK}/me/exchange`, async (asked) => {
      const { requestId, ...wanted } = await readFields(asked, { from: text, to: text, amount: text, requestId: text });
      return answerOnce(asked, platform, requestId, () => ({ booking: exchange(database, asked.get('person').id, wanted) }));
    });

    app.post(`${BANK}/me/transfers`, async (asked) => {
      const { requestId, ...wanted } = await readFields(asked, {
        from: text,
        to: textUpTo(254),
        amount: text,
        text: textUpTo(140),
        reference: textUpTo(60),
        requestId: text,
      });
      return answerOnce(asked, platform, requestId, () => ({ booking: transfer(database, asked.get('person').id, wanted) }));
    });
  },
  seed: seedBank,
  seedMuch: seedManyBookings,
};
