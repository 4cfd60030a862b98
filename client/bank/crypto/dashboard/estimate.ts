// What an exchange would bring at the reference rate. Nothing is booked.
import { type AmountField, readAmount, wantedAmount } from '#page/rules/amounts.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { field, select } from '../../parts.ts';
import { valueAtRate } from '../../rules/digital-amounts.ts';
import { amountText, cryptoCall, timeText } from '../wallet.ts';
import { choiceBar } from './choice-bar.ts';

const FIAT = ['EUR', 'USD', 'CHF'];
const AMOUNT: AmountField = { notation: 'point', decimals: 18 };

export function exchangeEstimate() {
  let cryptos: readonly string[] = [];
  const [from, to] = [select('from', []), select('to', [])];
  from.setAttribute('aria-label', 'Currency to exchange');
  to.setAttribute('aria-label', 'Currency to receive');
  const amount = h('input', { inputmode: 'decimal', placeholder: '0.00', 'aria-label': 'Exchange amount', autocomplete: 'off' });
  const estimate = h('output', { 'aria-label': 'Estimated receiving amount' }, '—');
  const quoted = h('p', { class: 'quiet', role: 'status' });
  const review = h('button', { class: 'button primary', type: 'submit' }, 'Review exchange →');
  const estimates = newest();
  const forget = (): void => {
    estimates();
    estimate.value = '—';
    quoted.textContent = '';
    review.disabled = false;
  };
  for (const control of [from, to, amount]) {
    if (control !== amount) control.className = 'plain-select';
    control.addEventListener('input', forget);
  }
  const point = (way: string): void => {
    const [first = '', second = ''] = cryptos;
    from.value = way === 'in' ? 'EUR' : first || 'EUR';
    to.value = way === 'out' ? 'EUR' : (way === 'in' ? first : second) || 'USD';
    forget();
  };
  const swap = (): void => {
    [from.value, to.value] = [to.value, from.value];
    forget();
  };

  async function estimateNow(): Promise<void> {
    const typed = readAmount(amount.value, AMOUNT);
    if (!(Number(typed) > 0)) {
      quoted.textContent = wantedAmount('Enter a positive amount', amount.value, AMOUNT).replace(/\.?$/, '.');
      return;
    }
    const isWanted = estimates();
    const [base, other] = [from.value, to.value];
    review.disabled = true;
    try {
      const { rate, at } = await cryptoCall<{ rate: number; at: string }>(`market-rate?${new URLSearchParams({ base, quote: other })}`);
      if (!isWanted()) return;
      estimate.value = valueAtRate(typed, rate) ?? '—';
      quoted.textContent = `1 ${base} = ${amountText(rate)} ${other} · Reference rate · ${timeText(at)}`;
    } catch (failure) {
      if (isWanted()) quoted.textContent = (failure as Error).message;
    }
    if (isWanted()) review.disabled = false;
  }

  const ways = [
    ['in', 'Fiat → Crypto'],
    ['cross', 'Crypto → Crypto'],
    ['out', 'Crypto → Fiat'],
  ] as const;
  const turn = { class: 'icon-button cx-swap', type: 'button' as const, 'aria-label': 'Reverse exchange direction', onclick: swap };
  const node = h(
    'form',
    {
      class: 'panel cx-exchange',
      onsubmit(event) {
        event.preventDefault();
        void estimateNow();
      },
    },
    h('h3', {}, 'Exchange'),
    choiceBar('Direction', ways, 'in', point),
    h('div', { class: 'cx-side' }, field('You send', amount), from),
    h('button', turn, icon('i-arrow-up-down')),
    h('div', { class: 'cx-side' }, h('p', { class: 'field' }, 'You receive', estimate), to),
    quoted,
    review,
  );
  return {
    node,
    show(symbols: readonly string[]): void {
      cryptos = symbols;
      const isFirst = from.options.length === 0;
      for (const choice of [from, to])
        drawList(choice, [...new Set([...FIAT, ...symbols])], {
          key: (one) => one,
          mark: () => '',
          draw: (one) => h('option', { value: one }, one),
        });
      if (isFirst) point('in');
    },
  };
}
