// Staff set on which networks members may add a currency, and where its token stands there.
import type { Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { select } from '../parts.ts';
import { type ActivationEntry, NETWORKS } from '../rules/crypto-records.ts';
import { saveSeen } from '../save-seen.ts';
import { xchgCall } from '../securities/exchange.ts';
import { cxAssetIcon } from './wallet.ts';

const STAFF_CRYPTO = '/admin/api/xchg/crypto';

function entryRow(given: ActivationEntry): HTMLElement {
  let entry = given;
  const { symbol, name } = entry;
  const summary = h('small');
  const network = select('network', [['', 'Select network'], ...NETWORKS.map((one) => [one, one] as const)], entry.networks[0]?.network);
  network.setAttribute('aria-label', `Configure network for ${symbol}`);
  const contract = h('input', {
    class: 'input',
    maxlength: 120,
    placeholder: 'Token contract / mint',
    'aria-label': `Token contract for ${symbol}`,
    autocomplete: 'off',
    spellcheck: false,
  });
  const active = h('input', { type: 'checkbox', 'aria-label': `Activate selected network for ${symbol}` });
  const save = h('button', { class: 'button', type: 'button', 'aria-label': `Save network of ${symbol}` }, 'Save network');
  const note = h('small', { role: 'status' });
  const controls = [network, contract, active, save];

  const summarize = (): void => {
    summary.textContent = entry.networks.map((one) => `${one.network} · ${one.enabled ? 'active' : 'inactive'}`).join(' | ');
  };
  const shown = (): { contract: string; enabled: boolean } => {
    const { contract: token = '', enabled = false } = entry.networks.find((one) => one.network === network.value) ?? {};
    return { contract: token, enabled };
  };
  const choose = (): void => {
    const known = shown();
    contract.value = known.contract;
    active.checked = known.enabled;
    note.textContent = '';
  };
  network.addEventListener('change', choose);
  save.addEventListener('click', async () => {
    if (!network.value) {
      note.textContent = 'Select a network.';
      return;
    }
    for (const control of controls) control.disabled = true;
    try {
      const answer = await saveSeen(
        { before: shown(), after: { contract: contract.value.trim(), enabled: active.checked } },
        (wish) => xchgCall<ActivationEntry>(`${STAFF_CRYPTO}/acceptance-network`, { assetId: entry.id, network: network.value, ...wish }),
        { nameOf: ({ path: [name] }) => (name === 'enabled' ? 'Active' : 'Token contract') },
      );
      entry = { ...entry, ...answer };
      summarize();
      choose();
      note.textContent = 'Saved';
    } catch (failure) {
      note.textContent = (failure as Error).message;
    }
    for (const control of controls) control.disabled = false;
  });
  summarize();
  choose();
  return h(
    'div',
    { class: 'cx-network' },
    cxAssetIcon(symbol),
    h('p', {}, h('strong', {}, `${symbol} · ${name}`), summary),
    network,
    contract,
    h('label', { class: 'tick' }, active, 'Active'),
    save,
    note,
  );
}

export function networkActivation(): Part {
  const state = h('p', { class: 'quiet', role: 'status' });
  const rows = h('div', { class: 'cx-scroller' });
  const prepare = h('button', { class: 'button', type: 'button' }, 'Prepare leading 100');
  prepare.addEventListener('click', async () => {
    prepare.disabled = true;
    state.textContent = 'Preparing currencies…';
    try {
      const { assets } = await xchgCall<{ assets: ActivationEntry[] }>(`${STAFF_CRYPTO}/acceptance-prepare`, {});
      const ranked = assets.filter(({ ownAsset }) => !ownAsset).length;
      rows.replaceChildren(...assets.map(entryRow));
      state.textContent = `${assets.length} currencies · ZG and ZGi plus ${ranked} currencies ranked by reported 24-hour USD trading volume. Select and save each network for manual activation.`;
    } catch (failure) {
      state.textContent = (failure as Error).message;
    }
    prepare.disabled = false;
  });
  return { node: h('div', { class: 'cx-desk' }, h('div', { class: 'cx-actions' }, prepare), state, rows) };
}
