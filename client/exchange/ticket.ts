// The order ticket. The exchange takes its orders, or the bank's window those for a security that the bank trades.
import { sayAtField } from '#page/forms/say-at-field.ts';
import { beginsAnew } from '#page/forms/sent-form.ts';
import { backFromSteps } from '#windows/back/back-entries.ts';
import type { TradeHandoff } from './banking.ts';
import { $, $$ } from './dom.ts';
import { hearLater, placeOrder } from './member.ts';
import { answer, say, sayFailure, signIn, write } from './parts.ts';
import { loadSymbol } from './reading.ts';
import { decimalText, lenient, PRICE_PLACES, typedDecimal } from './rules/decimal.ts';
import type { Side } from './rules/records.ts';
import { nameOfSent, outcomeWords, settledWords } from './rules/settled.ts';
import { unitCost as costOfUnit, estimate, isPositive, shareOf } from './rules/ticket.ts';
import { fmt, qty } from './rules/values.ts';
import { bankingSecurity, isDebt, listen, mayTrade, state } from './state.ts';

const PHONE = 760;

/** On a phone it stands above or below whatever was pressed for it. The list of securities, as it closes, would stop the way there. */
export function showTicketOnPhone(): void {
  const show = (): void => $('#trade').scrollIntoView({ behavior: 'smooth' });
  if (innerWidth <= PHONE) void backFromSteps().then(() => requestAnimationFrame(show));
}

/** In a low window its column may have been scrolled on to the summary. */
export function showTicket(): void {
  showTicketOnPhone();
  $('#trade').parentElement!.scrollTop = 0;
}

export function setPrice(price: string): void {
  $('#xcType').value = 'limit';
  writeIn($('#xcPrice'), price.replaceAll(',', ''));
}

