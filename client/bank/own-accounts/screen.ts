// The member's own accounts.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { accountCard, NO_ACCOUNT } from '../account-card.ts';
import { book } from '../act.ts';
import { accountCards } from '../cards/cards.ts';
import { cardPayments } from '../cards/payments.ts';
import { bank, render, shownAccount } from '../page.ts';
import { currencyField, field, form, select } from '../parts.ts';
import { identifyNote } from '../rules/accounts.ts';
import { statement } from '../statement.ts';

const MEMBER_TYPES = ['private', 'business'];

function show(id: string): void {
  bank.selected = id;
  render();
  // From far down a long list nobody would see what the press has shown.
  const bookings = document.querySelector('.bk-accounts .bookings');
  if (bookings && bookings.getBoundingClientRect().bottom < 0) bookings.scrollIntoView({ behavior: 'smooth' });
}

function openOwnForm(): HTMLElement {
  const types = bank.demo ? bank.types : bank.types.filter(([key]) => MEMBER_TYPES.includes(key));
  return form(
    'opening',
    ({ type, currency }) =>
      book({
        path: '/accounts',
        body: { type, currency },
        done: 'Account opened.',
        form: 'opening',
        after: ({ account }) => {
          bank.selected = account ?? bank.selected;
        },
        closes() {
          bank.opening = false;
        },
      }),
    field('Account type', select('type', types, 'private')),
    currencyField(),
    h('button', { class: 'button primary', name: 'open' }, 'Open account'),
  );
}

function openToggle(): HTMLButtonElement {
  const toggle = (): void => {
    bank.opening = !bank.opening;
    render();
  };
  return h(
    'button',
    { class: 'button', type: 'button', 'aria-expanded': String(bank.opening), onclick: toggle },
    bank.opening ? 'Close' : '+ Open account',
  );
}

export function screen(): HTMLElement[] {
  const { accounts, statements, earlier, unidentified } = bank.data!;
  const title = h('h2', {}, 'YOUR ACCOUNTS');
  const shown = shownAccount();
  if (!shown) {
    const none = h('div', { class: 'state' }, icon('i-wallet'), h('p', {}, NO_ACCOUNT));
    // Nobody else could open the first one of an example that only this tab knows.
    return bank.demo ? [title, none, openOwnForm()] : [title, none];
  }
  const note = identifyNote(accounts);
  return [
    h(
      'div',
      { class: 'bk-accounts' },
      h(
        'div',
        {},
        h(
          'section',
          {},
          h('div', { class: 'bk-bar' }, title, !unidentified && openToggle()),
          note && h('p', { class: 'bk-note' }, note),
          bank.opening && openOwnForm(),
          accounts.map((account) => accountCard(account, account === shown, () => show(account.id))),
        ),
        h('section', { class: 'payments' }, cardPayments(shown)),
      ),
      h(
        'div',
        {},
        h('section', { class: 'cards' }, accountCards(shown)),
        h('section', { class: 'bookings' }, statement(shown, { rows: statements?.[shown.id] ?? [], earlier: earlier?.[shown.id] })),
      ),
    ),
  ];
}
