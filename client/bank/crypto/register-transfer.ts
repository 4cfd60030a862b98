// A transfer that was made on the blockchain already comes into the account's books. Nothing is sent.
import { h } from '#ui/h.ts';
import { field, select } from '../parts.ts';
import { say } from '../status-line.ts';
import { cryptoCall, cxLoad, cxState, cxWindow } from './wallet.ts';

export function openTransferRegistration(): void {
  const symbols = (cxState?.coins ?? []).map(({ symbol, network }) => [symbol, `${symbol} · ${network ?? '—'}`] as const);
  const symbol = select('symbol', symbols);
  symbol.setAttribute('aria-label', 'Transfer asset');
  const quiet = { autocomplete: 'off', spellcheck: false } as const;
  const hash = h('input', {
    name: 'transactionHash',
    required: true,
    maxlength: 120,
    placeholder: 'Blockchain transaction hash',
    ...quiet,
  });
  const event = h('input', {
    name: 'logRavav',
    inputmode: 'numeric',
    pattern: '\\d*',
    placeholder: 'Token transfer event index',
    ...quiet,
  });
  const verify = h('button', { class: 'button primary', type: 'submit', disabled: symbols.length === 0 }, 'Verify transaction');
  const state = h('p', { role: 'status' });

  async function register(): Promise<void> {
    if (verify.disabled) return;
    verify.disabled = true;
    state.textContent = 'Verifying transaction…';
    try {
      const index = event.value.trim();
      const wish = { symbol: symbol.value, transactionHash: hash.value.trim(), ...(index && { logRavav: Number(index) }) };
      const answer = await cryptoCall<{ transactionHash: string }>('confirm-chain-transfer', wish);
      // By now the next one may be written there.
      if (hash.value.trim() === wish.transactionHash) close();
      else state.textContent = '';
      await cxLoad(true);
      say(`Blockchain transfer confirmed: ${answer.transactionHash}`);
    } catch (failure) {
      state.textContent = (failure as Error).message;
      // Whoever has closed the window hears it in the bank's own line.
      if (!state.isConnected) say(state.textContent, true);
    }
    verify.disabled = false;
  }

  const content = h(
    'form',
    {
      class: 'cx-send-form',
      onsubmit(press) {
        press.preventDefault();
        void register();
      },
    },
    h('p', { class: 'quiet' }, 'Register an existing blockchain transfer. This action does not send funds.'),
    field('Asset', symbol),
    field('Transaction hash', hash),
    field('Event index (tokens)', event),
    verify,
    state,
  );
  const close = cxWindow('Transfer registration', content);
}
