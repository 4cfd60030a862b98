// The selected security: its head and its facts. All that shows it is drawn from here.
import { drawList } from '#ui/draw-list.ts';
import { renderBook, renderTrades } from './book.ts';
import { drawChart } from './chart.ts';
import { $ } from './dom.ts';
import { showStarted, wordsOf } from './list.ts';
import { fill, h, mark, write } from './parts.ts';
import { bankKind } from './rules/kinds.ts';
import type { Instrument } from './rules/records.ts';
import { factsOf } from './rules/summary.ts';
import { direction, fmt, num, pct } from './rules/values.ts';
import { bankingSecurity, config, isDebt, kindLabel, listen, state } from './state.ts';
import { renderTicket } from './ticket.ts';

export function renderInstrument(): void {
  if (!state.data) return;
  $('#market').classList.remove('is-waiting');
  showStarted();
  const { instrument, summary } = state.data;
  const { symbol, currency, name, issuer } = instrument;
  const debt = isDebt();
  write($('#xcSymbol'), symbol);
  write($('#xcLast'), `${fmt(summary.last)}${debt && summary.last ? '%' : ''}`);
  const change = `${num(summary.change) > 0 ? '+' : ''}${fmt(summary.change)}  ${pct(summary.changePct)}`;
  write($('#xcChange'), bankingSecurity() ? 'Last DEZEZir trade' : change);
  mark($('#xcChange'), bankingSecurity() ? '' : direction(summary.change));
  showBadges(instrument);
  write($('#xcIName'), [name, issuer].filter(Boolean).join(' · '));
  write($('#xcPriceLabel'), debt ? 'Price in % of nominal' : `Price (${currency})`);
  write($('#xcBookUnit'), debt ? `% · ${currency}` : currency);
  renderSummary();
  renderBook();
  renderTrades();
  drawChart();
  renderTicket();
}

function showBadges({ kind, status, currency }: Pick<Instrument, 'kind' | 'status' | 'currency'>): void {
  fill(
    $('#xcBadges'),
    h('span', { class: 'xc-badge' }, kindLabel(kind)),
    ' ',
    status === 'listed' ? h('span', { class: 'xc-badge' }, currency) : h('span', { class: 'xc-badge is-halt' }, status),
  );
}

function renderSummary(): void {
  if (!state.data) return;
  const facts = factsOf(state.data, { isDebt: isDebt(), isBanked: bankingSecurity() }).map(([label, value]) => ({ label, value, id: '' }));
  const { listingId } = state.data.instrument;
  if (listingId) facts.push({ label: 'Documents', value: '', id: listingId });
  drawList($('#summary'), facts, {
    key: ({ label }) => label,
    mark: ({ value, id }) => `${value}${id}`,
    draw({ label, value, id }, old) {
      if (id) return h('div', { class: 'xc-wide' }, h('dt', {}, label), h('dd', {}, ...documentLinks(id)));
      const row = old ?? h('div', {}, h('dt', {}, label), h('dd'));
      write(row.lastElementChild!, value);
      return row;
    },
  });
}

const documentLinks = (listing: string): HTMLElement[] =>
  config.listing.documents
    .filter(([key]) => key !== 'final-terms' || isDebt())
    .map(([key, title]) =>
      h('a', { href: `/exchange/listings/${encodeURIComponent(listing)}/documents/${key}`, target: '_blank', rel: 'noopener' }, title),
    );

export function bindInstrument(): void {
  listen('instrument', renderInstrument);
  // Until the new security's figures are there, nobody buys at the old one's.
  listen('selection', () => {
    $('#market').classList.add('is-waiting');
    write($('#xcSymbol'), state.symbol);
    const entry = state.markets.find(({ symbol }) => symbol === state.symbol);
    write($('#xcIName'), [entry?.name, entry?.issuer].filter(Boolean).join(' · '));
    // On a bad line these stand here for a while, and the old price would be taken for the new security's.
    const isKnown = entry && !bankKind(config, entry.kind);
    const { price, change, way } = isKnown ? wordsOf(entry) : { price: '—', change: '', way: '' as const };
    write($('#xcLast'), price);
    write($('#xcChange'), change);
    mark($('#xcChange'), way);
    if (entry) showBadges(entry);
  });
}
