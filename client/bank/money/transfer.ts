// Transfers: at once within the bank, and as a sheet of instructions from and to other banks, since none is connected.
import { withPlainDigits } from '#page/rules/amounts.ts';
import { drawList } from '#ui/draw-list.ts';
import { lasting, type Part } from '#ui/fill.ts';
import { h, hear } from '#ui/h.ts';
import { book } from '../act.ts';
import { bank, render, shownAccount } from '../page.ts';
import { heading } from '../paper/heading.ts';
import { feeNote, field, form, formNamed, select, shownFee } from '../parts.ts';
import { activeOf } from '../rules/accounts.ts';
import { accountRef, dayOf } from '../rules/book.ts';
import {
  AMOUNT_PATTERN,
  bankFacts,
  buildTransferSheet,
  type Direction,
  filledRows,
  type KnownRouting,
  resolveTransferDestination,
  type SheetRow,
  transferAccountKey,
  transferAmount,
} from '../rules/destinations.ts';
import type { BankAccount } from '../rules/records.ts';
import { say, unsayRead } from '../status-line.ts';
import { loadTreasury, treasury } from '../treasury/book.ts';
import { isWriting } from '../writing.ts';
import { isIban, type KnownBank, keepBeneficiary, oncePerAccount } from './beneficiaries.ts';
import { routingFields } from './routing-fields.ts';

/** What is being prepared, for as long as the page is open. */
const draft = {
  direction: 'outgoing' as Direction,
  from: '',
  bank: '',
  /** By destination: what was typed of the way to it. */
  external: {} as Record<string, KnownRouting>,
};
/** The opened account that the form has begun with last. */
let openedBefore = '';
/** What is wrong with the last press, until somebody types again. */
let problem = '';
/** The sheet that was prepared, and whose money goes to whom within the bank. */
let prepared: { from: BankAccount; rows: SheetRow[]; amount: string; to?: BankAccount } | undefined;

const FORM = 'sending';
const typedIn = (name: string): string => {
  const control = formNamed(FORM)?.elements.namedItem(name);
  return control instanceof HTMLInputElement ? control.value : '';
};

function typing(): void {
  if (!isWriting) unsayRead();
  problem = '';
  prepared = undefined;
  render();
}

const facts = (rows: readonly SheetRow[]): HTMLElement =>
  h(
    'dl',
    { class: 'panel bk-facts' },
    filledRows(rows).map(([label, value]) => h('div', {}, h('dt', {}, label), h('dd', {}, value))),
  );

const referenceOf = ({ number, holderName }: BankAccount): string => `${number} · ${holderName}`;
const sourceText = (account: BankAccount): string => `${referenceOf(account)} · ${account.currency}`;
const SOURCE = {
  key: ({ id }: BankAccount) => id,
  mark: sourceText,
  draw: (account: BankAccount) => h('option', { value: account.id }, sourceText(account)),
};

/** There may be thousands to choose from, so they are drawn again only when they are others; whoever is choosing goes on. */
function sourceField(from: string): HTMLElement {
  const label = draft.direction === 'outgoing' ? 'From account' : 'Receive into account';
  return lasting<string>(
    `source ${label}`,
    [],
    (): Part<string> => {
      const choice = select('from', []);
      hear(choice, 'change', () => {
        Object.assign(draft, { from: choice.value, bank: '' });
        typing();
      });
      let drawn: readonly BankAccount[] | undefined;
      return {
        node: field(label, choice),
        show(from) {
          const { accounts } = bank.data!;
          if (drawn !== accounts) drawList(choice, activeOf(accounts), SOURCE);
          drawn = accounts;
          if (choice.value !== from) choice.value = from;
        },
      };
    },
    from,
  );
}

