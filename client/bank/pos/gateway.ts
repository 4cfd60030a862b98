// The light that says whether the card gateway is open to outside routes. In the back office it is also the door's switch.
import { askServer } from '#page/asking/ask-server.ts';
import { sendUntilHeard } from '#page/sending/request-ids.ts';
import { lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { bank } from '../page.ts';
import type { GatewayStatus } from '../rules/pos-tower.ts';
import { say } from '../status-line.ts';
import { posGet } from './ledger.ts';
import { isShared } from './terminal.ts';

function build(): Part {
  const light = h('button', { class: 'pos-gateway', type: 'button', disabled: true }, h('i'));
  const isDoor = bank.back && !isShared();
  const reads = newest();
  let status: GatewayStatus | undefined;
  const show = (words: string, more = ''): void => {
    light.title = words;
    light.ariaLabel = words + more;
  };
  const read = async (): Promise<string> => {
    const isWanted = reads();
    const now = await posGet<GatewayStatus>('/gateway');
    if (!isWanted()) return '';
    status = now;
    const isOpen = now.open && !!now.productionReady && now.externalRoutes === 'allowed';
    const words = isOpen ? 'Gateway open' : 'Gateway remain closed';
    light.classList.toggle('is-open', isOpen);
    light.disabled = !isDoor || !(isOpen || now.productionReady);
    show(words, light.disabled ? '. Connection not production-ready' : '. Activate to change gateway state');
    return words;
  };
  const unavailable = (): void => {
    light.classList.remove('is-open');
    light.disabled = true;
    show('Gateway status unavailable');
  };
  light.addEventListener('click', async () => {
    light.disabled = true;
    try {
      const body = JSON.stringify({ state: status?.open ? 'shut' : 'open' });
      const put = { method: 'PUT', body, headers: { 'Content-Type': 'application/json' }, otherwise: 'Gateway update failed' };
      await sendUntilHeard(() => askServer('/admin/api/gateway/doors/cards', { ...put, goesAgain: true }));
      say(`${await read()}.`);
    } catch (failure) {
      unavailable();
      say((failure as Error).message, true);
    }
  });
  show('Checking gateway status');
  read().catch(unavailable);
  return { node: light };
}

export const posGatewayControl = (): HTMLElement => lasting('pos gateway', [], build);
