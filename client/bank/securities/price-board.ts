// A price board for the member's own web site: which securities it shows, how it looks, and the code that puts it there.
import type { MarketEntry, MarketsAnswer } from '#exchange/rules/records.ts';
import { askServer } from '#page/asking/ask-server.ts';
import { retry, waitsWithoutEnd } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { whenPageLost } from '#windows/lost/lost-pages.ts';
import { bank, render } from '../page.ts';
import type { Screen } from '../screens.ts';
import { say, sayBeside } from '../status-line.ts';
import './securities.css';

const PLUGIN_MAX = 20;
let pluginMarkets: MarketEntry[] | undefined;
let pluginPicked: string[] = [];

let isLoading = false;
async function loadPluginMarkets(): Promise<void> {
  if (isLoading) return;
  isLoading = true;
  // Whoever waits on a bad line is not told that nothing is listed.
  const read = (): Promise<MarketsAnswer> => askServer('/api/xchg/markets', { cache: 'no-store' });
  const { markets } = await retry(read, { waits: waitsWithoutEnd() }).catch(() => ({ markets: [] }));
  pluginMarkets = markets.filter(({ status }) => status === 'listed');
  if (bank.tile === 'stockexchange') render();
}

function toggle(symbol: string): void {
  const isPicked = pluginPicked.includes(symbol);
  if (!isPicked && pluginPicked.length >= PLUGIN_MAX) {
    say(`One board shows at most ${PLUGIN_MAX} securities.`, true);
    return;
  }
  pluginPicked = isPicked ? pluginPicked.filter((one) => one !== symbol) : [...pluginPicked, symbol];
  render();
}

async function copy(code: HTMLTextAreaElement): Promise<void> {
  const place = code.closest('.sec-code')!;
  try {
    await navigator.clipboard.writeText(code.value);
    sayBeside(place, 'done', 'Copied. Paste it into your website.');
  } catch {
    code.select();
    sayBeside(place, 'waits', 'Press Ctrl+C or ⌘C to copy it.');
  }
}

export const screen: Screen = () => {
  const heading = h('h2', {}, 'ZUNT STOCK EXCHANGE');
  if (!pluginMarkets) {
    void loadPluginMarkets();
    return [heading, h('p', { class: 'state', role: 'status' }, 'Loading…')];
  }
  const query = pluginPicked.length ? `?symbols=${pluginPicked.map(encodeURIComponent).join(',')}` : '';
  const address = `${location.origin}/exchange/embed${query}`;
  const code = h(
    'textarea',
    { class: 'input', rows: 3, readonly: true, 'aria-label': 'Your iFrame code' },
    `<iframe src="${address}" title="ZUNT XCHG" width="100%" height="420" style="border:0" loading="lazy"></iframe>`,
  );
  const tick = ({ symbol, name }: MarketEntry): HTMLElement => {
    const checked = pluginPicked.includes(symbol);
    return h(
      'label',
      { class: 'tick' },
      h('input', { type: 'checkbox', checked, disabled: !checked && pluginPicked.length >= PLUGIN_MAX, onchange: () => toggle(symbol) }),
      h('span', {}, h('strong', {}, symbol), ` · ${name}`),
    );
  };
  const chosen = pluginPicked.length
    ? `${pluginPicked.length} of ${PLUGIN_MAX} chosen, in the order in which you ticked them.`
    : `Tick up to ${PLUGIN_MAX}. Until then the board shows a selection of its own.`;
  const preview = h('iframe', { class: 'panel sec-preview', src: address, title: 'ZUNT XCHG', 'data-key': `board ${query}` });
  whenPageLost(preview);
  return [
    heading,
    h('p', { class: 'quiet' }, 'The ZUNT XCHG prices in your own website. Your visitors trade on ZUNT XCHG itself.'),
    h(
      'div',
      { class: 'sec-board' },
      pluginMarkets.length
        ? h(
            'fieldset',
            { class: 'panel sec-picks' },
            h('legend', {}, 'What your board shows'),
            h('p', { class: 'quiet', role: 'status' }, chosen),
            h('div', {}, pluginMarkets.map(tick)),
          )
        : h('p', { class: 'panel sec-picks' }, 'No security is listed yet. The board shows them once they are.'),
      preview,
      h(
        'div',
        { class: 'panel sec-code', 'data-key': `code ${query}` },
        h('label', { class: 'field' }, 'Your iFrame code', code),
        h(
          'button',
          {
            class: 'button primary',
            type: 'button',
            onclick: () => void copy(bank.view.querySelector<HTMLTextAreaElement>('.sec-code textarea')!),
          },
          'Copy the code',
        ),
      ),
    ),
  ];
};
