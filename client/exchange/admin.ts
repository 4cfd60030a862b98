// The exchange's administration: its securities, its data bank, and who reviews for it.
import { sayRefusal } from '#page/forms/say-at-field.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { AGAIN_AFTER } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { loadListings } from './data-bank.ts';
import { alertIn, does, fillPane, type Head, h, onPress, type Row, statusChip, table, unread, whileBusy } from './parts.ts';
import { loadMarkets } from './reading.ts';
import { answersInOrder, api } from './request.ts';
import type { ExchangeAdminView } from './rules/records.ts';
import { day, fmt, qty } from './rules/values.ts';
import { kindLabel, state } from './state.ts';

const STAFF = '/admin/api/xchg';
const pane = (): HTMLElement => document.querySelector<HTMLElement>('[data-pane=admin]')!;

const views = answersInOrder<ExchangeAdminView>(
  (view) => {
    state.admin = view;
    renderAdmin(view);
  },
  () => void loadAdmin(),
);
/** Done twice, each of these is the same. */
const change = (path: string, body: unknown = {}): Promise<ExchangeAdminView> =>
  views.write(() => retry(() => api<ExchangeAdminView>(`${STAFF}/${path}`, body), { waits: AGAIN_AFTER }));

export async function loadAdmin(): Promise<void> {
  if (!state.admin) fillPane(pane(), unread(undefined, loadAdmin));
  try {
    await views.read(() => api<ExchangeAdminView>(STAFF));
  } catch (failure) {
    const { message } = failure as Error;
    if (state.admin) alertIn(pane(), message);
    else fillPane(pane(), unread(message, loadAdmin));
  }
}

const tradingButton = (symbol: string, status: string): HTMLElement | string =>
  status === 'listed'
    ? does('halt', 'Halt', { of: symbol, title: `Halt ${symbol}` })
    : status === 'halted'
      ? does('resume', 'Resume', { of: symbol, title: `Resume ${symbol}` })
      : '';

function renderAdmin({ counts, instruments, listings, due }: ExchangeAdminView): void {
  const cards: [string, number][] = [
    ['Members trading', counts.wallets],
    ['Open orders', counts.open],
    ['Trades today', counts.today],
    ['Trades kept', counts.trades],
  ];
  const part = (title: string, heads: Head[], rows: Row[], empty: string): HTMLElement[] => [h('h3', {}, title), table(heads, rows, empty)];
  const numbered = (lines: readonly Row['cells'][]): Row[] => lines.map((cells, index) => ({ key: String(index), cells }));
  fillPane(
    pane(),
    h(
      'div',
      { class: 'xc-cards' },
      ...cards.map(([label, count]) => h('div', { class: 'xc-card' }, h('small', {}, label), h('strong', {}, qty(count)))),
    ),
    ...part(
      'Securities',
      [['Security'], ['Type'], ['Issuer'], ['Record keeper'], ['Units', true], ['Holders', true], ['Open', true], ['Status'], ['']],
      instruments.map(({ symbol, kind, issuer, keeperName, units, holders, open, status }) => ({
        key: symbol,
        cells: [
          h('strong', {}, symbol),
          kindLabel(kind),
          issuer,
          keeperName,
          qty(units),
          String(holders),
          String(open),
          status,
          tradingButton(symbol, status),
        ],
      })),
      'No securities yet.',
    ),
    ...part(
      'Listing data bank',
      [['No.'], ['Symbol'], ['Name'], ['Type'], ['Record keeper'], ['Status'], ['Updated']],
      listings.listings.map(({ no, symbol, name, kind, keeperName, status, updatedAt }) => ({
        key: String(no),
        cells: [String(no), symbol || '—', name || '—', kindLabel(kind), keeperName, statusChip(status), day(updatedAt)],
      })),
      'No listings yet.',
    ),
    ...part(
      'Record keepers',
      [['Name'], ['Email'], ['Since']],
      numbered(listings.keepers.map(({ name, email, acceptedAt }) => [name, email, day(acceptedAt)])),
      'No record keepers yet.',
    ),
    ...part(
      'Legal counsel',
      [['Name'], ['Email'], ['Added'], ['']],
      listings.counsel.map(({ profileId, name, email, addedAt }) => ({
        key: profileId,
        cells: [name, email, day(addedAt), does('remove', 'Remove', { of: profileId, title: `Remove ${name}` })],
      })),
      'No legal counsel yet.',
    ),
    h(
      'form',
      { class: 'xc-counsel', novalidate: true },
      h(
        'label',
        { class: 'field' },
        'Add legal counsel',
        h('input', {
          type: 'email',
          name: 'email',
          autocomplete: 'off',
          placeholder: 'Email of a registered user',
          'aria-label': 'Add legal counsel',
        }),
      ),
      h('button', { class: 'button' }, 'Add'),
    ),
    ...part(
      'Due corporate actions',
      [['Action'], ['Security'], ['Date'], ['Amount', true]],
      numbered(due.map(({ kind, symbol, date, total }) => [kind, symbol, date, fmt(total, 2, 2)])),
      'None due.',
    ),
  );
}

async function decide(path: string, button: HTMLButtonElement): Promise<void> {
  try {
    const view = await whileBusy(button, () => change(path));
    renderAdmin(view);
    await Promise.all([loadMarkets(), loadListings()]);
  } catch (failure) {
    alertIn(pane(), (failure as Error).message);
  }
}

async function addCounsel(event: SubmitEvent): Promise<void> {
  event.preventDefault();
  const form = event.target as HTMLFormElement;
  const button = form.querySelector('button')!;
  if (button.disabled) return;
  const empty = formAsSent(form);
  try {
    await whileBusy(button, () => change('counsel', { email: form.querySelector('input')!.value }));
    empty();
    await loadListings();
  } catch (failure) {
    if (!sayRefusal(form, failure)) alertIn(pane(), (failure as Error).message);
  }
}

export function bindAdmin(): void {
  onPress(pane(), {
    halt: (symbol, button) => decide(`listings/${encodeURIComponent(symbol)}/halt`, button),
    resume: (symbol, button) => decide(`listings/${encodeURIComponent(symbol)}/resume`, button),
    remove: (person, button) => decide(`counsel/${encodeURIComponent(person)}/remove`, button),
  });
  pane().addEventListener('submit', (event) => void addCounsel(event));
}
