// Cards: members run theirs, staff deliver and block them, and the bank takes what they paid twice a day.
import type { BankView } from '#bank/rules/records.ts';
import { readAmount } from '#page/rules/amounts.ts';
import { run } from '../../base/data/database.ts';
import type { Platform, Subsystem } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { flag, number, optional, readFields, text, textUpTo } from '../../base/requests/fields.ts';
import { once } from '../../base/requests/once.ts';
import { servicesOf } from '../../base/services.ts';
import { accountById, accountsOf, ownActive } from '../accounts.ts';
import { BANK, bankAnswers, STAFF } from '../answers.ts';
import { amountOf } from '../fields.ts';
import { refuseUnidentified } from '../sponsorships.ts';
import {
  type Card,
  cardById,
  cardDetails,
  cardsOfAccount,
  cardsOfMember,
  cardTables,
  checkLimits,
  orderCard,
  ownCard,
  shownCard,
} from './cards.ts';
import { bookInterest, creditsOn, creditTables, endCredit, grantCredit, instalmentTables, missedTables } from './credits.ts';
import { designTables } from './designs.ts';
import { collect, loadCard, loadTables, shownLoad } from './loads.ts';
import { cardPayments, collectOnTime, payByCard, paymentTables, reconciliations } from './payments.ts';
import { pledgeTables } from './pledges.ts';
import { seedCards } from './seed.ts';

function ownCards(platform: Platform, holder: string): Partial<BankView> {
  const { database } = platform;
  const accounts = accountsOf(database, holder).map(({ id }) => id);
  return {
    cards: cardsOfMember(database, holder).map((card) => {
      const offline = card.kind === 'offline' ? shownLoad(platform, card) : undefined;
      return { ...shownCard(database, card), ...(offline && { offline }) };
    }),
    cardPayments: cardPayments(database, accounts),
    credits: creditsOn(database, accounts),
  };
}

const block = ({ database }: Platform, { id }: Card, by: string): void =>
  void run(database, 'update bank_cards set blocked = ? where id = ?', by, id);

/** A share or count that staff type, between two bounds. */
function figure(typed: string, field: string, { decimals, most, words }: { decimals: number; most: number; words: string }): number {
  const read = Number(readAmount(typed.replace(/%$/, ''), { notation: 'point', decimals }) ?? Number.NaN);
  return read >= 0 && read <= most ? read : refuse(400, words, { field });
}

