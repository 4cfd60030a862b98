// Exchanging currencies, and what the bank takes for its services.
import { exchangeEntries, quoteOf } from '#bank/rules/exchange.ts';
import { arrivingOf, fmt } from '#bank/rules/money.ts';
import { MONEY, readAmount, readCents, wantedAmount } from '#page/rules/amounts.ts';
import { changesBetween } from '#page/rules/record-changes.ts';
import { type Database, inOneStep, run } from '../../base/data/database.ts';
import { forGuests } from '../../base/people/access.ts';
import type { Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { optional, readFields, record, text, textUpTo } from '../../base/requests/fields.ts';
import { merged } from '../../base/requests/record-changes.ts';
import { ownActive } from '../accounts.ts';
import { BANK, bankAnswers, STAFF } from '../answers.ts';
import { book } from '../book.ts';
import { amountOf } from '../fields.ts';
import { rateOf } from '../rates.ts';
import { allFees, checkShownFee, costAt } from './fees.ts';

const MOST_FIXED = 10 ** 11;
const MOST_BPS = 10_000;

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
  const { rate, source: rateSource, at } = rateOf(source.currency, target.currency);
  const arriving = arrivingOf(amount, rate) || refuse(400, 'Enter an amount above 0.00');
  return { source, target, amount, arriving, cost: costAt(database, 'exchange', amount), rate, rateSource, at };
}

function exchange(database: Database, holder: string, asked: Exchange, fee: string): number {
  const own = { exchange: 'gl:exchange', fees: 'gl:fees' };
  const planned = exchangeOf(database, holder, asked);
  checkShownFee(fee, `${planned.source.currency} ${fmt(planned.cost)}`);
  return book(database, exchangeEntries(planned, own), { as: 'member', by: holder }, { whole: true });
}

function setFee(database: Database, kind: string, { fixed, bps }: { fixed: string; bps: string }): void {
  const amount = readCents(fixed);
  if (amount === undefined || amount >= MOST_FIXED)
    refuse(400, wantedAmount('Enter a fixed fee such as 0.50', fixed, MONEY), { field: `fixed-${kind}` });
  const points = readAmount(bps, MONEY);
  if (points === undefined || Number(points) > MOST_BPS)
    refuse(400, wantedAmount('Enter basis points from 0 to 10000', bps, MONEY), { field: `bps-${kind}` });
  run(database, 'update bank_fees set fixed = ?, bps = ? where kind = ?', fmt(amount), points, kind);
}

export const exchangeRoutes: Subsystem['routes'] = (app, platform) => {
  const { database } = platform;
  const { member, staff } = bankAnswers(platform);
  for (const side of [member, staff]) side.show(() => ({ fees: allFees(database) }));

  app.get(`${BANK}/rates`, forGuests, (asked) => {
    const { from = '', to = '' } = asked.req.query();
    return asked.json(rateOf(from, to));
  });

  app.get(`${BANK}/me/exchange/quote`, (asked) => {
    const { from = '', to = '', amount = '' } = asked.req.query();
    const { source, target, rateSource, ...planned } = exchangeOf(database, asked.get('person').id, { from, to, amount });
    return asked.json(quoteOf({ ...planned, from: source.currency, to: target.currency, source: rateSource }));
  });
  app.post(`${BANK}/me/exchange`, async (asked) => {
    const { requestId, fee, ...wanted } = await readFields(asked, {
      from: text,
      to: text,
      amount: text,
      fee: textUpTo(40),
      requestId: text,
    });
    return member.once(asked, requestId, () => ({ booking: exchange(database, asked.get('person').id, wanted, fee) }));
  });

  app.put(`${STAFF}/fees`, async (asked) => {
    const now = Object.fromEntries(allFees(database).map(({ kind, fixed, bps }) => [kind, { fixed, bps }]));
    const fees = Object.fromEntries(Object.keys(now).map((kind) => [kind, optional(record({ fixed: text, bps: text }))]));
    const typed = await readFields(asked, fees);
    const { seen } = await readFields(asked, { seen: optional(record(fees)) });
    // What somebody else set meanwhile, and this page left alone, stays.
    const wanted = Object.fromEntries(Object.entries(now).map(([kind, fee]) => [kind, typed[kind] ?? seen?.[kind] ?? fee]));
    const next = merged(now, changesBetween(seen ?? now, wanted));
    inOneStep(database, () => {
      for (const [kind, fee] of Object.entries(next)) setFee(database, kind, fee);
    });
    return staff.answer(asked);
  });
};