/** As if it was typed: what was said at the field goes, and the ticket is drawn. */
function writeIn(field: HTMLInputElement, text: string): void {
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

const freeCash = (): string =>
  String(state.me?.wallet?.cash.find(({ currency }) => currency === state.data?.instrument.currency)?.available ?? 0);
const freeUnits = (): string => String(state.me?.wallet?.positions.find(({ symbol }) => symbol === state.symbol)?.available ?? 0);

function unitCost(price: bigint): bigint {
  if (!state.data) return 0n;
  const { instrument, summary } = state.data;
  return costOfUnit({ isDebt: isDebt(), nominal: instrument.nominal, accrued: bankingSecurity() ? 0 : summary.accrued }, price);
}

/** Of a market order, what the best offer on the other side asks. */
function ticketPrice(): bigint {
  if ($('#xcType').value === 'limit') return typedDecimal($('#xcPrice').value, PRICE_PLACES) ?? 0n;
  const { asks = [], bids = [] } = state.data?.book ?? {};
  return lenient((state.side === 'buy' ? asks : bids)[0]?.price);
}

export function renderTicket(): void {
  const isBanked = bankingSecurity();
  const type = $('#xcType');
  const market = type.querySelector<HTMLOptionElement>('[value=market]')!;
  market.disabled = isBanked;
  if (isBanked) type.value = 'limit';
  document.querySelector<HTMLElement>('.xc-pcts')!.hidden = isBanked;
  for (const button of $$('[data-side]')) button.setAttribute('aria-pressed', String(button.dataset.side === state.side));
  $('#xcPriceField').hidden = type.value !== 'limit';

  const submit = $('#xcSubmit');
  const isBuying = state.side === 'buy';
  write(submit, `${isBuying ? 'BUY' : 'SELL'} ${state.symbol}`);
  submit.classList.toggle('xc-btn-gold', isBuying);
  submit.classList.toggle('xc-btn-red', !isBuying);

  const currency = state.data?.instrument.currency ?? '';
  const free = isBuying ? `${fmt(freeCash())} ${currency}` : `${qty(freeUnits())} ${state.symbol}`;
  write($('#xcFree'), !isBanked && mayTrade() && state.data ? free : '');
  const units = typedDecimal($('#xcQty').value, state.data?.instrument.decimals ?? 0);
  const cost = units && estimate(decimalText(units), unitCost(ticketPrice()));
  write($('#xcEstimate'), cost ? `≈ ${fmt(cost, 2, 2)} ${currency}` : '—');
}

function fillShare(percent: number): void {
  if (!mayTrade()) {
    signIn();
    return;
  }
  // How much the money buys hangs on it: 0 would stay there and be refused.
  if (state.side === 'buy' && $('#xcType').value === 'limit' && !ticketPrice()) {
    sayAtField($('#xcPrice'), 'Enter a price such as 84.20');
    return;
  }
  const places = state.data?.instrument.decimals ?? 0;
  const share =
    state.side === 'buy' ? shareOf(freeCash(), percent, places, unitCost(ticketPrice())) : shareOf(freeUnits(), percent, places);
  writeIn($('#xcQty'), share);
}

function handToBank(): void {
  const [quantity, price] = [$('#xcQty').value.trim(), $('#xcPrice').value.trim()];
  const missing = !isPositive(quantity) ? 'quantity' : !isPositive(price) ? 'price' : '';
  if (missing) say($('#xcTicketMsg'), `Enter a positive ${missing}.`, true);
  else openBank({ symbol: state.symbol, side: state.side, quantity, price });
}

function openBank(handoff: TradeHandoff): void {
  try {
    window.zuntPortfolioTrade!(handoff);
    say($('#xcTicketMsg'));
  } catch (failure) {
    say($('#xcTicketMsg'), (failure as Error).message, true);
  }
}

async function send(): Promise<void> {
  if (bankingSecurity()) {
    handToBank();
    return;
  }
  if (!state.isSignedIn) {
    signIn();
    return;
  }
  const { symbol } = state;
  if (!symbol) return say($('#xcTicketMsg'), 'Choose a security first.', true);
  const submit = $('#xcSubmit');
  if (submit.disabled) return;
  const type = $('#xcType').value;
  const order = { symbol, side: state.side, type, ...(type === 'limit' && { price: $('#xcPrice').value }), qty: $('#xcQty').value };
  /** Where the next order stands in the ticket by then, the words say of which one they speak. */
  const isAsSent = (): boolean =>
    state.symbol === symbol &&
    state.side === order.side &&
    $('#xcQty').value === order.qty &&
    (type !== 'limit' || $('#xcPrice').value === order.price);
  const named = (words: string): string => (isAsSent() ? words : `${nameOfSent(order)}: ${words}`);
  submit.disabled = true;
  say($('#xcTicketMsg'));
  try {
    await placeOrder(order, (outcome, late) => {
      const isNone = outcome.status === 'cancelled' && !lenient(outcome.filled);
      answer($('#xcTicketMsg'), $('#xcTicket'), late ?? named(outcomeWords(outcome, symbol)), isNone);
      if (isAsSent()) writeIn($('#xcQty'), '');
    });
    await loadSymbol();
  } catch (failure) {
    if (isAsSent()) sayFailure($('#xcTicketMsg'), $('#xcTicket'), failure);
    else say($('#xcTicketMsg'), named((failure as Error).message), true);
  } finally {
    submit.disabled = false;
    renderTicket();
  }
}

export function bindTicket(): void {
  for (const button of $$('[data-side]')) {
    button.addEventListener('click', () => {
      state.side = button.dataset.side as Side;
      // Another order than the one that was refused.
      $('#xcTicket').dispatchEvent(new Event('input'));
    });
  }
  for (const button of $$('[data-pct]')) button.addEventListener('click', () => fillShare(Number(button.dataset.pct)));
  $('#xcTicket').addEventListener('input', renderTicket);
  beginsAnew($('#xcTicket'));
  $('#xcTicket').addEventListener('submit', (event) => {
    event.preventDefault();
    void send();
  });
  $('#xcBankPortfolio').addEventListener('click', () => openBank({ view: 'portfolio' }));
  listen('member', renderTicket);
  // Also a payment's: the ticket is in sight wherever somebody is about to send the same again.
  hearLater((arrived) => say($('#xcTicketMsg'), arrived.map(settledWords).join(' ')));
  listen('selection', () => {
    writeIn($('#xcPrice'), '');
    say($('#xcTicketMsg'));
  });
}