export const bankCards: Subsystem = {
  name: 'bank-cards',
  tables: [cardTables, paymentTables, loadTables, creditTables, pledgeTables, instalmentTables, designTables, missedTables],
  routes(app, platform) {
    const { database } = platform;
    const { member, staff } = bankAnswers(platform);
    member.show((asked) => ownCards(platform, asked.get('person').id));
    // Of the account that is open.
    staff.show((asked) => {
      const open = asked.req.query('account') ?? '';
      const cards = cardsOfAccount(database, open).map((card) => shownCard(database, card));
      const holder = cards.length ? accountById(database, open)!.holder : '';
      return {
        cards,
        cardPayments: cardPayments(database, [open]),
        credits: creditsOn(database, [open]),
        pledgeable: servicesOf(database).pledges?.free(holder) ?? [],
      };
    });
    staff.show(() => ({ reconciliations: reconciliations(database) }));
    collectOnTime(platform);

    app.get(`${BANK}/me/cards/:id/details`, (asked) => {
      const card = ownCard(database, asked.get('person').id, asked.req.param('id'));
      asked.header('Cache-Control', 'no-store');
      return asked.json(cardDetails(platform, card));
    });
    const order = { kind: text, name: textUpTo(80), daily: text, monthly: text, account: text, requestId: text };
    app.post(`${BANK}/me/cards`, async (asked) => {
      const { kind, name, account, requestId, ...limits } = await readFields(asked, order);
      const own = ownActive(database, asked.get('person').id, account, 'Choose one of your accounts for the card');
      const [daily, monthly] = [amountOf(limits.daily, 'daily'), amountOf(limits.monthly, 'monthly')];
      return member.once(asked, requestId, () => ({ card: orderCard(platform, own, { kind, name, daily, monthly }).id }));
    });
    app.put(`${BANK}/me/cards/:id`, async (asked) => {
      const card = ownCard(database, asked.get('person').id, asked.req.param('id'));
      const wanted = await readFields(asked, { daily: optional(text), monthly: optional(text), blocked: optional(flag) });
      if (wanted.blocked !== undefined) {
        if (card.blocked === 'bank') refuse(409, 'The bank blocked this card');
        block(platform, card, wanted.blocked ? 'member' : '');
      }
      const daily = wanted.daily === undefined ? card.daily : amountOf(wanted.daily, 'daily');
      const monthly = wanted.monthly === undefined ? card.monthly : amountOf(wanted.monthly, 'monthly');
      checkLimits(daily, monthly);
      run(database, 'update bank_cards set daily = ?, monthly = ? where id = ?', daily, monthly, card.id);
      return member.answer(asked);
    });

    app.post(`${BANK}/me/cards/:id/load`, async (asked) => {
      const card = ownCard(database, asked.get('person').id, asked.req.param('id'));
      const { amount, hours, requestId } = await readFields(asked, { amount: text, hours: number, requestId: text });
      const wanted = { amount: amountOf(amount), hours };
      return member.once(asked, requestId, () => {
        loadCard(platform, card, wanted);
        return {};
      });
    });
    const collection = { card: textUpTo(40), code: textUpTo(20), amount: text, to: textUpTo(60), requestId: text };
    app.post(`${BANK}/me/offline/collect`, async (asked) => {
      const { requestId, amount, ...wanted } = await readFields(asked, collection);
      const cents = amountOf(amount);
      let isNew = false;
      const made = once(asked, platform, requestId, () => {
        isNew = true;
        refuseUnidentified(database, asked.get('person').id, 'before you collect a payment');
        return collect(platform, { ...wanted, amount: cents });
      });
      if ('refused' in made) return refuse(409, made.refused);
      return member.answer(asked, { ...made, ...(!isNew && { repeated: true as const }) });
    });

    app.put(`${STAFF}/cards/:id`, async (asked) => {
      const card = cardById(database, asked.req.param('id'));
      const { delivered, blocked } = await readFields(asked, { delivered: flag, blocked: optional(flag) });
      if (delivered) run(database, `update bank_cards set state = 'active' where id = ?`, card.id);
      if (blocked !== undefined) block(platform, card, blocked ? 'bank' : '');
      return staff.answer(asked);
    });
    const payment = { card: text, merchant: textUpTo(80), sector: text, amount: text, requestId: text };
    app.post(`${STAFF}/card-payments`, async (asked) => {
      const { card, merchant, sector, amount, requestId } = await readFields(asked, payment);
      const paying = cardById(database, card);
      const purchase = {
        merchant: merchant.trim() || refuse(400, 'Enter the merchant', { field: 'merchant' }),
        sector,
        amount: amountOf(amount),
      };
      return staff.once(asked, requestId, () => ({ rejected: payByCard(database, paying, purchase) }));
    });

    const credit = {
      card: text,
      collateralKind: text,
      symbol: textUpTo(12),
      units: text,
      collateralAccount: text,
      collateral: text,
      advance: text,
      limit: text,
      rate: text,
      months: text,
    };
    app.post(`${STAFF}/credits`, async (asked) => {
      const typed = await readFields(asked, { ...credit, requestId: text });
      const card = cardById(database, typed.card);
      const advance = figure(typed.advance, 'advance', { decimals: 0, most: 100, words: 'Enter an advance rate from 0 to 100' });
      const rate = figure(typed.rate, 'rate', { decimals: 4, most: 100, words: 'Enter the interest such as 9.5' });
      const months = figure(typed.months, 'months', { decimals: 0, most: 360, words: 'Enter 1 to 360 months' });
      if (!months) refuse(400, 'Enter 1 to 360 months', { field: 'months' });
      const { symbol, units, collateralAccount } = typed;
      const collateral =
        typed.collateralKind === 'crypto'
          ? { symbol, units }
          : { account: collateralAccount, amount: amountOf(typed.collateral, 'collateral') };
      const wanted = { most: amountOf(typed.limit, 'limit'), rate: Math.round(rate * 10_000), advance, months, collateral };
      return staff.once(asked, typed.requestId, () => {
        grantCredit(database, card, wanted);
        return {};
      });
    });
    for (const [way, work] of [
      ['interest', bookInterest],
      ['end', endCredit],
    ] as const) {
      app.post(`${STAFF}/credits/:id/${way}`, async (asked) => {
        const { requestId } = await readFields(asked, { requestId: text });
        return staff.once(asked, requestId, () => {
          work(database, asked.get('person').id, asked.req.param('id'));
          return {};
        });
      });
    }
  },
  seed: seedCards,
};
