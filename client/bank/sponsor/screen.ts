// Accounts that members open for others. Staff see all of them.
import './sponsor.css';
import { beginIn } from '#ui/begin-in.ts';
import { h, hear } from '#ui/h.ts';
import { book } from '../act.ts';
import { longTable, wholeList } from '../long-table.ts';
import { bank, render, typeLabel } from '../page.ts';
import {
  amountField,
  chosenIn,
  currencyField,
  feeNote,
  field,
  fieldsOf,
  form,
  formNamed,
  KEPT,
  money,
  payeeOf,
  payerOf,
  payFrom,
  select,
  shownFee,
} from '../parts.ts';
import { activeOf } from '../rules/accounts.ts';
import type { BankAccount, SponsoredAccount } from '../rules/records.ts';
import { identityText, labelOf, RELATIONS, SPONSOR_RUN, SPONSOR_TYPES, targetsOf } from '../rules/sponsor.ts';
import { say } from '../status-line.ts';
import { openTreasuryForm } from '../treasury/open-account.ts';
import { sponsorCard } from './gift.ts';

let sponsoring = false;
/** The number of the account with which an empty transfer begins. */
let openedLast = '';

const payersOf = (sponsored: readonly SponsoredAccount[]): BankAccount[] =>
  activeOf(bank.data!.accounts).filter(({ id }) => sponsored.every((one) => one.id !== id));

/** Whoever has just opened an account for somebody sends their first money to them, and not to whom they opened one for before. */
function beginWith(account?: string): void {
  const transfer = formNamed('funding');
  const { sponsoring: sponsored = [] } = bank.data!;
  const opened = sponsored.find(({ id }) => id === account);
  if (!opened || (transfer && fieldsOf(transfer).amount)) return;
  const payers = payersOf(sponsored).filter(({ currency }) => currency === opened.currency);
  const payer = payerOf('funding', payers) ?? payers[0];
  if (!payer) return;
  openedLast = opened.number;
  payFrom('funding', payer.id, opened.number);
}

function openForm(): HTMLElement {
  const isManaged = chosenIn('sponsor', 'manage') === 'manage';
  const run = select('manage', Object.entries(SPONSOR_RUN), 'invite');
  hear(run, 'change', render);
  const { user } = bank.data!;
  const own = user?.addresses ?? [user?.username ?? ''];
  const typed = h('input', { name: 'email', type: 'email', required: true, maxlength: 254, autocomplete: 'off', disabled: isManaged });
  const chosen = select(
    'email',
    own.map((address) => [address, address]),
    own[0],
  );
  chosen.disabled = !isManaged;
  // Both stay there, so that what was typed in the first is found again.
  const place = (control: HTMLElement, isShown: boolean, key: string): HTMLElement => {
    const label = field('Email', control);
    label.hidden = !isShown;
    label.dataset.key = key;
    return label;
  };
  const who = field('Who', select('relation', Object.entries(RELATIONS), 'family'));
  who.hidden = isManaged;
  return form(
    { name: 'sponsor', mark: KEPT },
    ({ type, name, manage, email, relation, currency }) =>
      book({
        path: '/sponsor',
        body: { type, name, manage, email, relation, currency },
        done: 'Account opened, with its virtual card.',
        form: 'sponsor',
        after: ({ account }) => beginWith(account),
        closes() {
          sponsoring = false;
        },
      }),
    field('Account', select('type', Object.entries(SPONSOR_TYPES), 'private')),
    field('Name of the account', h('input', { name: 'name', required: true, maxlength: 120, autocomplete: 'off' })),
    field('Run by', run),
    place(typed, !isManaged, 'typed email'),
    place(chosen, isManaged, 'own email'),
    who,
    currencyField(),
    h('button', { class: 'button primary', name: 'open' }, 'Open the account'),
  );
}