function incoming(source: BankAccount, banks: readonly KnownBank[]): HTMLElement[] {
  const { currency } = source;
  const offered = banks.filter((one) => one.currency === currency);
  const chosen = offered.find(({ id }) => id === draft.bank) ?? (offered.length === 1 ? offered[0] : undefined);
  const choice = select(
    'bank',
    [['', 'Choose receiving bank'], ...offered.map(({ id, label = '' }) => [id, label] as const)],
    chosen?.id ?? '',
  );
  choice.required = true;
  choice.dataset.key = `banks ${source.id}`;
  hear(choice, 'change', ({ currentTarget }) => {
    draft.bank = (currentTarget as HTMLSelectElement).value;
    render();
  });
  const rows: SheetRow[] = [['Currency', currency], ...bankFacts(chosen ?? {})];
  const reference = referenceOf(source);
  const missing = offered.length
    ? 'Choose the registered bank for these incoming instructions.'
    : `No receiving bank is registered for ${currency}${bank.back ? '. Add its details in the correspondent bank register.' : ' yet.'}`;
  return [
    h('div', { class: 'bk-form', dataset: { key: 'incoming' } }, sourceField(source.id), field('Receiving bank', choice)),
    ...(chosen
      ? [
          h(
            'section',
            { class: 'bk-sheet' },
            heading('Receiving bank details', () => buildTransferSheet('incoming', [...rows, ['Payment reference', reference]])),
            facts(rows),
            h('p', { class: 'bk-reference' }, h('small', {}, 'Payment reference'), h('strong', {}, reference)),
            h(
              'p',
              { class: 'quiet' },
              `Give these instructions to the sender. The payment reference identifies ${bank.back ? 'the user account' : 'your account'}. This sheet does not credit the account.`,
            ),
          ),
        ]
      : [h('p', { class: 'quiet' }, missing)]),
  ];
}

/** The same field for every destination: what was typed in it stays. */
function amountInput(currency: string): HTMLElement {
  const input = h('input', {
    ...{ name: 'amount', inputmode: 'decimal', placeholder: '0.00', autocomplete: 'off', required: true },
    ...{ pattern: AMOUNT_PATTERN, title: 'An amount such as 250.00', oninput: typing },
    // The keys of some devices have their own digits alone.
    onchange({ currentTarget }) {
      const typed = currentTarget as HTMLInputElement;
      const plain = withPlainDigits(typed.value).replace('٫', '.');
      if (plain !== typed.value) typed.value = plain;
    },
  });
  const label = field(`Amount · ${currency}`, input);
  label.dataset.key = 'amount';
  return label;
}

const PAUSE_MS = 700;
let pause: ReturnType<typeof setTimeout> | undefined;

/** An address half typed looks like an account elsewhere: that one's bank is asked for once somebody pauses or goes on to the next field. */
function typingDestination(): void {
  clearTimeout(pause);
  pause = setTimeout(goOn, PAUSE_MS);
  typing();
}
function goOn(): void {
  clearTimeout(pause);
  pause = undefined;
  render();
}

/** What is shown of a destination above and below the amount, and what the sheet says of the way there. */
interface Way {
  above: HTMLElement[];
  below: HTMLElement[];
  rows: SheetRow[];
}

function wayWithin({ number, holderName, currency }: BankAccount, to: { account?: BankAccount; number?: string }): Way {
  const recipient: SheetRow = ['Recipient', to.account?.holderName];
  const account: SheetRow = ['To account', to.account?.number ?? to.number];
  return {
    above: [h('h3', { dataset: { key: 'whose' } }, 'Internal DEZEZir account')],
    below: [facts([recipient, account, ['Currency', currency]])],
    rows: [['From account', number], ['Account holder', holderName], account, recipient, ['Currency', currency]],
  };
}

