// Between one's own accounts money moves from here, once it was reviewed. Whatever needs a connection outside says so and moves nothing.
import { ApiError, textOf } from '#page/asking/ask-server.ts';
import { bookingIds } from '#page/sending/booking-ids.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { h } from '#ui/h.ts';
import { alreadyBooked, bookOnce } from '../act.ts';
import { bank } from '../page.ts';
import { load } from '../request.ts';
import { costOf, feeFor, fmt } from '../rules/money.ts';
import { amountText } from '../rules/pos-terminal.ts';
import type { PosRegisterEntry } from '../rules/pos-tower.ts';
import type { BankAccount, BankAnswer, BankCard, Quote, Rate } from '../rules/records.ts';
import { say } from '../status-line.ts';
import { type PosOption, posChoices, posField, posFormData } from './choices.ts';
import { posEndpoint } from './ledger.ts';
import { type PanelBody, posActionPanel, posActionRequest, posOwnAccounts, posOwnApi } from './panel.ts';
import { posRegister } from './register.ts';
import { isShared, terminal } from './terminal.ts';

const TITLES = { fx: 'FX exchange', send: 'Money Send', cardAccount: 'Card to account', cardCard: 'Card to card' };
export type TransferKind = keyof typeof TITLES;

type Own = Awaited<ReturnType<typeof posOwnAccounts>>;
type Place = BankAccount | PosRegisterEntry;

interface Reviewed {
  path: '/transfers' | '/exchange';
  body: Record<string, string>;
  /** As it was shown. */
  fee: string;
}

export async function posTransfers(kind: TransferKind): Promise<void> {
  const panel = posActionPanel(TITLES[kind]);
  panel.node.textContent = 'Loading your accounts and saved destinations…';
  try {
    const [own, { entries }] = await Promise.all([
      posOwnAccounts(),
      posActionRequest<{ entries: PosRegisterEntry[] }>(`${posEndpoint()}/register`),
    ]);
    if (panel.isOpen()) drawTransfer(panel, kind, own, entries);
  } catch (failure) {
    if (panel.isOpen()) panel.node.textContent = (failure as Error).message;
  }
}

const cardName = ({ last4 = '', currency }: Pick<BankCard, 'last4' | 'currency'>): string => `Own card •••• ${last4} · ${currency}`;

