// The member's own accounts.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { bank, render, shownAccount, typeLabel } from './page.ts';
import { field, form, money, select } from './parts.ts';
import { book } from './request.ts';
import { identifyNote } from './rules/accounts.ts';
import type { BankAccount } from './rules/records.ts';
import { statement } from './statement.ts';
import { typedIn } from './typed.ts';

export const NO_ACCOUNT = 'No account in this building yet.';
const MEMBER_TYPES = ['private', 'business'];

export function accountCard(account: BankAccount, isShown: boolean, open: () => void): HTMLButtonElement {
  const { id, number, type, currency, balance, sponsoredBy, holderName, company, managed } = account;
  return h(
    'button',
    {
      class: 'panel bk-account',
      type: 'button',
      'aria-pressed': String(isShown),
      dataset: { mark: id },
      onclick: open,
    },
    h('strong', {}, typeLabel(type), sponsoredBy && ` · from ${sponsoredBy.name}`),
    h('small', { class: 'number' }, number),
    (company || managed) && h('small', { class: 'holder' }, holderName),
    h('span', { class: 'balance' }, money(balance, currency)),
  );
}

function show(id: string): void {
  bank.selected = id;
  render();
}

function openOwnForm(): HTMLFormElement {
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
          bank.opening = false;
        },
      }),
    field('Account type', select('type', types, typedIn('opening', 'type', 'private'))),
    field(
      'Currency',
      select(
        'currency',
        bank.currencies.map((currency) => [currency, currency]),
        typedIn('opening', 'currency', 'EUR'),
      ),
    ),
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
    { class: 'button', type: 'button', 'aria-expanded': String(bank.opening), dataset: { mark: 'opening' }, onclick: toggle },
    bank.opening ? 'Close' : '+ Open account',
  );
}

export function yourAccounts(): HTMLElement[] {
  const { accounts, statements, unidentified } = bank.data!;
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
        'section',
        {},
        h('div', { class: 'bk-bar' }, title, !unidentified && openToggle()),
        note && h('p', { class: 'bk-note' }, note),
        bank.opening && openOwnForm(),
        accounts.map((account) => accountCard(account, account === shown, () => show(account.id))),
      ),
      h('section', {}, statement(shown, statements?.[shown.id] ?? [])),
    ),
  ];
}
