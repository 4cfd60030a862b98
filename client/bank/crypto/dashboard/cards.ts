// What is held: a card for each currency, with what it is worth now.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { select } from '../../parts.ts';
import type { WalletAsset, WalletValues } from '../../rules/crypto-records.ts';
import { cxSendDialog } from '../send.ts';
import { amountText, cryptoCall, cxAssetIcon, cxReceiveAddress, timeText } from '../wallet.ts';
import { loader } from './loader.ts';

const STEP = 320;
const moneyText = (value: string): string => Number(value).toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

export function accountCards() {
  let values = new Map<string, WalletValues['assets'][number]>();
  let quote = 'USD';
  let held = '';
  const shown = new WeakMap<Element, () => void>();
  /** By asset: a card is drawn anew when money comes. */
  const chosen = new Map<string, string>();
  const strip = h('div', { class: 'cx-strip', role: 'region', 'aria-label': 'Activated account currencies', tabindex: 0 });
  const none = h('p', { class: 'state' }, 'Add a currency to your account.');
  const turn = (label: string, picture: 'i-chevron-left' | 'i-chevron-right', by: number): HTMLElement =>
    h(
      'button',
      { class: 'icon-button', type: 'button', 'aria-label': label, onclick: () => strip.scrollBy({ left: by, behavior: 'smooth' }) },
      icon(picture),
    );
  const [back, on] = [turn('Previous currencies', 'i-chevron-left', -STEP), turn('Next currencies', 'i-chevron-right', STEP)];
  /** An arrow shows only where more follows. */
  const follow = onceAFrame(() => {
    back.hidden = strip.scrollLeft < 2;
    on.hidden = strip.scrollLeft > strip.scrollWidth - strip.clientWidth - 2;
  });
  strip.addEventListener('scroll', follow);
  new ResizeObserver(follow).observe(strip);

  const showValues = (): void => {
    for (const card of strip.children) shown.get(card)?.();
  };
  const load = loader(async (isWanted) => {
    const wanted = quote;
    // Without an answer the last values stay.
    const answer = await cryptoCall<WalletValues>(`wallet-values?quote=${wanted}`).catch(() => undefined);
    if (!answer || !isWanted() || wanted !== quote) return;
    values = new Map(answer.assets.map((asset) => [asset.id, asset]));
    showValues();
  });

  function assetCard({ id, symbol, name, networks, positions }: WalletAsset): HTMLElement {
    const offered = networks.map((one) => [one.network, one.network] as const);
    const network = select('network', offered.length ? offered : [['', 'Select network']], chosen.get(id));
    network.className = 'plain-select';
    network.setAttribute('aria-label', `Network for ${symbol}`);
    const balance = h('p', { class: 'cx-balance' });
    const [market, book] = [h('p', { class: 'cx-worth' }), h('p', { class: 'quiet' })];
    const way = (label: string, picture: 'i-arrow-down-left' | 'i-arrow-up-right', go: () => void): HTMLButtonElement =>
      h('button', { class: 'button', type: 'button', 'aria-label': `${label} ${symbol}`, onclick: go }, icon(picture), label);
    const ways = [
      way('Receive', 'i-arrow-down-left', () => void cxReceiveAddress(network.value)),
      way('Send', 'i-arrow-up-right', () => cxSendDialog(symbol, network.value)),
    ];
    const show = (): void => {
      const held = network.value ? positions.find((one) => one.network === network.value) : positions[0];
      balance.replaceChildren(h('strong', {}, amountText(held?.balance)), ` ${symbol}`);
      book.textContent = held?.value ? `Book value · ${held.currency} ${moneyText(held.value)}` : 'Balance shown after reconciliation';
      const found = values.get(id);
      const value = found?.positions.find((one) => one.network === network.value)?.value;
      // An empty line keeps its room.
      market.textContent = value ? `Market value · ${found!.quote} ${moneyText(value)}` : '\u00a0';
      market.title = value ? timeText(found!.at) : '';
      for (const button of ways) button.disabled = !network.value;
    };
    network.addEventListener('change', () => {
      chosen.set(id, network.value);
      show();
    });
    const head = h('header', {}, cxAssetIcon(symbol), h('p', {}, h('strong', { title: name }, name), h('small', {}, symbol)), network);
    const card = h('article', { class: 'panel cx-card' }, head, balance, market, book, h('div', { class: 'sec-sides' }, ways));
    shown.set(card, show);
    show();
    return card;
  }

  return {
    node: h('div', { class: 'cx-cards' }, back, strip, none, on),
    load,
    quoteIn(currency: string): void {
      quote = currency;
      values.clear();
      showValues();
      load.run();
    },
    show(assets: readonly WalletAsset[]): void {
      none.hidden = assets.length > 0;
      strip.hidden = assets.length === 0;
      drawList(strip, assets, { key: ({ id }) => id, mark: (asset) => JSON.stringify(asset), draw: assetCard });
      follow();
      const now = JSON.stringify(assets.map(({ positions }) => positions));
      // What was just sent is worth nothing here any more.
      if (held && held !== now) load.run();
      held = now;
    },
  };
}
