// What staff do with a customer's cards: deliver and block them, try them at a terminal, and grant credit.
import './cards.css';
import { h } from '#ui/h.ts';
import { act, book } from '../act.ts';
import { bank, render } from '../page.ts';
import { amountField, field, form, formNamed, select } from '../parts.ts';
import { send } from '../request.ts';
import { cardLabel, SECTORS } from '../rules/cards.ts';
import { CREDIT_DEFAULTS } from '../rules/credit.ts';
import type { BankAccount, BankAnswer, BankCard } from '../rules/records.ts';
import { cardName } from './cards.ts';
import { creditOf, creditReport } from './credit.ts';
import { cardPayments } from './payments.ts';
import { plainFace } from './sides.ts';

function terminal({ id, currency }: BankAccount, cards: readonly BankCard[]): HTMLElement[] {
  const of = `terminal ${id}`;
  const choices = cards.map((card) => [card.id, `********${card.last4} · ${cardLabel(card.kind) ?? card.kind}`] as const);
  return [
    h('h2', {}, 'CARD PAYMENT · SANDBOX TERMINAL'),
    form(
      of,
      ({ card, merchant, sector, amount }) =>
        book({
          path: '/card-payments',
          body: { card, merchant, sector, amount },
          done: ({ rejected }) => (rejected ? `Card payment rejected · ${rejected}.` : 'Card payment booked.'),
          form: of,
        }),
      field('Card', select('card', choices)),
      field('Merchant', h('input', { name: 'merchant', maxlength: 80, required: true, autocomplete: 'off' })),
      field('Business sector', select('sector', Object.entries(SECTORS), 'shop')),
      amountField(`Amount (${currency})`),
      h('button', { class: 'button', name: 'pay' }, 'Book card payment'),
    ),
  ];
}

/** The card whose grant form is open. */
let granting = '';
const open = (card: string): void => {
  granting = card;
  render();
};

const typed = (name: string, value: string, placeholder = ''): HTMLInputElement =>
  h('input', { name, value, placeholder, inputmode: 'decimal', autocomplete: 'off', required: true });

function grantForm({ id }: BankCard, account: BankAccount): HTMLElement {
  const of = `credit ${id}`;
  const { currency } = account;
  const others = bank.data!.accounts.filter(
    (one) => one.holderEmail === account.holderEmail && one.id !== account.id && one.currency === currency && one.status === 'active',
  );
  const kinds = { cash: 'Cash on another account', crypto: 'Crypto in the securities account' };
  const first = others.length ? 'cash' : 'crypto';
  const chosen = formNamed(of)?.elements.namedItem('collateralKind') as HTMLSelectElement | null | undefined;
  const kind = (chosen?.value as keyof typeof kinds | undefined) ?? first;
  const kindChoice = select('collateralKind', Object.entries(kinds), first);
  kindChoice.dataset.key = 'kind';
  const cash = others.length
    ? [
        field(
          'Collateral blocked on',
          select(
            'collateralAccount',
            others.map((one) => [one.id, `${one.number} · ${one.balanceText}`]),
          ),
        ),
        field(`Collateral (${currency})`, typed('collateral', '', '0.00')),
      ]
    : [h('p', { class: 'quiet' }, `Cash is blocked on another ${currency} account of the holder: open one first.`)];
  const { pledgeable = [] } = bank.data!;
  const there = pledgeable.map(({ symbol, units }) => `${units} ${symbol}`).join(' · ');
  const example = pledgeable[0]?.symbol ?? '';
  const crypto = [
    field('Crypto (symbol)', h('input', { name: 'symbol', maxlength: 12, placeholder: example, required: true, autocomplete: 'off' })),
    field('Units', typed('units', '', '0.00000000')),
    h(
      'p',
      { class: 'quiet' },
      there ? `In the securities account: ${there}` : 'The holder has no digital assets in the securities account.',
    ),
  ];
  return form(
    of,
    (fields) =>
      book({
        path: '/credits',
        body: { ...fields, card: id },
        done: 'Credit granted.',
        form: of,
        closes() {
          if (granting === id) granting = '';
        },
      }),
    h('div', { class: 'whole', onchange: render }, field('Collateral', kindChoice)),
    // Each kind has fields of its own, and an advance rate that begins with its default.
    h('div', { class: 'whole pair', dataset: { key: kind } }, kind === 'cash' ? cash : crypto),
    h('div', { dataset: { key: `advance ${kind}` } }, field('Advance rate (%)', typed('advance', CREDIT_DEFAULTS[kind]))),
    field(`Credit limit (${currency})`, typed('limit', '', '0.00')),
    field('Interest (% a year)', typed('rate', CREDIT_DEFAULTS.rate)),
    field('Amortisation (months)', typed('months', CREDIT_DEFAULTS.months)),
    h(
      'div',
      { class: 'whole tools' },
      h('button', { class: 'button', name: 'grant' }, 'Grant credit'),
      h('button', { class: 'button', type: 'button', onclick: () => open('') }, 'Close'),
    ),
  );
}

