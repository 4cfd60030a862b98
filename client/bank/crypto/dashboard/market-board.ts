// The leading currencies of the market, five at a time.
import { localFormat } from '#page/rules/local-format.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { select } from '../../parts.ts';
import type { MarketBoard } from '../../rules/crypto-records.ts';
import { amountText, cryptoCall, cxAssetIcon, timeText } from '../wallet.ts';
import { loader } from './loader.ts';

export const FIAT = ['USD', 'EUR', 'CHF'];
const PAGE = 5;
const LAST_PAGE = 45;
/** A price needs no more digits than that. */
const DIGITS = 7;

const clock = localFormat(undefined, { hour: '2-digit', minute: '2-digit' });

/** Where somebody has turned to stays, also when the account is opened again. */
let offset = 0;
let choice = '';

export function marketBoard() {
  const prices = h('div', { class: 'cx-prices', role: 'region', 'aria-label': 'Top 50 market prices', tabindex: 0 });
  const state = h('span', { class: 'quiet', role: 'status' });
  const currency = select('market', [['', 'Select currency']]);
  currency.className = 'plain-select';
  currency.setAttribute('aria-label', 'Select market currency');

  const entry = ({ symbol, rates, error, at }: MarketBoard['assets'][number]): HTMLElement =>
    h(
      'div',
      {},
      cxAssetIcon(symbol),
      h('p', {}, h('strong', {}, symbol), h('small', { title: timeText(at) }, error || clock.format(new Date(at)))),
      h(
        'dl',
        {},
        FIAT.map((one) => h('div', {}, h('dt', {}, one), h('dd', {}, amountText(rates[one] && Number(rates[one].toPrecision(DIGITS)))))),
      ),
    );
  const load = loader(async (isWanted) => {
    const query = new URLSearchParams({ offset: String(offset), ...(choice && { asset: choice }) });
    if (!prices.firstChild) state.textContent = 'Updating prices…';
    try {
      const { at, catalogue, assets } = await cryptoCall<MarketBoard>(`market-performance?${query}`);
      if (!isWanted()) return;
      if (currency.options.length === 1)
        currency.append(...catalogue.map((one) => h('option', { value: one.symbol }, `${one.symbol} · ${one.name}`)));
      currency.value = choice;
      prices.replaceChildren(...assets.map(entry));
      state.textContent = `CoinAPI · ${timeText(at)}`;
    } catch (failure) {
      if (!isWanted()) return;
      state.textContent = (failure as Error).message;
      prices.replaceChildren();
    }
  });

  const turn = (label: string, picture: 'i-chevron-left' | 'i-chevron-right', by: number): HTMLButtonElement =>
    h(
      'button',
      {
        class: 'icon-button',
        type: 'button',
        'aria-label': label,
        onclick() {
          offset = Math.min(LAST_PAGE, Math.max(0, offset + by));
          choice = '';
          mark();
          load.run();
        },
      },
      icon(picture),
    );
  const [back, on] = [turn('Previous market currencies', 'i-chevron-left', -PAGE), turn('Next market currencies', 'i-chevron-right', PAGE)];
  const mark = (): void => {
    back.ariaDisabled = String(offset === 0 && !choice);
    on.ariaDisabled = String(offset === LAST_PAGE && !choice);
  };
  mark();
  currency.addEventListener('change', () => {
    choice = currency.value;
    mark();
    load.run();
  });

  const told = h('span', { class: 'quiet' }, 'Top 50 · 24h trading volume');
  const header = h('header', {}, h('h3', {}, 'Market performance'), told, state, currency, back, on);
  return { node: h('section', { class: 'panel cx-market' }, header, prices), load };
}
