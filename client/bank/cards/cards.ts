// A member's cards on an account: each with its limits, its block and what else it can do.
import './cards.css';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { act, book } from '../act.ts';
import { openCardComposer } from '../own-pages.ts';
import { bank, render } from '../page.ts';
import { field, fieldsOf, form, formNamed, select } from '../parts.ts';
import { send } from '../request.ts';
import { CARD_KINDS, cardLabel, cardNameOf, LONGEST_CARD_NAME, MAX_CARDS } from '../rules/cards.ts';
import type { BankAccount, BankAnswer, BankCard } from '../rules/records.ts';
import { creditOf, creditReport } from './credit.ts';
import { cardFace, cardTitle } from './face.ts';
import { offlineBox } from './offline.ts';

const STATES = {
  active: { look: 'chip ok', text: 'Active', picture: () => icon('i-check') },
  ordered: { look: 'chip warn', text: 'In production', picture: () => icon('i-hourglass') },
  blocked: { look: 'chip error', text: 'Blocked', picture: () => icon('i-lock') },
};

function cardState({ state, blocked }: Pick<BankCard, 'state' | 'blocked'>): HTMLElement {
  const key = blocked ? 'blocked' : state === 'ordered' ? 'ordered' : 'active';
  const { look, text, picture } = STATES[key];
  return h('span', { class: look }, picture(), blocked === 'bank' ? `${text} by the bank` : text);
}

/** A card pays from its account: while that is blocked, so is the card. */
export function cardName(card: BankCard): HTMLElement {
  const isShut = bank.data!.accounts.some(({ id, status }) => id === card.accountId && status === 'blocked');
  const state = cardState(isShut ? { ...card, blocked: 'bank' } : card);
  return h('div', { class: 'name' }, h('strong', {}, cardLabel(card.kind) ?? card.kind), state);
}

/** `card` where there are several, each with a limit of its own. */
function limitField(name: 'daily' | 'monthly', currency: string, value: string, card?: BankCard): HTMLLabelElement {
  const label = `${name === 'daily' ? 'Daily' : 'Monthly'} limit (${currency})`;
  const of = card && { 'aria-label': `${label} of ${cardTitle(card)}` };
  return field(label, h('input', { name, value, inputmode: 'decimal', autocomplete: 'off', required: true, ...of }));
}

const change = (id: string, body: object, done: string, of?: string): Promise<boolean> =>
  act({ work: () => send(`/cards/${encodeURIComponent(id)}`, body, 'PUT'), done, form: of });

const limitsOf = ({ id }: BankCard): string => `limits ${id}`;

/** Of the two limits what was written anew: the other one may have been changed elsewhere meanwhile. */
function typedLimits(card: BankCard): { daily?: string; monthly?: string } {
  const element = formNamed(limitsOf(card));
  const { daily = card.daily, monthly = card.monthly } = element ? fieldsOf(element) : {};
  return { ...(daily !== card.daily && { daily }), ...(monthly !== card.monthly && { monthly }) };
}

function limitsForm(card: BankCard): HTMLElement {
  const { id, currency, daily, monthly } = card;
  const of = limitsOf(card);
  return form(
    of,
    () => change(id, typedLimits(card), 'Limits saved.', of),
    limitField('daily', currency, daily, card),
    limitField('monthly', currency, monthly, card),
    h('button', { class: 'button', name: 'save' }, 'Save limits'),
  );
}

function blockButton(card: BankCard): HTMLButtonElement {
  const { id, blocked } = card;
  const label = blocked ? 'Unblock' : 'Block';
  const unblock = async (): Promise<BankAnswer> => {
    const limits = typedLimits(card);
    // Whoever lowers a limit before the card pays again means it to hold.
    if (Object.keys(limits).length) await send(`/cards/${encodeURIComponent(id)}`, limits, 'PUT');
    return send(`/cards/${encodeURIComponent(id)}`, { blocked: false }, 'PUT');
  };
  const press = (): Promise<boolean> =>
    blocked ? act({ work: unblock, done: 'Card unblocked.', form: limitsOf(card) }) : change(id, { blocked: true }, 'Card blocked.');
  return h(
    'button',
    { class: 'text-button', type: 'button', 'aria-label': `${label} ${cardTitle(card)}`, onclick: press },
    icon(blocked ? 'i-lock-open' : 'i-lock'),
    label,
  );
}

const composerButton = (card: BankCard): HTMLButtonElement =>
  h(
    'button',
    {
      class: 'text-button',
      type: 'button',
      'aria-label': `Card composer for ${cardTitle(card)}`,
      onclick: () => openCardComposer(card),
    },
    icon('i-palette'),
    'Card composer',
  );

function cardItem(card: BankCard): HTMLElement {
  const credit = creditOf(card);
  return h(
    'article',
    { class: `panel bk-card${credit ? ' has-credit' : ''}`, 'aria-label': cardTitle(card), dataset: { key: card.id } },
    h(
      'div',
      { class: 'inside' },
      cardFace(card),
      h(
        'div',
        { class: 'about' },
        cardName(card),
        h('div', { class: 'tools' }, card.blocked !== 'bank' && blockButton(card), !bank.demo && composerButton(card)),
      ),
      h(
        'div',
        { class: 'more' },
        card.kind === 'offline' && !bank.demo ? offlineBox(card) : limitsForm(card),
        credit && creditReport(credit),
      ),
    ),
  );
}

let ordering = false;

function orderForm({ id, currency, holderName }: BankAccount): HTMLElement {
  const of = `card ${id}`;
  return form(
    of,
    ({ kind, name, daily, monthly }) =>
      book({
        path: '/cards',
        body: { kind, name, daily, monthly, account: id },
        done: 'Card ordered.',
        form: of,
        closes() {
          ordering = false;
        },
      }),
    field('Card', select('kind', Object.entries(CARD_KINDS), 'virtual')),
    field(
      'Name on the card',
      h('input', {
        name: 'name',
        value: cardNameOf(holderName),
        maxlength: LONGEST_CARD_NAME,
        required: true,
        autocomplete: 'off',
      }),
    ),
    limitField('daily', currency, '1,000.00'),
    limitField('monthly', currency, '10,000.00'),
    h('button', { class: 'button primary', name: 'order' }, 'Order card'),
  );
}

export function accountCards(account: BankAccount): HTMLElement[] {
  const { cards = [] } = bank.data!;
  const own = cards.filter(({ accountId }) => accountId === account.id);
  const isFull = cards.length >= MAX_CARDS;
  const toggle = (): void => {
    ordering = !ordering;
    render();
  };
  const orders = isFull
    ? h('span', { class: 'quiet' }, `${MAX_CARDS} cards`)
    : h(
        'button',
        { class: 'button', type: 'button', 'aria-expanded': String(ordering), onclick: toggle },
        ordering ? 'Close' : '+ Order card',
      );
  return [
    h('div', { class: 'bk-bar' }, h('h2', {}, 'CARDS'), orders),
    ...(ordering && !isFull ? [orderForm(account)] : []),
    own.length ? h('div', { class: 'bk-card-list' }, own.map(cardItem)) : h('p', { class: 'quiet' }, 'No card on this account yet.'),
  ];
}