function drawTransfer({ node }: PanelBody, kind: TransferKind, own: Own, entries: readonly PosRegisterEntry[]): void {
  const active = own.accounts.filter(({ status }) => status === 'active');
  const banks = entries.filter((entry) => entry.kind === 'bank');
  const accounts: PosOption[] = active.map(({ id, number, currency, balanceText, type }) => [
    `own:${id}`,
    [number, balanceText || `${currency} 0`, type || 'account'].join(' · '),
  ]);
  const outside: PosOption[] = banks.map(({ id, name, iban, currency }) => [`bank:${id}`, [name, iban, currency].join(' · ')]);
  const cards: PosOption[] = [
    ...own.cards.map((card): PosOption => [`card:${card.id}`, cardName(card)]),
    ...entries
      .filter((entry) => entry.kind === 'card')
      .map(({ id, name, last4, currency }): PosOption => [`external-card:${id}`, `${name} •••• ${last4} · ${currency}`]),
  ];
  const isOfCards = kind === 'cardAccount' || kind === 'cardCard';
  const from = isOfCards ? cards : kind === 'fx' ? [...accounts, ...outside] : accounts;
  const to = kind === 'cardCard' ? cards : [...accounts, ...outside];
  const placeOf = (key: string): Place | undefined =>
    active.find(({ id }) => key === `own:${id}`) ?? banks.find(({ id }) => key === `bank:${id}`);

  const output = h('output', { class: 'pos-output' }, 'Choose accounts and amount to review.');
  const review = h('button', { class: 'button' }, kind === 'fx' ? 'Calculate FX and commission' : 'Review transfer');
  const confirm = h('button', { class: 'button primary', type: 'button', disabled: true }, 'Confirm own-account ledger transfer');
  const fields = h(
    'fieldset',
    { class: 'pos-fields' },
    posChoices('from', 'Debit source', [['', 'Select source'], ...from]),
    posChoices('to', 'Receiving account', [['', 'Select destination'], ...to]),
    posField('amount', 'Amount', terminal.draft.amount, { required: true, inputmode: 'decimal', pattern: '\\d+([.]\\d{1,2})?' }),
    // The bank takes no more, and what it has refused can only be sent again as it was.
    posField('reference', 'Payment reference', terminal.draft.invoice.slice(0, 60), { maxlength: 60 }),
  );
  const form = h('form', { class: 'pos-form' }, fields, output, h('div', { class: 'actions' }, review, confirm));
  /** What the form says, until something is changed in it. */
  let reviewed: Reviewed | undefined;
  /** Sent, and without an answer so far: the next press sends the same again. */
  let pending: Reviewed | undefined;
  /** Whoever has closed the panel or gone to another service meanwhile learns it in the bank's own line. */
  const tell = (words: string, isBad = false): void => {
    output.textContent = words;
    if (!output.isConnected) say(words, isBad);
  };
  const rest = (isResting: boolean): void => {
    fields.disabled = review.disabled = isResting;
  };
  for (const sign of ['input', 'change'])
    form.addEventListener(sign, () => {
      reviewed = undefined;
      confirm.disabled = true;
    });
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    const values = posFormData(form);
    rest(true);
    confirm.disabled = true;
    reviewed = undefined;
    try {
      const found = await reviewTransfer(kind, values, placeOf, own);
      output.textContent = found.words;
      reviewed = found.reviewed;
    } catch (failure) {
      output.textContent = (failure as Error).message;
    }
    rest(false);
    confirm.disabled = !reviewed;
  });
  confirm.addEventListener('click', async () => {
    pending ??= reviewed;
    if (!pending) return;
    const address = posOwnApi() + pending.path;
    const leaving = pending;
    const { body, fee } = leaving;
    const sentAt = bookingIds.sentAt([address, body]);
    rest(true);
    confirm.disabled = true;
    try {
      // Also in another panel or window, the same transfer is the same until its answer came.
      const { repeated } = await bookOnce(
        address,
        body,
        ({ requestId, ...sent }) => posActionRequest<BankAnswer>(address, { ...sent, fee, requestId: requestId.replaceAll('-', '') }),
        posOwnApi(),
      );
      tellOtherWindows('bank-changed');
      void load(false);
      pending = reviewed = undefined;
      tell(
        repeated && sentAt
          ? alreadyBooked(sentAt)
          : 'Own-account ledger booking completed. View your account statement for the booked amounts.',
      );
      confirm.textContent = 'Completed';
    } catch (failure) {
      // The next press agrees to the fee that is named now.
      const now = failure instanceof ApiError && textOf(failure.payload.fee);
      if (now) leaving.fee = now;
      const { message } = failure as Error;
      if (bookingIds.sentAt([address, body]) === undefined) {
        // It was refused or not sent at all, and can still be changed.
        reviewed = leaving;
        pending = undefined;
        rest(false);
        tell(message, true);
      } else {
        tell(`${message} · Check the statement or retry this same request.`, true);
        confirm.textContent = 'Retry same transfer';
      }
      confirm.disabled = false;
    }
  });

  const register = (label: string, what: 'bank' | 'card'): HTMLElement =>
    h('button', { class: 'button', type: 'button', onclick: () => posRegister(what) }, label);
  // In the back office the member who is signed in beside the administrator may be somebody else.
  const whose = bank.back && own.user?.name;
  node.replaceChildren(
    ...(whose ? [h('p', {}, 'Moves money of ', h('strong', {}, whose))] : []),
    form,
    h(
      'div',
      { class: 'actions' },
      kind === 'cardCard' ? register('+ Register external card', 'card') : register('+ Register external bank account', 'bank'),
      isOfCards && register('+ Register debit card token', 'card'),
    ),
    ...(isShared()
      ? [h('p', { class: 'quiet' }, 'Shared demo: personal bank accounts and ledger transfers require a member sign-in.')]
      : []),
  );
}

