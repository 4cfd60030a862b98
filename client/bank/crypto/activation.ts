// Staff decide which digital assets members may add and send.
import { searchable } from '#page/rules/searchable.ts';
import { sendUntilHeard } from '#page/sending/request-ids.ts';
import type { Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import type { RegisteredAsset } from '../rules/crypto-records.ts';
import { xchgCall } from '../securities/exchange.ts';
import { say } from '../status-line.ts';
import { row, table } from '../table.ts';

const COLUMNS = ['Asset', 'Name', 'Network', 'Status', 'Activation'];

export function cryptoActivationScroller(): Part<RegisteredAsset[]> {
  let registered: RegisteredAsset[] = [];
  const words = h('input', {
    class: 'input',
    type: 'search',
    placeholder: 'Search all registered cryptocurrencies',
    'aria-label': 'Search crypto activation',
    oninput: () => draw(),
  });
  const count = h('p', { class: 'quiet', 'aria-live': 'polite' });
  const region = h('div', { class: 'cx-scroller', role: 'region', tabindex: 0, 'aria-label': 'All registered cryptocurrencies' });

  function assetRow(asset: RegisteredAsset): HTMLTableRowElement {
    const status = h('span');
    const note = h('small', { class: 'quiet', role: 'status' });
    const toggle = h(
      'button',
      { class: 'button cx-toggle', type: 'button', 'aria-label': `Active ${asset.symbol || asset.name}` },
      h('i', { 'aria-hidden': 'true' }),
      'Active',
    );
    const show = (): void => {
      status.textContent = asset.status;
      toggle.ariaPressed = String(asset.active);
    };
    /** Whoever has searched meanwhile, or gone to another service, learns it in the bank's own line. */
    const tell = (words: string, isBad = false): void => {
      show();
      note.textContent = words;
      if (toggle.isConnected) return;
      draw();
      say(`${asset.symbol || asset.name}: ${words}`, isBad);
    };
    toggle.addEventListener('click', async () => {
      toggle.disabled = true;
      note.textContent = asset.active ? 'Halting…' : 'Activating…';
      try {
        const wish = { id: asset.id, on: !asset.active };
        const { active } = await sendUntilHeard(() => xchgCall<{ active: boolean }>('/admin/api/xchg/crypto/active', wish, true));
        asset.active = active === true;
        asset.status = asset.active ? 'listed' : 'halted';
        tell(asset.active ? 'Active' : 'Halted · existing holdings retained');
      } catch (failure) {
        tell((failure as Error).message, true);
      }
      toggle.disabled = false;
    });
    show();
    return row([asset.symbol || '—', asset.name, asset.network || '—', status, h('span', { class: 'cx-actions' }, toggle, note)]);
  }

  function draw(): void {
    const wanted = searchable(words.value.trim());
    const shown = registered.filter(({ symbol, name, network, status }) =>
      searchable([symbol, name, network, status].join(' ')).includes(wanted),
    );
    count.textContent = `${shown.length} of ${registered.length} registered crypto assets`;
    const none = registered.length ? 'No matching cryptocurrency.' : 'No registered cryptocurrency yet. Use Register cryptocurrency.';
    region.replaceChildren(table(COLUMNS, shown.map(assetRow), none));
  }

  return {
    node: h(
      'section',
      { class: 'cx-desk', 'aria-label': 'Crypto activation' },
      h('h2', {}, 'Activate cryptocurrencies'),
      words,
      count,
      region,
    ),
    show(assets) {
      // The same list shows by itself what was changed in it.
      if (assets === registered && region.firstChild) return;
      registered = assets;
      draw();
    },
  };
}
