// The list of securities and the tape above it.
import { announceFound } from '#page/drawing/announce.ts';
import { searchable } from '#page/rules/searchable.ts';
import { arrowControls, arrowRows } from '#ui/arrow-rows.ts';
import { drawList } from '#ui/draw-list.ts';
import { $, $$ } from './dom.ts';
import { fill, h, mark, unread, write } from './parts.ts';
import { loadMarkets, select } from './reading.ts';
import { bankKind, kindGroup } from './rules/kinds.ts';
import type { MarketEntry } from './rules/records.ts';
import { direction, fmt, pct } from './rules/values.ts';
import { config, listen, state } from './state.ts';
import { showTicketOnPhone } from './ticket.ts';

interface Words {
  symbol: string;
  price: string;
  name: string;
  change: string;
  way: 'up' | 'down' | '';
}

export function wordsOf({ symbol, name, kind, last, quotedIn, currency, status, changePct }: MarketEntry): Words {
  if (bankKind(config, kind)) return { symbol, name, price: 'DEZEZir', change: currency, way: '' };
  return {
    symbol,
    name,
    price: `${fmt(last)}${quotedIn === 'percent' && last ? '%' : ''}`,
    change: status === 'listed' ? pct(changePct) : status.toUpperCase(),
    way: direction(changePct),
  };
}

/** Kept in small letters, so that no keystroke prepares them again. */
const searched = new WeakMap<MarketEntry, string>();
function searchText(entry: MarketEntry): string {
  const { symbol, name, issuer, isin } = entry;
  const text = searched.get(entry) ?? searchable(`${symbol}\n${name}\n${issuer}\n${isin}`);
  searched.set(entry, text);
  return text;
}

function shownEntries(): MarketEntry[] {
  const query = searchable(state.query);
  return state.markets.filter(
    (entry) => (state.filter === 'all' || kindGroup(config, entry.kind) === state.filter) && (!query || searchText(entry).includes(query)),
  );
}

/** Writes its words into the parts of a button, so that it stays the same under pointer and focus. */
function fillIn(button: HTMLElement, words: readonly string[], way: Words['way']): HTMLElement {
  words.forEach((text, place) => void write(button.children[place]!, text));
  mark(button.lastElementChild!, way);
  return button;
}

let keepListReachable: (() => void) | undefined;
let keepTapeReachable: (() => void) | undefined;

/** The lines that stood for what was still to come go. */
export const showStarted = (): void => document.querySelector('.is-starting')?.classList.remove('is-starting');

function renderMarkets(): void {
  if (!state.symbol) showStarted();
  write($('#xcCount'), state.markets.length ? String(state.markets.length) : '');
  const shown = shownEntries();
  const rows = shown.map((entry) => ({ ...wordsOf(entry), isCurrent: entry.symbol === state.symbol }));
  drawList($('#xcList'), rows, {
    key: ({ symbol }) => symbol,
    mark: (row) => Object.values(row).join('\n'),
    draw({ symbol, price, name, change, way, isCurrent }, old) {
      const button =
        old ??
        h(
          'button',
          { type: 'button', class: 'xc-security', tabindex: -1 },
          h('strong'),
          h('span'),
          h('small'),
          h('small', { class: 'xc-tip' }),
        );
      button.dataset.symbol = symbol;
      button.setAttribute('aria-current', String(isCurrent));
      return fillIn(button, [symbol, price, name, change], way);
    },
  });
  const none = $('#xcNoList');
  if (state.isRead) fill(none, state.markets.length ? 'Nothing found.' : 'No securities listed yet.');
  else fill(none, ...unread(state.unavailable, loadMarkets).childNodes);
  none.hidden = !!shown.length;
  keepListReachable?.();
  renderTape();
}

function renderTape(): void {
  const listed = state.markets
    .filter(({ status }) => status === 'listed')
    .map((entry) => ({ ...wordsOf(entry), price: priceOnTape(entry) }));
  drawList($('#xcTape'), listed, {
    key: ({ symbol }) => symbol,
    mark: ({ price, change }) => `${price}\n${change}`,
    draw({ symbol, price, change, way }, old) {
      const button =
        old ?? h('button', { type: 'button', tabindex: -1, dataset: { symbol } }, h('strong'), h('span'), h('span', { class: 'xc-tip' }));
      return fillIn(button, [symbol, price, change], way);
    },
  });
  keepTapeReachable?.();
}
const priceOnTape = ({ kind, last }: MarketEntry): string => (bankKind(config, kind) ? 'DEZEZir' : fmt(last));

function choose({ target }: Event): void {
  const { symbol } = (target as Element).closest<HTMLElement>('[data-symbol]')?.dataset ?? {};
  if (!symbol) return;
  const list = $('#xcSecurities');
  if (list.matches(':popover-open')) list.hidePopover();
  showSecurity(symbol);
}

/** Enter takes the security that was typed, or the only one found. Of several, one is chosen in the list. */
function takeTyped(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || !state.query) return;
  // It would press the row that it leads to.
  event.preventDefault();
  const found = shownEntries();
  const wanted = searchable(state.query);
  const named = found.find(({ symbol, name }) => searchable(symbol) === wanted || searchable(name) === wanted);
  const meant = named ?? (found.length === 1 ? found[0] : undefined);
  const row = $('#xcList').querySelector<HTMLElement>(meant ? `[data-symbol="${CSS.escape(meant.symbol)}"]` : '.xc-security');
  if (meant) {
    row!.click();
    $('#xcSearch').select();
  } else row?.focus();
}

/** Selects a security; on a phone its ticket comes into view, also that of the selected one. */
export function showSecurity(symbol: string): void {
  select(symbol);
  showTicketOnPhone();
}

export function bindList(): void {
  keepListReachable = arrowRows($('#xcList'), '.xc-security');
  keepTapeReachable = arrowControls($('#xcTape'), 'button');
  $('#xcList').addEventListener('click', choose);
  $('#xcTape').addEventListener('click', choose);
  // Whoever calls the list writes what they look for. A phone's keyboard would cover it.
  $('#xcSecurities').addEventListener('toggle', ({ newState }) => {
    if (newState !== 'open' || !matchMedia('(pointer: fine)').matches) return;
    $('#xcSearch').focus({ preventScroll: true });
    $('#xcSearch').select();
  });
  for (const chip of $$('[data-filter]')) {
    chip.addEventListener('click', () => {
      state.filter = chip.dataset.filter!;
      for (const one of $$('[data-filter]')) one.setAttribute('aria-pressed', String(one === chip));
      renderMarkets();
    });
  }
  $('#xcSearch').addEventListener('input', () => {
    state.query = $('#xcSearch').value.trim();
    renderMarkets();
    announceFound(state.query, shownEntries().length);
  });
  $('#xcSearch').addEventListener('keydown', takeTyped);
  listen('markets', renderMarkets);
  listen('selection', renderMarkets);
}