const numberOf = (place: Place): string => ('number' in place ? place.number : (place.iban ?? ''));

async function reviewTransfer(
  kind: TransferKind,
  { from = '', to = '', amount: typed = '', reference = '' }: Record<string, string>,
  placeOf: (key: string) => Place | undefined,
  { fees }: Own,
): Promise<{ words: string; reviewed?: Reviewed }> {
  if (!from || !to || from === to) throw new Error('Select different debit and receiving accounts.');
  if (!(Number(typed) > 0)) throw new Error('Enter a positive amount.');
  const amount = amountText(typed);
  const [debit, receiving] = [placeOf(from), placeOf(to)];
  const isInternal = from.startsWith('own:') && to.startsWith('own:');
  const common = { amount, reference, text: 'POS own-account transfer' };
  if (kind === 'fx') {
    if (!debit || !receiving) throw new Error('Choose bank accounts with currencies.');
    if (debit.currency === receiving.currency) throw new Error('Choose different currencies.');
    if (!isInternal) return { words: await indicative(debit, receiving, amount, fees) };
    const asked = new URLSearchParams({ from: debit.id, to: receiving.id, amount });
    const { rate, source, at, fee, total, converted } = await posActionRequest<Quote>(`${posOwnApi()}/exchange/quote?${asked}`);
    return {
      words: [`Rate: ${rate} · ${source} · ${at}`, `Commission: ${fee}`, `Total debit: ${total}`, `Recipient receives: ${converted}`].join(
        '\n',
      ),
      reviewed: { path: '/exchange', body: { ...common, from: debit.id, to: receiving.id }, fee },
    };
  }
  if (kind === 'send' && isInternal && debit && receiving) {
    if (debit.currency !== receiving.currency) throw new Error('Use FX exchange for different currencies.');
    const fee = feeFor(fees, 'transfer');
    if (!fee) throw new Error('Transfer fee is unavailable.');
    return {
      words: [
        `Own ledger transfer: ${amount} ${debit.currency}`,
        `From: ${numberOf(debit)}`,
        `To: ${numberOf(receiving)}`,
        `Fee: ${fee.fixed} + ${fee.bps} bps`,
      ].join('\n'),
      reviewed: {
        path: '/transfers',
        body: { ...common, from: debit.id, to: numberOf(receiving) },
        fee: `${debit.currency} ${fmt(costOf(fees, 'transfer', Math.round(Number(amount) * 100)))}`,
      },
    };
  }
  const connector =
    kind === 'cardAccount' || kind === 'cardCard' ? 'Card issuer debit / card payout connector' : 'External bank payout connector';
  return { words: `BLOCKED: ${connector} is not configured. No funds moved.` };
}

async function indicative(debit: Place, receiving: Place, amount: string, fees: Own['fees']): Promise<string> {
  const asked = new URLSearchParams({ from: debit.currency, to: receiving.currency });
  const { rate, source, at } = await posActionRequest<Rate>(
    `/marketplace/api/bank/${encodeURIComponent(bank.division || 'holvant')}/rates?${asked}`,
  );
  if (!feeFor(fees, 'exchange') || !(rate > 0)) throw new Error('Rate or service commission unavailable.');
  const minor = Math.round(Number(amount) * 100);
  const cost = costOf(fees, 'exchange', minor);
  return [
    `Indicative rate: ${rate} · ${source} · ${at}`,
    `Commission: ${fmt(cost)} ${debit.currency}`,
    `Total debit: ${fmt(minor + cost)} ${debit.currency}`,
    `Estimated receipt: ${fmt(Math.floor(minor * rate))} ${receiving.currency}`,
    'BLOCKED: external debit mandate and payout connector are not configured. No funds moved.',
  ].join('\n');
}
