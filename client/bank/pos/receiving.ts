// The currencies in which the checkout takes crypto payments, each with the wallet that receives them.
import { beginIn } from '#ui/begin-in.ts';
import type { Children } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { bank } from '../page.ts';
import type { CryptoReceivingConfig, ReceivingCurrency } from '../rules/pos-tower.ts';
import { posCryptoSave, state } from './checkout.ts';
import { posChoices } from './choices.ts';
import { drawAgain } from './terminal.ts';

/** Fifty may be added to the three that are always offered. */
const MOST_CURRENCIES = 53;

const isReceiving = ({ enabled, routes }: ReceivingCurrency): boolean => enabled && routes.some((route) => route.enabled);

export function receiving(): Children {
  const config = state.receiving;
  if (!config) return [];
  const isBusy = !!state.busy;
  const { currencies, catalogue } = config;
  const edit =
    (editor: typeof state.editor) =>
    ({ detail }: MouseEvent): void => {
      state.editor = editor;
      state.opened += 1;
      drawAgain();
      // Who has pressed a key goes through it from its beginning.
      beginIn(bank.view.querySelector(`[data-key="editor ${state.opened}"]`), detail ? 'input:not([type=radio])' : 'input');
    };
  const open = ({ symbol, routes }: ReceivingCurrency): ReturnType<typeof edit> => {
    const route = routes.find(({ enabled }) => enabled) ?? routes[0];
    return edit({ symbol, network: route?.network ?? 'Ethereum', address: route?.address ?? '' });
  };
  const free = catalogue.filter(({ symbol }) => !currencies.some((one) => one.symbol === symbol));
  return [
    h('h3', {}, 'Crypto payments · accepted currencies'),
    h('p', { class: 'quiet' }, 'ZG · EURC · USDC · additional currencies from the top 50'),
    h(
      'div',
      { class: 'pos-rail' },
      currencies.map((one) =>
        h(
          'button',
          {
            class: 'button',
            type: 'button',
            disabled: isBusy,
            'aria-pressed': String(state.editor?.symbol === one.symbol),
            onclick: open(one),
          },
          one.symbol + (isReceiving(one) ? ' ✓' : ' · Off'),
        ),
      ),
      h(
        'button',
        {
          class: 'button',
          type: 'button',
          'aria-label': 'Add payment currency from top 50',
          disabled: isBusy || currencies.length >= MOST_CURRENCIES,
          onclick: edit({ symbol: free[0]?.symbol ?? '', network: 'Ethereum', address: '' }),
        },
        '+',
      ),
    ),
    editorOf(config, free, isBusy),
  ];
}

function editorOf({ currencies, networks }: CryptoReceivingConfig, free: CryptoReceivingConfig['catalogue'], isBusy: boolean): Children {
  const { editor } = state;
  if (!editor) return [];
  const isKnown = currencies.some(({ symbol }) => symbol === editor.symbol);
  const offered = isKnown
    ? ([[editor.symbol, editor.symbol]] as const)
    : free.map(({ symbol, name }) => [symbol, `${symbol} · ${name}`] as const);
  // Whoever writes an address while a switch is saved goes on writing.
  const isSaving = state.busy === 'crypto';
  const network = (name: string): void => {
    Object.assign(editor, { network: name, address: '' });
    drawAgain();
  };
  const key = (label: string, disabled: boolean, press: () => unknown): HTMLElement =>
    h('button', { class: 'button', type: 'button', disabled, onclick: () => void press() }, label);
  return [
    h(
      'div',
      { class: 'pos-form', dataset: { key: `editor ${state.opened}` } },
      posChoices('receiving', 'Payment currency', offered, editor.symbol, (symbol) => Object.assign(editor, { symbol }), isSaving),
      posChoices(
        'blockchain',
        'Blockchain',
        networks.map((name) => [name, name] as const),
        editor.network,
        network,
        isSaving,
      ),
      h(
        'label',
        // Another network has addresses of its own.
        { class: 'field', dataset: { key: `address ${editor.network}` } },
        'Receiving wallet address',
        h('input', {
          maxlength: 128,
          autocomplete: 'off',
          spellcheck: 'false',
          value: editor.address,
          disabled: isSaving,
          oninput({ currentTarget }) {
            editor.address = (currentTarget as HTMLInputElement).value;
          },
        }),
      ),
      h(
        'div',
        { class: 'actions' },
        key('Activate receiving wallet', isBusy || !editor.symbol, () => posCryptoSave(true)),
        isKnown && key('Deactivate currency', isBusy, () => posCryptoSave(false)),
        key('Cancel', false, () => {
          state.editor = undefined;
          drawAgain();
        }),
      ),
    ),
  ];
}