function fundingForm(sponsored: readonly SponsoredAccount[]): HTMLElement[] {
  const mine = payersOf(sponsored);
  if (!mine.length || !sponsored.some(({ status }) => status === 'active')) return [];
  const source = payerOf('funding', mine) ?? mine.find((one) => targetsOf(one, sponsored).length) ?? mine[0]!;
  const from = select(
    'from',
    mine.map(({ id, number, balanceText }) => [id, `${number} · ${balanceText}`]),
    source.id,
  );
  hear(from, 'change', render);
  const to = select(
    'to',
    targetsOf(source, sponsored).map(({ number, holderName }) => [number, `${number} · ${holderName}`]),
    payeeOf('funding'),
  );
  to.dataset.key = `to ${source.currency} ${openedLast}`;
  return [
    h('h2', {}, 'TRANSFER TO A SPONSOR ACCOUNT'),
    form(
      'funding',
      ({ from, to, amount }) =>
        to
          ? book({
              path: '/transfers',
              body: { from, to, amount, text: 'Sponsor funding', reference: '' },
              fee: shownFee('transfer', source.currency, amount),
              done: 'Transferred.',
              form: 'funding',
            })
          : say('No sponsor account in this currency.', true),
      field('From your account', from),
      field('To the sponsor account', to),
      amountField(),
      h('button', { class: 'button', name: 'transfer' }, 'Transfer'),
      feeNote('transfer', 'Fee'),
    ),
  ];
}

function block(account: SponsoredAccount): HTMLElement {
  const { id, number, type, holderName, holderEmail, relation, registered } = account;
  const facts = [labelOf(SPONSOR_TYPES, type) ?? type, labelOf(RELATIONS, relation), holderEmail].filter(Boolean);
  return h(
    'article',
    { class: 'panel bk-sponsored', dataset: { key: id } },
    h(
      'div',
      {},
      h('strong', {}, holderName),
      h('p', {}, facts.join(' · ')),
      h('p', { class: 'number' }, number),
      h('p', {}, `${registered === false ? 'Not registered yet · ' : ''}${identityText(account)}`),
    ),
    sponsorCard(account),
  );
}

function ofMember(): HTMLElement[] {
  const { sponsoring: sponsored = [], unidentified } = bank.data!;
  const toggle = ({ detail }: MouseEvent): void => {
    sponsoring = !sponsoring;
    render();
    // Who has pressed a key goes through it from its beginning.
    beginIn(formNamed('sponsor'), detail ? 'input' : 'select');
  };
  const opens = h(
    'button',
    { class: 'button', type: 'button', 'aria-expanded': String(sponsoring), onclick: toggle },
    sponsoring ? 'Close' : '+ Sponsor account',
  );
  return [
    h('div', { class: 'bk-bar' }, h('h2', {}, 'YOUR SPONSOR ACCOUNTS'), !unidentified && opens),
    ...(sponsoring && !unidentified ? [openForm()] : []),
    ...fundingForm(sponsored),
    sponsored.length ? h('div', { class: 'bk-sponsoring' }, sponsored.map(block)) : h('p', { class: 'quiet' }, 'No one sponsored yet.'),
  ];
}

function line(account: BankAccount): HTMLTableRowElement {
  const { number, holderName, type, sponsoredBy, balance, currency, identifyBy = '', identified = false, status } = account;
  const words = [number, holderName, typeLabel(type), sponsoredBy!.name, labelOf(RELATIONS, sponsoredBy!.relation) ?? ''];
  return h(
    'tr',
    {},
    words.map((text) => h('td', {}, text)),
    h('td', {}, identityText({ identifyBy, identified, status })),
    h('td', { class: 'amount' }, money(balance, currency)),
  );
}

function ofStaff(): HTMLElement[] {
  const table = longTable(wholeList(bank.data!.accounts.filter(({ sponsoredBy }) => sponsoredBy)), {
    name: 'Sponsor accounts',
    columns: ['Account number', 'Holder', 'Account', 'Sponsor', 'Who', 'Identification', 'Balance'],
    key: ({ id }) => id,
    line,
    empty: 'No sponsor account yet.',
  });
  return [
    openTreasuryForm('Open Common / Suspense treasury account'),
    h('h2', {}, 'SPONSOR ACCOUNTS'),
    h('div', { class: 'panel bk-table bk-runs', tabindex: 0, role: 'region', 'aria-label': 'Sponsor accounts' }, table),
  ];
}

export const screen = (): HTMLElement[] => (bank.back ? ofStaff() : ofMember());