function backCredit(card: BankCard, account: BankAccount): (HTMLElement | undefined)[] {
  const credit = creditOf(card);
  if (credit) {
    const write = (way: string, done: string | ((answer: BankAnswer) => string)): Promise<boolean> =>
      book({ path: `/credits/${encodeURIComponent(credit.id)}/${way}`, body: {}, done, form: '' });
    const button = (label: string, way: string, done: Parameters<typeof write>[1]): HTMLButtonElement =>
      h('button', { class: 'button', type: 'button', onclick: () => write(way, done) }, label);
    const ended = ({ credits = [] }: BankAnswer): string => {
      const left = credits.find(({ id }) => id === credit.id);
      const paid = 'A part was paid back from the account and the collateral.';
      return left ? `${paid} ${left.currency} ${left.drawn} are still owed.` : 'Credit ended: its collateral is free.';
    };
    return [
      creditReport(credit),
      h('div', { class: 'tools' }, button('Book interest now', 'interest', 'Interest booked.'), button('End credit', 'end', ended)),
    ];
  }
  if (card.kind === 'offline') return [];
  return [
    granting === card.id
      ? grantForm(card, account)
      : h('div', { class: 'tools' }, h('button', { class: 'button', type: 'button', onclick: () => open(card.id) }, 'Grant credit')),
  ];
}

function deskItem(card: BankCard, account: BankAccount): HTMLElement {
  const { id, currency, daily, monthly, state, blocked } = card;
  const change = (body: object, done: string) => (): Promise<boolean> =>
    act({ work: () => send(`/cards/${encodeURIComponent(id)}`, body, 'PUT'), done });
  const button = (label: string, press: () => Promise<unknown>): HTMLButtonElement =>
    h('button', { class: 'text-button', type: 'button', onclick: press }, label);
  return h(
    'article',
    { class: `panel bk-card${creditOf(card) || granting === id ? ' has-credit' : ''}`, dataset: { key: id } },
    h(
      'div',
      { class: 'inside' },
      plainFace(card),
      h(
        'div',
        { class: 'about' },
        cardName(card),
        h('small', {}, `Limits · ${currency} ${daily} a day · ${monthly} a month`),
        h(
          'div',
          { class: 'tools' },
          state === 'ordered' && button('Mark delivered', change({ delivered: true }, 'Card delivered.')),
          blocked
            ? button('Unblock', change({ blocked: false }, 'Card unblocked.'))
            : button('Block', change({ blocked: true }, 'Card blocked by the bank.')),
        ),
      ),
      h('div', { class: 'more' }, backCredit(card, account)),
    ),
  );
}

/** The cards of the account that staff have open. */
export function backCards(account: BankAccount): HTMLElement[] {
  const cards = (bank.data!.cards ?? []).filter(({ accountId }) => accountId === account.id);
  if (!cards.length) return [];
  return [
    h('h2', {}, 'CARDS'),
    ...terminal(account, cards),
    ...cardPayments(account),
    h(
      'div',
      { class: 'bk-card-list' },
      cards.map((card) => deskItem(card, account)),
    ),
  ];
}
