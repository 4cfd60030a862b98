// Staff look up what is registered or traded, and open its market.
import type { Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import type { CatalogueAnswer, CatalogueAsset } from '../rules/crypto-records.ts';
import { xchgCall } from '../securities/exchange.ts';
import { say } from '../status-line.ts';
import { cxTrade } from './wallet.ts';

const labelOf = ({ symbol, name, ownAsset, kind }: CatalogueAsset): string =>
  `${symbol} · ${name}${ownAsset ? ' · ZUNT asset' : kind === 'security-token' ? ' · Security token' : ''}`;

interface Chosen {
  symbol: string;
  network?: string;
  /** At the exchange. */
  hasMarket: boolean;
}

export function exploreAssets(choose: (asset: Chosen) => void): Part {
  let found: CatalogueAsset[] = [];
  const reads = newest();
  const words = h('input', {
    class: 'input',
    type: 'search',
    placeholder: 'Search currencies and tokenized securities',
    'aria-label': 'Search digital assets',
  });
  const choice = h('select', { 'aria-label': 'Select digital asset' });
  const details = h('p', { class: 'quiet', role: 'status' });

  async function search(failed: (why: Error) => void): Promise<void> {
    const isWanted = reads();
    try {
      const answer = await xchgCall<CatalogueAnswer>(`/api/xchg/crypto/catalogue?${new URLSearchParams({ q: words.value })}`);
      if (!isWanted()) return;
      found = answer.assets;
      choice.replaceChildren(
        h('option', { value: '' }, 'Select digital asset'),
        ...found.map((asset) => h('option', { value: asset.id }, labelOf(asset))),
      );
      const source =
        answer.catalogueSource === 'unavailable'
          ? 'Global catalogue unavailable; registered assets shown'
          : 'Global catalogue and registered securities';
      details.textContent = `${answer.total} assets found · ${source}`;
    } catch (failure) {
      if (isWanted()) failed(failure as Error);
    }
  }
  choice.addEventListener('change', () => {
    const asset = found.find(({ id }) => id === choice.value);
    if (!asset) return details.replaceChildren();
    const { name, network, marketSymbol, symbol } = asset;
    choose({ symbol: marketSymbol ?? symbol, network, hasMarket: !!marketSymbol });
    if (!marketSymbol) {
      details.textContent = `${name} · Network registration and settlement connection required before trading.`;
      return;
    }
    details.replaceChildren(
      `${name} · ${network || 'Registered asset'} `,
      h('button', { class: 'button', type: 'button', onclick: () => cxTrade(marketSymbol, 'Trade') }, 'Open trading screen'),
    );
  });
  void search(() => {
    details.textContent = 'Catalogue temporarily unavailable';
  });
  return {
    node: h(
      'section',
      { class: 'cx-desk' },
      h('h2', {}, 'Explore assets'),
      h(
        'form',
        {
          class: 'panel cx-explore',
          onsubmit(event) {
            event.preventDefault();
            void search(({ message }) => say(message, true));
          },
        },
        h('div', { class: 'cx-search' }, words, h('button', { class: 'button', type: 'submit' }, 'Search')),
        choice,
        details,
      ),
    ),
  };
}
