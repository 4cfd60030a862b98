// What happened in the account: the latest at a glance, and all of it as a table.
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { WalletActivity } from '../../rules/crypto-records.ts';
import { say } from '../../status-line.ts';
import { row, table } from '../../table.ts';
import { amountText, copyText, cryptoCall, cxAssetIcon, cxLoad, timeText } from '../wallet.ts';
import { choiceBar } from './choice-bar.ts';
import { loader } from './loader.ts';

const LATEST = 5;
const WHOLE = 20;
const KINDS = { received: ['i-arrow-down', 'Receive'], sent: ['i-arrow-up', 'Send'] } as const;
const CONFIRMED = { words: '✓ Confirmed', look: 'ok' };
const STATES: Record<string, { words: string; look: string }> = {
  confirmed: CONFIRMED,
  'blockchain-confirmed': CONFIRMED,
  failed: { words: 'Failed', look: 'error' },
  booked: { words: 'Booked', look: 'warn' },
};
const stateOf = ({ status }: WalletActivity) => STATES[status] ?? { words: status || 'Pending', look: 'warn' };
const COLUMNS = ['Direction', 'Asset', 'Amount', 'Network fee', 'Status', 'Date & time', 'Reference'];

function reference({ transactionHash, reference: given }: WalletActivity): HTMLElement | string {
  const whole = transactionHash || given;
  if (!whole) return '—';
  const copy = async (): Promise<void> => {
    const isCopied = await copyText(whole);
    say(isCopied ? 'Transaction reference copied.' : 'Select and copy the transaction reference', !isCopied);
  };
  const short = whole.length > WHOLE ? `${whole.slice(0, 10)}…${whole.slice(-6)}` : whole;
  const about = { 'aria-label': `Copy transaction reference ${short}`, title: whole, onclick: () => void copy() };
  return h('button', { class: 'text-button', type: 'button', ...about }, short);
}

function direction({ kind }: WalletActivity): HTMLElement | string {
  const known = Object.hasOwn(KINDS, kind) ? KINDS[kind as keyof typeof KINDS] : undefined;
  return known ? h('span', { class: 'cx-way' }, icon(known[0]), known[1]) : kind || 'Transaction';
}

const line = (entry: WalletActivity): HTMLTableRowElement => {
  const { words, look } = stateOf(entry);
  return row([
    direction(entry),
    h('span', { class: 'cx-coin' }, cxAssetIcon(entry.symbol), h('strong', {}, entry.symbol)),
    `${amountText(entry.quantity)} ${entry.symbol}`,
    entry.fee ? `${entry.fee} ${entry.currency ?? ''}` : '—',
    h('span', { class: `chip ${look}` }, words),
    timeText(entry.at),
    reference(entry),
  ]);
};

const glance = (entry: WalletActivity): HTMLElement =>
  h(
    'li',
    {},
    h('strong', {}, `${entry.kind || 'Transaction'} · ${entry.symbol}`),
    h('span', {}, `${amountText(entry.quantity)} ${entry.symbol}`),
    h('small', {}, timeText(entry.at)),
    h('small', {}, stateOf(entry).words),
  );

export function transactions(...tools: HTMLElement[]) {
  let filter = 'all';
  let entries: readonly WalletActivity[] = [];
  let drawn = '';
  const latest = h('ul', { class: 'cx-activity' });
  const state = h('span', { class: 'quiet', role: 'status' });
  const list = h('div');

  function show(): void {
    // Whoever reads or copies one keeps their place.
    const wanted = JSON.stringify([filter, entries]);
    if (wanted === drawn) return;
    drawn = wanted;
    latest.replaceChildren(...(entries.length ? entries.slice(0, LATEST).map(glance) : [h('li', {}, 'No account activity yet.')]));
    const chosen = entries.filter(({ kind }) => filter === 'all' || kind === filter);
    fill(list, table(COLUMNS, chosen.map(line), 'No transactions yet.', { class: 'sec-table' }));
  }
  const load = loader(async (isWanted) => {
    try {
      const answer = await cryptoCall<{ activity: WalletActivity[] }>('activity');
      if (!isWanted()) return;
      // What came or went since has changed what is held.
      if (JSON.stringify(answer.activity) !== JSON.stringify(entries)) void cxLoad();
      entries = answer.activity;
      state.textContent = `Updated ${new Date().toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })}`;
      show();
    } catch (failure) {
      if (isWanted()) state.textContent = (failure as Error).message;
    }
  });

  const filters = [
    ['all', 'All'],
    ['received', 'Received'],
    ['sent', 'Sent'],
  ] as const;
  const choose = (key: string): void => {
    filter = key;
    show();
  };
  return {
    latest: h('section', { class: 'cx-latest' }, h('header', {}, h('h3', {}, 'Account activity'), state), latest),
    table: h(
      'section',
      { class: 'panel cx-transactions' },
      h(
        'header',
        {},
        h('h3', {}, 'Transactions'),
        choiceBar('Transactions', filters, filter, choose),
        h('div', { class: 'cx-tools' }, tools),
      ),
      list,
    ),
    load,
    show(given: readonly WalletActivity[]): void {
      entries = given;
      show();
    },
  };
}
