// Everything that an account holds, on which network, and where more of it can be received.
import { h } from '#ui/h.ts';
import type { WalletCoin } from '../rules/crypto-records.ts';
import { row, table } from '../table.ts';
import { amountText, cxAssetIcon, cxReceiveAddress } from './wallet.ts';

interface Choice {
  chosen?: WalletCoin;
  choose(coin: WalletCoin): void;
}

/** With `choice` a line can be chosen. */
export function holdingsTable(coins: readonly WalletCoin[], choice?: Choice): HTMLElement {
  return table(
    ['Asset', 'Type', 'Network', 'Balance', 'Book value', ''],
    coins.map((coin) => {
      const { symbol, displaySymbol = symbol, name, network = '', balance, value, currency, standard } = coin;
      const receive = (press: Event): void => {
        press.stopPropagation();
        void cxReceiveAddress(network);
      };
      const about = { 'aria-label': `Receive ${displaySymbol}${network && ` on ${network}`}`, disabled: !network, onclick: receive };
      return row(
        [
          h('span', { class: 'cx-coin' }, cxAssetIcon(displaySymbol), h('span', {}, h('strong', {}, displaySymbol), h('small', {}, name))),
          standard ? 'Security token' : 'Crypto',
          network || '—',
          amountText(balance || '0'),
          value ? `${currency} ${amountText(value)}` : '—',
          h('span', { class: 'cx-actions' }, h('button', { class: 'button', type: 'button', ...about }, 'Receive')),
        ],
        choice && { isChosen: choice.chosen === coin, choose: () => choice.choose(coin) },
      );
    }),
    'No holding yet.',
  );
}
