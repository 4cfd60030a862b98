// What the chosen currency is worth in euros and dollars, for orientation only.
import { askServer } from '#page/asking/ask-server.ts';
import { lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { bank } from '../page.ts';
import type { Rate } from '../rules/records.ts';
import { isShared, terminal } from './terminal.ts';

const AGAIN_MS = 60_000;
const SOURCES: Record<string, string> = { ecb: 'ECB reference', same: 'Same currency' };
const number = new Intl.NumberFormat('en-US', { maximumSignificantDigits: 8 });

function rateOf(from: string, to: string): Promise<Rate> {
  const path = isShared() ? '/pos-demo/rates' : `/marketplace/api/bank/${encodeURIComponent(bank.division)}/rates`;
  return askServer<Rate>(`${path}?${new URLSearchParams({ from, to })}`, { cache: 'no-store', otherwise: 'No exchange rate just now' });
}

const line = (from: string, to: string, { rate, source, at }: Rate): string => {
  if (!(rate > 0)) throw new Error('Rate unavailable');
  return [`1 ${from} = ${number.format(rate)} ${to}`, SOURCES[source] ?? 'Live feed', at && new Date(at).toLocaleString()]
    .filter(Boolean)
    .join(' · ');
};

function build(): Part<string> {
  const lines = h('p', { role: 'status' }, 'Loading EUR / USD reference rates…');
  const again = h(
    'button',
    { class: 'icon-button', type: 'button', title: 'Refresh rates', 'aria-label': 'Refresh rates' },
    icon('i-refresh-cw'),
  );
  const node = h(
    'section',
    { class: 'pos-rates', 'aria-label': 'Exchange rates' },
    h('header', {}, h('strong', {}, 'EUR / USD reference rates'), again),
    lines,
    h('small', {}, 'Indicative only · simulator balances remain in the selected currency. Conversion is not activated.'),
  );
  const reads = newest();
  let shown = '';
  let next: ReturnType<typeof setTimeout> | undefined;
  const refreshRates = async (): Promise<void> => {
    clearTimeout(next);
    const isWanted = reads();
    const { currency } = terminal.draft;
    shown = currency;
    again.disabled = true;
    let words: string;
    try {
      const rates = await Promise.all(['EUR', 'USD'].map(async (to) => line(currency, to, await rateOf(currency, to))));
      words = rates.join('\n');
    } catch (failure) {
      words = `Rates unavailable · ${(failure as Error).message}`;
    }
    if (!isWanted()) return;
    lines.textContent = words;
    again.disabled = false;
    next = setTimeout(() => node.isConnected && void refreshRates(), AGAIN_MS);
  };
  again.addEventListener('click', () => void refreshRates());
  return {
    node,
    show(currency) {
      if (currency !== shown) void refreshRates();
    },
  };
}

export const ratesBox = (): HTMLElement => lasting('pos rates', [], build, terminal.draft.currency);
