// The order book and the latest trades.
import { arrowRows } from '#ui/arrow-rows.ts';
import { drawList } from '#ui/draw-list.ts';
import { $ } from './dom.ts';
import { h, mark, say, write } from './parts.ts';
import type { BankingOffer, BookLevel, FeedTrade } from './rules/records.ts';
import { direction, fmt, num, qty, timeOfDay } from './rules/values.ts';
import { bankingSecurity, state } from './state.ts';
import { setPrice, showTicket } from './ticket.ts';

const TRADES = 80;

interface Level {
  key: string;
  price: string;
  qty: string;
  /** What a click takes to the ticket or to the bank. */
  level: BookLevel;
  offer?: BankingOffer;
  /** Of all that stands between here and the middle, in per cent of the fuller side. */
  depth: number;
}

function levelsOf(levels: readonly BookLevel[], scale: number): Level[] {
  let total = 0;
  return levels.map((level) => {
    total += num(level.qty);
    return { key: String(level.price), price: fmt(level.price), qty: qty(level.qty), level, depth: Math.round((total / scale) * 100) };
  });
}

const offersOf = (side: BankingOffer['side']): Level[] =>
  (state.banking?.offers ?? [])
    .filter((offer) => offer.side === side)
    .map((offer, place) => ({
      key: `${place} ${offer.price}`,
      price: fmt(offer.price),
      qty: `${qty(offer.quantity)} × ${offer.orders}`,
      level: { price: offer.price, qty: offer.quantity },
      offer,
      depth: 0,
    }));

const shown = new WeakMap<Element, Level>();

function drawSide(side: HTMLElement, levels: readonly Level[], look: 'up' | 'down'): void {
  const focused = [...side.children].indexOf(document.activeElement!);
  drawList(side, levels, {
    key: ({ key }) => key,
    mark: (level) => `${level.price} ${level.qty} ${level.depth}`,
    draw(level, old) {
      const row =
        old ??
        h(
          'div',
          { class: 'xc-level', role: 'button', tabindex: -1 },
          h('i', { 'aria-hidden': 'true' }),
          h('span', { class: look }),
          h('span'),
        );
      const [bar, price, units] = row.children as unknown as [HTMLElement, HTMLElement, HTMLElement];
      bar.dataset.w = String(level.depth);
      bar.style.width = `${level.depth}%`;
      write(price, level.price);
      write(units, level.qty);
      return row;
    },
  });
  levels.forEach((level, place) => void shown.set(side.children[place]!, level));
  // Somebody at the keyboard goes on where they were when their price is gone.
  if (focused >= 0 && !side.contains(document.activeElement))
    (side.children[Math.min(focused, side.children.length - 1)] as HTMLElement | undefined)?.focus({ preventScroll: true });
}

/** A click comes right after the release; that of a finger a little later. */
const UNTIL_CLICK_MS = 80;
let isPressed = false;
let isBehind = false;
let keepReachable: (() => void)[] = [];

export function renderBook(): void {
  // Between press and release nothing moves under the finger, so that a click means the price that was pressed.
  isBehind = isPressed;
  if (isPressed || !state.data) return;
  const { book, summary } = state.data;
  if (bankingSecurity()) {
    write($('#xcBookTitle'), 'DEZEZir order book');
    drawSide($('#xcAsks'), offersOf('SELL'), 'down');
    drawSide($('#xcBids'), offersOf('BUY'), 'up');
    const words = state.banking?.offers.length ? 'Quantity per order × orders' : 'No open orders.';
    write($('#xcSpreadLast'), state.bankingError || words);
    mark($('#xcSpreadLast'), '');
    write($('#xcSpread'), 'All-or-none · review before trading');
  } else {
    write($('#xcBookTitle'), 'Order Book');
    const sum = (levels: readonly BookLevel[]): number => levels.reduce((total, level) => total + num(level.qty), 0);
    const scale = Math.max(1, sum(book.asks), sum(book.bids));
    drawSide($('#xcAsks'), levelsOf(book.asks, scale).reverse(), 'down');
    drawSide($('#xcBids'), levelsOf(book.bids, scale), 'up');
    write($('#xcSpreadLast'), fmt(summary.last));
    mark($('#xcSpreadLast'), direction(summary.change));
    const [ask, bid] = [book.asks[0], book.bids[0]];
    write($('#xcSpread'), ask && bid ? `Spread ${fmt((num(ask.price) - num(bid.price)).toFixed(4))}` : '');
  }
  $('#xcSpreadLast').classList.toggle('is-words', bankingSecurity());
  for (const keep of keepReachable) keep();
}

async function take(row: Element): Promise<void> {
  const level = shown.get(row);
  if (!level || !state.data) return;
  const { offer } = level;
  if (!offer) {
    setPrice(String(level.level.price));
    showTicket();
    return;
  }
  try {
    const side = offer.side === 'SELL' ? 'BUY' : 'SELL';
    await window.zuntPortfolioTrade!({ symbol: state.symbol, side, quantity: offer.quantity, price: offer.price });
  } catch (failure) {
    say($('#xcTicketMsg'), (failure as Error).message, true);
    showTicket();
  }
}

export function renderTrades(): void {
  if (!state.data) return;
  const isBanked = bankingSecurity();
  write($('#xcTradesTitle'), isBanked ? 'DEZEZir trades' : 'Trade History');
  const trades = state.data.trades.slice(0, TRADES);
  drawList($('#xcTrades'), numbered(trades), {
    key: ({ key }) => key,
    mark: () => '',
    draw: ({ trade: { at, price, qty: units, side } }) =>
      h(
        'p',
        { class: 'xc-trade' },
        h('time', { datetime: at }, timeOfDay(at)),
        h('span', { class: `xc-tip ${side === 'buy' ? 'up' : 'down'}` }, fmt(price)),
        h('span', {}, qty(units)),
      ),
  });
  write($('#xcNoTrades'), trades.length ? '' : (isBanked && state.bankingError) || 'No trades yet.');
  $('#xcNoTrades').hidden = !!trades.length;
}

/** Trades that are alike in everything are told apart by their number, counted from the oldest. */
function numbered(trades: readonly FeedTrade[]): { key: string; trade: FeedTrade }[] {
  const seen = new Map<string, number>();
  return trades
    .toReversed()
    .map((trade) => {
      const words = `${trade.at} ${trade.price} ${trade.qty} ${trade.side}`;
      const count = (seen.get(words) ?? 0) + 1;
      seen.set(words, count);
      return { key: `${words} ${count}`, trade };
    })
    .reverse();
}

export function bindBook(): void {
  const sides = [$('#xcAsks'), $('#xcBids')];
  // The best offer stands at the end of its side, next to the middle.
  keepReachable = sides.map((side) => arrowRows(side, '.xc-level', { isNewestLast: side === $('#xcAsks') }));
  const release = (): void => {
    if (!isPressed) return;
    setTimeout(() => {
      isPressed = false;
      if (isBehind) renderBook();
    }, UNTIL_CLICK_MS);
  };
  for (const side of sides) {
    side.addEventListener('pointerdown', () => {
      isPressed = true;
    });
    const taken = ({ target }: Event): void => {
      const row = (target as Element).closest('.xc-level');
      if (row) void take(row);
    };
    side.addEventListener('click', taken);
    side.addEventListener('keydown', (event) => {
      if (event.key !== 'Enter' && event.key !== ' ') return;
      event.preventDefault();
      taken(event);
    });
  }
  addEventListener('pointerup', release);
  addEventListener('pointercancel', release);
}
