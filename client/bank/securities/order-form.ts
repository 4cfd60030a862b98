// An order to the broker: its own fields for each security, which may begin with a draft that the exchange handed over.
import type { OrderTicket } from '#exchange/rules/broker-ticket.ts';
import type { MarketEntry, XchgMember } from '#exchange/rules/records.ts';
import { beginsAnew } from '#page/forms/sent-form.ts';
import { drawList } from '#ui/draw-list.ts';
import { lasting, type Part } from '#ui/fill.ts';
import { h, hear } from '#ui/h.ts';
import { isInSight } from '#ui/in-sight.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { render } from '../page.ts';
import { field, select } from '../parts.ts';
import { isDebt, two, unitValue } from '../rules/securities.ts';
import { say } from '../status-line.ts';
import { book, emptiedAt, portfolioAct, TICKETS } from './exchange.ts';

/** What is being written in the form; another security begins it anew. */
export const order = { symbol: '', qty: '', price: '', isOwnPrice: false };
const beginOrder = (symbol: string, { qty = '', price = '' } = {}): void =>
  void Object.assign(order, { symbol, qty, price, isOwnPrice: !!price });
/** The same again is another order, so nobody finds it there after the broker has taken it. */
function orderTaken({ symbol, qty, price }: Record<string, unknown>): void {
  if (order.symbol === symbol && order.qty === qty && order.price === price) order.qty = '';
}
emptiedAt.set(TICKETS, orderTaken);

/** Begins an order for a security. */
export function choose(symbol: string): void {
  beginOrder(symbol);
  render();
  // On a phone it begins far below the holding that was pressed.
  const form = document.querySelector('.sec-order');
  if (form && !isInSight(form)) form.scrollIntoView({ behavior: 'smooth', block: 'center' });
}

function volumeLabel(market: MarketEntry): string {
  const { currency, nominal, decimals } = market;
  if (isDebt(market)) return `Volume (units of ${currency} ${nominal})`;
  return decimals ? `Volume (up to ${decimals} decimals)` : 'Volume (units)';
}

/** A draft that the exchange handed over in the address. It stands in the order form until it is sent or changed. */
let handed: { symbol: string; isSale: boolean } | undefined;
function takeDraft(): void {
  const draft = new URLSearchParams(location.search);
  const symbol = draft.get('tile') === 'portfolio' && draft.get('symbol');
  if (!symbol) return;
  handed = { symbol, isSale: draft.get('side')?.toLowerCase() === 'sell' };
  beginOrder(symbol, { qty: draft.get('quantity') ?? '', price: draft.get('price') ?? '' });
}
takeDraft();

/** Once, when the form stands there for the first time. */
function leadToDraft(fields: HTMLElement, markets: readonly MarketEntry[]): void {
  if (!handed) return;
  if (!markets.some(({ symbol }) => symbol === handed!.symbol)) say(`${handed.symbol} cannot be ordered here just now.`, true);
  handed = undefined;
  requestAnimationFrame(() => {
    fields.closest('form')!.scrollIntoView({ block: 'center' });
    if (mayTakeKeyboard()) fields.querySelector<HTMLElement>('[name="qty"]')?.focus({ preventScroll: true });
  });
}

/** Each security has fields of its own, which live as long as it is chosen: what is sent is what stands there. */
export function orderForm(markets: readonly MarketEntry[]): HTMLElement {
  const market = markets.find(({ symbol }) => symbol === order.symbol) ?? markets[0]!;
  if (market.symbol !== order.symbol) {
    // Nobody orders another one unawares.
    if (order.symbol && !book!.markets.some(({ symbol }) => symbol === order.symbol))
      say(`${order.symbol} cannot be ordered here just now.`, true);
    beginOrder(market.symbol);
  }
  // Until an order is begun, its price is that of now.
  if (!order.isOwnPrice && (!order.qty || !order.price)) order.price = String(market.ask || market.last || market.refPrice || '');
  return h(
    'form',
    { class: 'panel bk-form sec-order', dataset: { key: 'order' }, onsubmit: (event) => event.preventDefault() },
    lasting('security', [], securityField, { markets, symbol: market.symbol }),
    lasting(`order ${market.symbol}`, [], () => {
      const part = buildOrder(market);
      leadToDraft(part.node, markets);
      return part;
    }),
  );
}

const nameIn = ({ isin, name }: MarketEntry): string => (isin ? `${isin} | ${name}` : name);
const SECURITY = {
  key: ({ symbol }: MarketEntry) => symbol,
  mark: nameIn,
  draw: (market: MarketEntry) => h('option', { value: market.symbol }, nameIn(market)),
};

/** It stays while others are chosen in it: whoever types an ISIN goes past some. */
function securityField(): Part<{ markets: readonly MarketEntry[]; symbol: string }> {
  const security = select('security', []);
  hear(security, 'change', () => choose(security.value));
  return {
    node: field('Security', security),
    show({ markets, symbol }) {
      drawList(security, markets, SECURITY);
      if (security.value !== symbol) security.value = symbol;
    },
  };
}

function buildOrder(market: MarketEntry): Part {
  const amount = h('output', { class: 'sec-estimate' });
  const typed = (name: 'qty' | 'price', placeholder: string): HTMLInputElement =>
    h('input', {
      name,
      inputmode: 'decimal',
      autocomplete: 'off',
      placeholder,
      oninput() {
        order[name] = (name === 'qty' ? qty : price).value;
        order.isOwnPrice ||= name === 'price';
        estimate();
      },
    });
  const qty = typed('qty', '0');
  const price = typed('price', '');
  function estimate(): void {
    const [units, quoted] = [Number(qty.value), Number(price.value)];
    amount.value = units > 0 && quoted > 0 ? `${two(unitValue(market, quoted) * units)} ${market.currency}` : '—';
  }
  const send = (side: 'buy' | 'sell'): void => {
    const wish = { symbol: market.symbol, side, price: price.value, qty: qty.value };
    void portfolioAct<XchgMember & { ticket?: OrderTicket }>(TICKETS, wish, ({ ticket }) => {
      orderTaken(wish);
      return ticket
        ? `Order ticket ${ticket.no} ${ticket.status === 'executed' ? 'executed by the broker.' : 'sent to the broker.'}`
        : 'Order ticket sent to the broker.';
    });
  };
  const isSale = handed?.symbol === market.symbol && handed.isSale;
  const way = (side: 'buy' | 'sell', isMeant: boolean): HTMLElement =>
    h('button', { class: isMeant ? 'button primary' : 'button', type: 'button', onclick: () => send(side) }, side.toUpperCase());
  const node = h(
    'div',
    { class: 'sec-terms' },
    field(volumeLabel(market), qty),
    field(isDebt(market) ? 'Price (% of par)' : `Price (${market.currency})`, price),
    h('p', { class: 'field' }, 'Estimated amount', amount),
    h('div', { class: 'sec-sides' }, way('buy', !isSale), way('sell', isSale)),
  );
  beginsAnew(node);
  function show(): void {
    if (qty.value !== order.qty) qty.value = order.qty;
    // Whoever is about to write a price keeps what they have selected.
    if (document.activeElement === price) order.price = price.value;
    else if (price.value !== order.price) price.value = order.price;
    estimate();
  }
  return { node, show };
}