function wayElsewhere({ number, holderName, currency }: BankAccount, to: string, record: KnownBank | undefined): Way {
  const key = transferAccountKey(to);
  const values = { ...record, ...draft.external[key] };
  const typed = (name: string, value: string): void => {
    draft.external[key] = { ...draft.external[key], [name]: value };
    typing();
  };
  const known = bank.back ? 'Routing details filled from the account register.' : 'Routing details filled from your earlier transfer.';
  const account = { accountNumber: to, accountType: isIban(to) ? 'iban' : 'account' };
  return {
    above: [
      h('h3', { dataset: { key: 'whose' } }, record ? 'Registered external account' : 'External bank account'),
      h(
        'p',
        { class: 'quiet', dataset: { key: 'known' } },
        record ? known : 'Enter the recipient and bank routing details for this destination.',
      ),
    ],
    below: [
      routingFields(key, values, typed),
      facts([
        ['Destination account', to],
        ['Currency', currency],
      ]),
    ],
    rows: [
      ['From account', number],
      ['Account holder', holderName],
      ['Currency', currency],
      ...bankFacts({ ...values, ...account, reference: '' }),
    ],
  };
}

function outgoing(source: BankAccount, records: readonly KnownBank[]): HTMLElement[] {
  const { currency, holderName, number } = source;
  const to = typedIn('to');
  const found = resolveTransferDestination(bank.data!.accounts, records, source, to, !bank.back);
  const isSentAtOnce = !bank.back && found.kind === 'internal';
  const key = transferAccountKey(to);
  let way: Way = { above: [], below: [], rows: [] };
  if (found.kind === 'internal') way = wayWithin(source, found);
  else if (found.kind === 'external' && (!pause || found.record || draft.external[key])) way = wayElsewhere(source, to, found.record);
  const said = problem || (found.kind === 'error' ? found.error : '');

  const submit = ({ amount: typed = '' }: Record<string, string>): unknown => {
    const amount = transferAmount(typed.trim(), currency);
    // A press that books nothing would leave there how the last one went.
    say();
    prepared = undefined;
    problem = '';
    if (found.kind === 'empty') problem = 'Enter the destination account number.';
    else if (found.kind === 'error') problem = found.error;
    else if (!amount) problem = 'Enter an amount greater than zero, with at most two decimal places.';
    else if (isSentAtOnce) {
      const target = (found.account?.number ?? found.number)?.toLowerCase();
      const body = { from: source.id, to: target, amount, text: holderName.slice(0, 140), reference: number };
      return book({ path: '/transfers', body, fee: shownFee('transfer', source.currency, amount), done: 'Sent.', form: FORM });
    } else {
      const reference: SheetRow = ['Payment reference', referenceOf(source)];
      prepared = {
        from: source,
        rows: [...way.rows, reference, ['Amount', `${currency} ${amount}`]],
        amount,
        to: found.kind === 'internal' ? found.account : undefined,
      };
      if (!bank.back && found.kind === 'external') {
        // One that is kept already goes by the writing that the bank has: with hyphens it would be a second one.
        keepBeneficiary(found.record?.accountNumber ?? to, { ...found.record, ...draft.external[key] }, currency);
      }
    }
    render();
    // A phone keeps the button in sight above all of a long form, and this stands below it.
    bank.view.querySelector('[data-key=problem], [data-key=prepared]')?.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  };
  const staff = bank.back;
  return [
    form(
      FORM,
      submit,
      sourceField(draft.from),
      field(
        staff ? 'To account number / IBAN' : 'To account number, email or IBAN',
        h('input', {
          ...{ name: 'to', required: true, maxlength: staff ? 70 : 254, placeholder: 'Account number or IBAN' },
          ...{ autocomplete: 'off', spellcheck: 'false', oninput: typingDestination, onchange: goOn },
        }),
      ),
      // The amount is asked for from the start, and never moves: what comes and goes above it has keys.
      h('div', { class: 'bk-destination' }, way.above, amountInput(currency), way.below),
      said && h('p', { class: 'error', role: 'alert', dataset: { key: 'problem' } }, said),
      h(
        'button',
        { class: found.kind === 'empty' ? 'button' : 'button primary', name: 'send' },
        isSentAtOnce ? 'Send' : 'Prepare transfer sheet',
      ),
      staff ? undefined : feeNote('transfer', 'Fee'),
    ),
    // Its account may have been blocked meanwhile: then another one stands in the form.
    ...(prepared?.from.id === source.id ? [result(prepared)] : []),
  ];
}

