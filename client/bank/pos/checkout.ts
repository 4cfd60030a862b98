// The checkout as its administration knows it, and what is changed there.
import { ApiError, askServer } from '#page/asking/ask-server.ts';
import { ADMIN_SESSION } from '#page/rules/session-header.ts';
import { sendUntilHeard } from '#page/sending/request-ids.ts';
import { retry, waitsWithoutEnd } from '#page/waiting/retry.ts';
import type { CheckoutIpRequest, CheckoutService, CryptoReceivingConfig, PosTower } from '../rules/pos-tower.ts';
import { say } from '../status-line.ts';
import { drawAgain } from './terminal.ts';

export const CHECKOUT = '/dezezir/checkout';

export const state = {
  tower: undefined as PosTower | undefined,
  error: '',
  receiving: undefined as CryptoReceivingConfig | undefined,
  requests: [] as CheckoutIpRequest[],
  editor: undefined as { symbol: string; network: string; address: string } | undefined,
  /** Each opening of the editor shows what is stored, whatever was typed in the one before. */
  opened: 0,
  busy: '' as '' | 'load' | 'tower' | 'services' | 'crypto' | 'requests',
};

/**
 * What is read comes as soon as the line brings it: else buyers who wait would look like none. What is written says how something is to be,
 * and is the same when it is sent twice.
 */
function posCheckoutFetch<Answer>(path: string, otherwise: string, body?: unknown): Promise<Answer> {
  const isRead = body === undefined;
  const ask = (): Promise<Answer> =>
    askServer(CHECKOUT + path, {
      method: isRead ? 'GET' : 'POST',
      headers: { 'Content-Type': 'application/json', ...ADMIN_SESSION },
      body: JSON.stringify(body),
      goesAgain: !isRead,
      otherwise,
    });
  return isRead ? retry(ask, { waits: waitsWithoutEnd() }) : sendUntilHeard(ask);
}

export async function posTowerLoad(): Promise<void> {
  state.busy = 'load';
  try {
    state.tower = await posCheckoutFetch<PosTower>('/pos', "Only the administrator sees the tower's POS.");
    if (state.tower.canManageCheckout) {
      const [receiving, waiting] = await Promise.all([
        posCheckoutFetch<CryptoReceivingConfig>('/crypto/receiving/admin', '').catch(() => undefined),
        posCheckoutFetch<{ requests: CheckoutIpRequest[] }>('/ip/requests', '').catch(() => ({ requests: [] })),
      ]);
      state.receiving = receiving;
      state.requests = waiting.requests;
    }
  } catch (failure) {
    state.error = failure instanceof ApiError ? failure.message : "The tower's POS could not be loaded.";
  }
  state.busy = '';
  drawAgain();
}

/** One change at a time; its answer is what stands there afterwards. */
async function change(kind: 'tower' | 'services' | 'crypto' | 'requests', work: () => Promise<void>): Promise<void> {
  if (state.busy || !state.tower?.canManageCheckout) return;
  state.busy = kind;
  // What went wrong the last time no longer holds.
  say();
  drawAgain();
  try {
    await work();
  } catch (failure) {
    say((failure as Error).message, true);
  }
  state.busy = '';
  drawAgain();
}

export const posTowerSwitch = (open: boolean): Promise<void> =>
  change('tower', async () => {
    const answer = await posCheckoutFetch<{ open: boolean }>('/pos', 'The switch could not be saved.', { open });
    state.tower!.open = answer.open;
  });

export const posCheckoutSwitch = (service: CheckoutService, open: boolean): Promise<void> =>
  change('services', async () => {
    const words = 'The checkout service setting could not be saved.';
    const answer = await posCheckoutFetch<Pick<PosTower, 'services'>>('/services', words, { service, open });
    state.tower!.services = answer.services;
  });

export async function posCryptoSave(enabled: boolean): Promise<void> {
  const { editor } = state;
  if (!editor) return;
  const { symbol, network } = editor;
  const address = editor.address.trim();
  if (!symbol) {
    say('Select a payment currency from the top 50.', true);
    return;
  }
  if (enabled && !(network && address)) {
    say('Select a blockchain and enter the receiving address.', true);
    return;
  }
  const known = state.receiving!.currencies.find((one) => one.symbol === symbol);
  const seen = known?.routes.find((route) => route.network === network)?.address ?? '';
  await change('crypto', async () => {
    const body = enabled ? { symbol, network, address, enabled, seen } : { symbol, enabled };
    const words = 'The receiving currency could not be saved.';
    const path = '/crypto/receiving/admin';
    const answer = await posCheckoutFetch<Pick<CryptoReceivingConfig, 'currencies'>>(path, words, body).catch(async (failure) => {
      // The next press puts it in place of what a colleague has written.
      if (failure.status === 409) state.receiving = await posCheckoutFetch<CryptoReceivingConfig>(path, words);
      throw failure;
    });
    state.receiving!.currencies = answer.currencies;
    state.editor = undefined;
  });
}

export const reject = ({ id }: CheckoutIpRequest): Promise<void> =>
  change('requests', async () => {
    const answer = await posCheckoutFetch<{ status: string }>(
      `/ip/requests/${encodeURIComponent(id)}/reject`,
      'The pending request was not updated.',
      {},
    );
    state.requests = state.requests.map((one) => (one.id === id ? { ...one, status: answer.status } : one));
  });
