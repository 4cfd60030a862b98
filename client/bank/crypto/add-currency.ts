// Finds a currency among all that the market knows, and adds it to the account on one of its networks.
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { bank } from '../page.ts';
import { select } from '../parts.ts';
import { type CryptoAccountState, NETWORKS, type ProviderAnswer, type ProviderAsset } from '../rules/crypto-records.ts';
import { say } from '../status-line.ts';
import { cryptoCall, cxAssetIcon, cxLoad, cxState, cxWindow } from './wallet.ts';

const PAGE = 50;
/** Where a currency is at home. */
const NATIVE: Record<string, string> = {
  BTC: 'Bitcoin',
  ETH: 'Ethereum',
  SOL: 'Solana',
  TRX: 'Tron',
  BNB: 'BNB Smart Chain',
  AVAX: 'Avalanche',
};

export function openAddCurrency(): void {
  const saved = new Set((cxState?.selectedAssets ?? []).map(({ assetId, network }) => `${assetId}|${network}`));
  const reads = newest();
  const words = h('input', {
    class: 'input',
    type: 'search',
    placeholder: 'Search all cryptocurrencies',
    'aria-label': 'CoinAPI cryptocurrency search',
  });
  const state = h('p', { class: 'quiet', role: 'status' });
  const rows = h('div', { class: 'cx-found' });
  const pages = h('div', { class: 'sec-sides' });

  async function search(offset: number): Promise<void> {
    const isWanted = reads();
    state.textContent = 'Searching…';
    try {
      const query = new URLSearchParams({ q: words.value, offset: String(offset) });
      const { assets, total, acceptedCount } = await cryptoCall<ProviderAnswer>(`asset-selector?${query}`);
      if (!isWanted()) return;
      const accepted = acceptedCount === undefined ? '' : ` · ${acceptedCount} accepted`;
      state.textContent = `${total} cryptocurrencies · ${assets.length} shown${accepted}`;
      rows.replaceChildren(...assets.map(assetRow));
      const turn = (label: string, to: number, isEnd: boolean): HTMLElement =>
        h('button', { class: 'button', type: 'button', 'data-quick': '', disabled: isEnd, onclick: () => void search(to) }, label);
      pages.replaceChildren(
        turn('Previous', Math.max(0, offset - PAGE), offset === 0),
        `${total ? offset + 1 : 0}–${Math.min(offset + assets.length, total)} / ${total}`,
        turn('Next', offset + PAGE, offset + assets.length >= total),
      );
    } catch (failure) {
      if (!isWanted()) return;
      state.textContent = (failure as Error).message;
      rows.replaceChildren();
    }
  }

  function assetRow({ id, symbol, name, networks: configured, accepted }: ProviderAsset): HTMLElement {
    const networks = configured.length === 0 && bank.back ? NETWORKS : configured;
    const first =
      networks.find((network) => saved.has(`${id}|${network}`)) ?? networks.find((one) => one === NATIVE[symbol]) ?? networks[0];
    const network = select(
      'network',
      networks.map((one) => [one, one] as const),
      first,
    );
    network.setAttribute('aria-label', `Blockchain network for ${symbol}`);
    network.disabled = networks.length === 0;
    const note = h('small', { role: 'status' });
    const button = h('button', { class: 'button', type: 'button', 'aria-label': `Save ${symbol} to digital asset account` });
    const show = (): void => {
      const isSaved = saved.has(`${id}|${network.value}`);
      button.textContent = isSaved ? 'Saved' : 'Save asset';
      button.disabled = isSaved || !network.value;
    };
    network.addEventListener('change', () => {
      note.textContent = '';
      show();
    });
    button.addEventListener('click', async () => {
      const chosen = network.value;
      button.disabled = true;
      network.disabled = true;
      note.textContent = 'Saving currency…';
      try {
        await cryptoCall<CryptoAccountState>('select-asset', { assetId: id, network: chosen, saveOnly: true });
        saved.add(`${id}|${chosen}`);
        note.textContent = `${symbol} on ${chosen} saved to this account.`;
        // The account was read as the window closed.
        if (!state.isConnected) void cxLoad(true);
      } catch (failure) {
        note.textContent = (failure as Error).message;
        if (!state.isConnected) say(`${symbol}: ${note.textContent}`, true);
      }
      network.disabled = false;
      show();
    });
    show();
    const words = h('p', {}, h('strong', {}, symbol), h('small', {}, name), bank.back && acceptance(id, symbol, accepted, note), note);
    return h('div', {}, cxAssetIcon(symbol), words, network, button);
  }

  /** For staff: whether members may add the currency. */
  function acceptance(assetId: string, symbol: string, accepted: boolean | undefined, note: HTMLElement): HTMLElement {
    const box = h('input', { type: 'checkbox', checked: accepted, 'aria-label': `Enable ${symbol} for users` });
    box.addEventListener('change', async () => {
      const wanted = box.checked;
      box.disabled = true;
      note.textContent = 'Saving availability…';
      try {
        box.checked = (await cryptoCall<{ accepted: boolean }>('asset-acceptance', { assetId, accepted: wanted })).accepted;
        note.textContent = box.checked ? 'Enabled for users · saved' : 'Disabled for users · saved';
      } catch (failure) {
        box.checked = !wanted;
        note.textContent = (failure as Error).message;
      }
      box.disabled = false;
    });
    return h('label', { class: 'tick' }, box, 'Enable for users');
  }

  const form = h(
    'form',
    {
      class: 'cx-search',
      onsubmit(event) {
        event.preventDefault();
        void search(0);
      },
    },
    words,
    h('button', { class: 'button', type: 'submit' }, 'Find crypto'),
  );
  cxWindow('Add currency', h('div', { class: 'cx-add' }, form, state, rows, pages), { onClose: () => void cxLoad() });
  void search(0);
}