function result({ from, rows, amount, to }: NonNullable<typeof prepared>): HTMLElement {
  const confirm = (): Promise<boolean> =>
    book({
      path: '/bookings',
      body: {
        ...{ debit: accountRef(from.id), credit: accountRef(to!.id), amount },
        ...{ text: from.holderName.slice(0, 140), reference: from.number },
      },
      date: dayOf(new Date()),
      done: 'Internal transfer booked.',
      form: FORM,
      after: () => {
        prepared = undefined;
        followOpened();
      },
    });
  return h(
    'section',
    { class: 'bk-sheet', dataset: { key: 'prepared' } },
    heading('Outgoing transfer instructions', () => buildTransferSheet('outgoing', rows)),
    facts(rows),
    to
      ? h('button', { class: 'button primary', type: 'button', onclick: confirm }, 'Confirm internal transfer')
      : h(
          'p',
          { class: 'quiet' },
          'External transfer instructions prepared. No payment submitted; external bank transmission is not connected.',
        ),
  );
}

/**
 * Staff serve one customer after another: an empty form begins with the account that they have opened since. What is half typed stays with
 * its payer, also while it is typed anew.
 */
function followOpened(): void {
  if (!bank.back || typedIn('to') || typedIn('amount')) return;
  const { customers = [], accounts } = bank.data!;
  const own = customers.find(({ key }) => key === bank.customer)?.accounts ?? [];
  const opened = bank.selected || (activeOf(accounts).find(({ id }) => own.includes(id))?.id ?? own[0]);
  if (!opened || opened === openedBefore) return;
  openedBefore = opened;
  Object.assign(draft, { from: opened, bank: '' });
}

export function transfer(): HTMLElement[] {
  const active = activeOf(bank.data!.accounts);
  const shown = shownAccount();
  if (!formNamed(FORM)?.isConnected) followOpened();
  const chosen = active.find(({ id }) => id === draft.from);
  const source = chosen ?? active.find(({ id }) => id === shown?.id) ?? active[0];
  if (!source) {
    return [
      h('h2', {}, 'TRANSFER INSTRUCTIONS'),
      h('p', { class: 'quiet' }, 'An active account is needed to prepare transfer instructions.'),
    ];
  }
  draft.from ||= source.id;
  // Nobody sends from another account than they think: the list shows none until they have chosen.
  if (draft.from !== source.id) problem = 'The chosen account was blocked or closed meanwhile. Choose the account before you go on.';
  const turn = (direction: Direction) => (): void => {
    draft.direction = direction;
    say();
    typing();
  };
  const directionButton = (direction: Direction, label: string): HTMLButtonElement =>
    h('button', { type: 'button', 'aria-pressed': String(draft.direction === direction), onclick: turn(direction) }, label);
  const head = [
    h(
      'div',
      { class: 'segments bk-ways', role: 'group', 'aria-label': 'Transfer direction' },
      directionButton('outgoing', 'Outgoing transfer'),
      directionButton('incoming', 'Incoming transfer'),
    ),
    h('h2', {}, `${draft.direction.toUpperCase()} TRANSFER INSTRUCTIONS`),
    h('p', { class: 'quiet' }, 'Review account and routing details before continuing.'),
  ];
  if (bank.back && !treasury.book) {
    void loadTreasury();
    return [
      ...head,
      h('p', { class: 'quiet' }, 'Loading registered bank details…'),
      h('button', { class: 'button', type: 'button', onclick: () => void loadTreasury() }, 'Retry bank details'),
    ];
  }
  const { receivingBanks = [], beneficiaries = [] } = bank.data!;
  const register = treasury.book?.networkAccounts ?? [];
  return [
    ...head,
    ...(draft.direction === 'incoming'
      ? incoming(source, bank.back ? register : receivingBanks)
      : outgoing(source, bank.back ? register : oncePerAccount(beneficiaries))),
  ];
}
