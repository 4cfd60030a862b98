// The account at a glance: what is held and what it is worth now, the market, an estimate for an exchange, and what happened lately.
import { drawList } from '#ui/draw-list.ts';
import type { Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { newest } from '#ui/newest.ts';
import { field, select } from '../parts.ts';
import { cxDrawPriceChart } from '../price-chart.ts';
import { say } from '../request.ts';
import type { CryptoAccountState, MarketBoard, MarketChart, WalletActivity, WalletAsset, WalletValues } from '../rules/crypto-records.ts';
import { valueAtRate } from '../rules/digital-amounts.ts';
import { openAddCurrency } from './add-currency.ts';
import { cxSendDialog } from './send.ts';
import { amountText, copyText, cryptoCall, cxAssetIcon, cxReceiveAddress, cxState, timeText } from './wallet.ts';

const FRESH_MS = 15_000;
const FIAT = ['USD', 'EUR', 'CHF'];
const BOARD = 5;
const LAST_PAGE = 45;
const AVAILABLE = 100;

/** One load at a time; the answer of an older question is dropped. */
function loader(load: (isWanted: () => boolean) => Promise<void>): { run(): void; tick(): void } {
  const reads = newest();
  let running = 0;
  const run = (): void => {
    running += 1;
    void load(reads()).finally(() => {
      running -= 1;
    });
  };
  return { run, tick: () => void (running === 0 && run()) };
}

function choiceBar(label: string, options: readonly (readonly [string, string])[], first: string, choose: (key: string) => void) {
  const buttons = options.map(([key, name]) =>
    h('button', { type: 'button', 'aria-pressed': String(key === first), onclick: () => pick(key) }, name),
  );
  const pick = (key: string): void => {
    options.forEach(([one], place) => {
      buttons[place]!.ariaPressed = String(one === key);
    });
    choose(key);
  };
  return h('div', { class: 'segments', role: 'group', 'aria-label': label }, buttons);
}

export function dashboard(): Part<CryptoAccountState> & { node: HTMLElement } {
  let state!: CryptoAccountState;
  let values = new Map<string, WalletValues['assets'][number]>();
  let quote = 'USD';

  // What is held
  const account = h('p', { class: 'quiet' });
  const strip = h('div', { class: 'cx-strip', role: 'region', 'aria-label': 'Activated account currencies', tabindex: 0 });
  const none = h('p', { class: 'state' }, 'Add a currency to your account.');
  const cards = new WeakMap<HTMLElement, () => void>();
  const worth = loader(async (isWanted) => {
    const wanted = quote;
    const answer = await cryptoCall<WalletValues>(`wallet-values?quote=${wanted}`).catch(() => ({ assets: [] }));
    if (!isWanted() || wanted !== quote) return;
    values = new Map(answer.assets.map((asset) => [asset.id, asset]));
    showValues();
  });
  const showValues = (): void => {
    for (const card of strip.children) cards.get(card as HTMLElement)?.();
  };
  function assetCard(asset: WalletAsset): HTMLElement {
    const { id, symbol, name, networks, positions } = asset;
    const network = select(
      'network',
      networks.map((one) => [one.network, one.network] as const),
    );
    network.setAttribute('aria-label', `Network for ${symbol}`);
    const balance = h('p', { class: 'cx-balance' });
    const [market, book] = [h('p', {}), h('p', { class: 'quiet' })];
    const show = (): void => {
      const held = positions.find((one) => one.network === network.value) ?? positions[0];
      balance.replaceChildren(h('strong', {}, amountText(held?.balance)), ` ${symbol}`);
      book.textContent = held?.value ? `Book value · ${held.currency} ${amountText(held.value)}` : 'Balance shown after reconciliation';
      const found = values.get(id);
      const value = found?.positions.find((one) => one.network === network.value)?.value;
      market.textContent = value
        ? `Market value · ${found!.quote} ${Number(value).toLocaleString('en-US', { minimumFractionDigits: 2 })}`
        : '\u00a0';
    };
    network.addEventListener('change', show);
    const card = h(
      'article',
      { class: 'panel cx-card' },
      h('header', {}, cxAssetIcon(symbol), h('p', {}, h('strong', {}, name), h('small', {}, symbol)), network),
      balance,
      market,
      book,
      h(
        'div',
        { class: 'sec-sides' },
        h(
          'button',
          { class: 'button', type: 'button', 'aria-label': `Receive ${symbol}`, onclick: () => void cxReceiveAddress(network.value) },
          icon('i-arrow-down-left'),
          'Receive',
        ),
        h(
          'button',
          { class: 'button', type: 'button', 'aria-label': `Send ${symbol}`, onclick: () => cxSendDialog(symbol, network.value) },
          icon('i-arrow-up-right'),
          'Send',
        ),
      ),
    );
    cards.set(card, show);
    show();
    return card;
  }

  // The market
  let offset = 0;
  let marketChoice = '';
  const prices = h('div', { class: 'cx-prices', role: 'region', 'aria-label': 'Top 50 market prices' });
  const priceState = h('span', { class: 'quiet', role: 'status' });
  const currency = select('market', [['', 'Select currency']]);
  currency.setAttribute('aria-label', 'Select market currency');
  const board = loader(async (isWanted) => {
    const query = new URLSearchParams({ offset: String(offset), ...(marketChoice && { asset: marketChoice }) });
    try {
      const { at, catalogue, assets } = await cryptoCall<MarketBoard>(`market-performance?${query}`);
      if (!isWanted()) return;
      if (currency.options.length === 1)
        currency.append(...catalogue.map((one) => h('option', { value: one.symbol }, `${one.symbol} · ${one.name}`)));
      currency.value = marketChoice;
      prices.replaceChildren(
        ...assets.map(({ symbol, rates }) =>
          h(
            'div',
            {},
            cxAssetIcon(symbol),
            h('strong', {}, symbol),
            h(
              'dl',
              {},
              FIAT.map((one) => h('div', {}, h('dt', {}, one), h('dd', {}, amountText(rates[one] && Number(rates[one].toPrecision(7)))))),
            ),
          ),
        ),
      );
      priceState.textContent = `CoinAPI · ${timeText(at)}`;
    } catch (failure) {
      if (!isWanted()) return;
      priceState.textContent = (failure as Error).message;
      prices.replaceChildren();
    }
  });
  const turn = (label: string, picture: 'i-chevron-left' | 'i-chevron-right', by: number): HTMLElement =>
    h(
      'button',
      {
        class: 'icon-button',
        type: 'button',
        'aria-label': label,
        onclick() {
          offset = Math.min(LAST_PAGE, Math.max(0, offset + by));
          marketChoice = '';
          board.run();
        },
      },
      icon(picture),
    );
  currency.addEventListener('change', () => {
    marketChoice = currency.value;
    board.run();
  });

  // The exchange
  const [from, to] = [select('from', []), select('to', [])];
  from.setAttribute('aria-label', 'Currency to exchange');
  to.setAttribute('aria-label', 'Currency to receive');
  const amount = h('input', { inputmode: 'decimal', placeholder: '0.00', 'aria-label': 'Exchange amount', autocomplete: 'off' });
  const estimate = h('output', { 'aria-label': 'Estimated receiving amount' }, '—');
  const quoted = h('p', { class: 'quiet', role: 'status' });
  const estimates = newest();
  const forget = (): void => {
    estimates();
    estimate.value = '—';
    quoted.textContent = '';
  };
  for (const control of [from, to, amount]) control.addEventListener('input', forget);
  const cryptos = (): string[] => state.wallet.assets.map(({ symbol }) => symbol);
  const point = (way: string): void => {
    const [first = '', second = ''] = cryptos();
    from.value = way === 'in' ? 'EUR' : first || 'EUR';
    to.value = way === 'out' ? 'EUR' : (way === 'in' ? first : second) || 'USD';
    forget();
  };
  const swap = (): void => {
    [from.value, to.value] = [to.value, from.value];
    forget();
  };
  const review = h('button', { class: 'button primary', type: 'submit' }, 'Review exchange →');
  async function estimateNow(): Promise<void> {
    const typed = amount.value.trim();
    if (!/^\d+(\.\d+)?$/.test(typed) || Number(typed) <= 0) {
      quoted.textContent = 'Enter a positive amount.';
      return;
    }
    const isWanted = estimates();
    const [base, other] = [from.value, to.value];
    review.disabled = true;
    try {
      const { rate, at } = await cryptoCall<{ rate: number; at: string }>(`market-rate?${new URLSearchParams({ base, quote: other })}`);
      if (!isWanted()) return;
      estimate.value = valueAtRate(typed, rate) ?? '—';
      quoted.textContent = `1 ${base} = ${amountText(rate)} ${other} · Reference rate · ${timeText(at)}`;
    } catch (failure) {
      if (isWanted()) quoted.textContent = (failure as Error).message;
    } finally {
      review.disabled = false;
    }
  }

  // The chart
  const pair = select('pair', [], 'BTC');
  pair.setAttribute('aria-label', 'Trading currency pair');
  let period = '1HRS';
  const last = h('strong', { class: 'cx-last' }, '—');
  const change = h('span', { class: 'cx-change' });
  const surface = h('canvas', { 'aria-label': 'Market price chart', role: 'img' });
  const chartState = h('p', { class: 'quiet', role: 'status' });
  const chart = loader(async (isWanted) => {
    const base = pair.value;
    try {
      const { candles } = await cryptoCall<MarketChart>(`market-chart?${new URLSearchParams({ base, quote: 'USD', period })}`);
      if (!isWanted()) return;
      cxDrawPriceChart(surface, candles, base, 'USD');
      const [first, latest] = [candles[0], candles.at(-1)];
      last.textContent = latest ? `${amountText(latest.close)} USD` : '—';
      const moved = first && latest ? ((latest.close - first.open) / first.open) * 100 : undefined;
      change.textContent = moved === undefined ? '' : `${moved >= 0 ? '+' : ''}${moved.toFixed(2)}%`;
      change.classList.toggle('is-falling', (moved ?? 0) < 0);
      chartState.textContent = latest ? `CoinAPI · ${timeText(latest.at)}` : 'No market history returned for this pair.';
    } catch (failure) {
      if (!isWanted()) return;
      cxDrawPriceChart(surface, [], base, 'USD');
      last.textContent = '—';
      change.textContent = '';
      chartState.textContent = (failure as Error).message;
    }
  });
  pair.addEventListener('change', () => chart.run());

  // What happened
  let filter = 'all';
  let shownActivity: WalletActivity[] = [];
  const latest = h('ul', { class: 'cx-activity' });
  const activityState = h('span', { class: 'quiet', role: 'status' });
  const transactions = h('tbody');
  const activity = loader(async (isWanted) => {
    try {
      const answer = await cryptoCall<{ activity: WalletActivity[] }>('activity');
      if (!isWanted()) return;
      shownActivity = answer.activity;
      activityState.textContent = `Updated ${new Date().toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })}`;
      showActivity();
    } catch (failure) {
      if (isWanted()) activityState.textContent = (failure as Error).message;
    }
  });
  const KINDS: Record<string, string> = { received: '↓ Receive', sent: '↑ Send' };
  const STATES: Record<string, string> = {
    confirmed: '✓ Confirmed',
    'blockchain-confirmed': '✓ Confirmed',
    failed: 'Failed',
    booked: 'Booked',
  };
  const stateOf = ({ status }: WalletActivity): string => STATES[status] ?? (status || 'Pending');
  function reference({ transactionHash, reference: given }: WalletActivity): HTMLElement | string {
    const whole = transactionHash ?? given;
    if (!whole) return '—';
    const copy = async (): Promise<void> => {
      const isCopied = await copyText(whole);
      say(isCopied ? 'Transaction reference copied.' : 'Select and copy the transaction reference', !isCopied);
    };
    const short = whole.length > 20 ? `${whole.slice(0, 10)}…${whole.slice(-6)}` : whole;
    return h(
      'button',
      { class: 'text-button', type: 'button', 'aria-label': 'Copy transaction reference', onclick: () => void copy() },
      short,
    );
  }
  function showActivity(): void {
    latest.replaceChildren(
      ...(shownActivity.length
        ? shownActivity
            .slice(0, 5)
            .map((entry) =>
              h(
                'li',
                {},
                h('strong', {}, `${entry.kind || 'Transaction'} · ${entry.symbol}`),
                h('span', {}, `${amountText(entry.quantity)} ${entry.symbol}`),
                h('small', {}, timeText(entry.at)),
                h('small', {}, stateOf(entry)),
              ),
            )
        : [h('li', {}, 'No account activity yet.')]),
    );
    const rows = shownActivity.filter(({ kind }) => filter === 'all' || kind === filter);
    transactions.replaceChildren(
      ...(rows.length
        ? rows.map((entry) =>
            h(
              'tr',
              {},
              h('td', {}, KINDS[entry.kind] ?? (entry.kind || 'Transaction')),
              h('td', {}, h('strong', {}, entry.symbol)),
              h('td', { class: 'number' }, `${amountText(entry.quantity)} ${entry.symbol}`),
              h('td', {}, entry.fee ? `${entry.fee} ${entry.currency ?? ''}` : '—'),
              h('td', { class: entry.status === 'failed' ? 'is-falling' : '' }, stateOf(entry)),
              h('td', {}, timeText(entry.at)),
              h('td', {}, reference(entry)),
            ),
          )
        : [h('tr', {}, h('td', { class: 'none', colspan: 7 }, 'No transactions yet.'))]),
    );
  }

  const usual = (): string => cxState?.bindings[0]?.network ?? state.wallet.assets[0]?.networks[0]?.network ?? 'Ethereum';
  const columns = ['Direction', 'Asset', 'Amount', 'Network fee', 'Status', 'Date & time', 'Reference'];
  const node = h(
    'section',
    { class: 'cx-dashboard' },
    h(
      'header',
      { class: 'cx-head' },
      h('div', {}, h('h2', {}, 'Crypto account'), account),
      choiceBar(
        'Wallet value currency',
        FIAT.map((one) => [one, one] as const),
        quote,
        (key) => {
          quote = key;
          values.clear();
          showValues();
          worth.run();
        },
      ),
      h('button', { class: 'button', type: 'button', onclick: openAddCurrency }, '+ Add currency'),
    ),
    strip,
    none,
    h(
      'section',
      { class: 'panel cx-market' },
      h(
        'header',
        {},
        h('h3', {}, 'Market performance'),
        h('span', { class: 'quiet' }, 'Top 50 · 24h trading volume'),
        priceState,
        currency,
        turn('Previous market currencies', 'i-chevron-left', -BOARD),
        turn('Next market currencies', 'i-chevron-right', BOARD),
      ),
      prices,
    ),
    h(
      'div',
      { class: 'cx-middle' },
      h(
        'form',
        {
          class: 'panel cx-exchange',
          onsubmit(event) {
            event.preventDefault();
            void estimateNow();
          },
        },
        h('h3', {}, 'Exchange'),
        choiceBar(
          'Direction',
          [
            ['in', 'Fiat → Crypto'],
            ['cross', 'Crypto → Crypto'],
            ['out', 'Crypto → Fiat'],
          ],
          'in',
          point,
        ),
        h('div', { class: 'cx-side' }, field('You send', amount), from),
        h(
          'button',
          { class: 'icon-button cx-swap', type: 'button', 'aria-label': 'Reverse exchange direction', onclick: swap },
          icon('i-arrow-up-down'),
        ),
        h('div', { class: 'cx-side' }, h('p', { class: 'field' }, 'You receive', estimate), to),
        quoted,
        review,
      ),
      h(
        'section',
        { class: 'panel cx-chart' },
        h(
          'header',
          {},
          h('h3', {}, 'Trading · MetaMask'),
          pair,
          choiceBar(
            'Chart interval',
            [
              ['15MIN', '15 min'],
              ['1HRS', '1 hour'],
              ['1DAY', '1 day'],
            ],
            period,
            (key) => {
              period = key;
              chart.run();
            },
          ),
          last,
          change,
        ),
        surface,
        chartState,
      ),
      h('section', { class: 'panel cx-latest' }, h('header', {}, h('h3', {}, 'Account activity'), activityState), latest),
    ),
    h(
      'section',
      { class: 'panel cx-transactions' },
      h(
        'header',
        {},
        h('h3', {}, 'Transactions'),
        choiceBar(
          'Transactions',
          [
            ['all', 'All'],
            ['received', 'Received'],
            ['sent', 'Sent'],
          ],
          filter,
          (key) => {
            filter = key;
            showActivity();
          },
        ),
        h('button', { class: 'text-button', type: 'button', onclick: () => void cxReceiveAddress(usual()) }, 'Account address and QR'),
      ),
      h(
        'div',
        { class: 'sec-table' },
        h(
          'table',
          { class: 'table' },
          h(
            'thead',
            {},
            h(
              'tr',
              {},
              columns.map((label) => h('th', { scope: 'col' }, label)),
            ),
          ),
          transactions,
        ),
      ),
    ),
  );

  const loads = [board, worth, chart, activity];
  let isRunning = false;
  /** Every 15 seconds while somebody sees it. Once it is gone nothing follows. */
  function tick(): void {
    if (!node.isConnected) {
      isRunning = false;
      return;
    }
    if (!document.hidden) for (const load of loads) load.tick();
    setTimeout(tick, FRESH_MS);
  }

  return {
    node,
    show(shown) {
      state = shown;
      const { assets } = shown.wallet;
      account.textContent = `${shown.account.code} · ${assets.length} active / ${AVAILABLE} available`;
      none.hidden = assets.length > 0;
      strip.hidden = assets.length === 0;
      drawList(strip, assets, { key: ({ id }) => id, mark: (asset) => JSON.stringify(asset), draw: assetCard });
      const all = [...new Set(['EUR', 'USD', 'CHF', ...cryptos()])];
      const isFirst = from.options.length === 0;
      for (const choice of [from, to])
        drawList(choice, all, { key: (one) => one, mark: () => '', draw: (one) => h('option', { value: one }, one) });
      if (isFirst) point('in');
      const pairs = [...new Set(['BTC', 'ETH', 'SOL', 'BNB', ...cryptos()])];
      drawList(pair, pairs, { key: (one) => one, mark: () => '', draw: (one) => h('option', { value: one }, `${one} / USD`) });
      shownActivity = shown.activity;
      showActivity();
      if (isRunning) return;
      isRunning = true;
      setTimeout(tick);
    },
  };
}
