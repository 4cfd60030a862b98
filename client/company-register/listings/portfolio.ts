// The member's securities account at the exchange, with its holdings and its cash.
import type { XchgMember } from '#exchange/rules/records.ts';
import { type Children, lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { changeOnce } from '../api.ts';
import { page, reading, render } from '../page.ts';
import { act, failed, lineOf, loading, note, table } from '../parts.ts';
import { europe } from '../rules/numbers.ts';
import type { PortfolioWallet } from '../rules/page-config.ts';
import { type TabRead, tabRead } from '../tab-reads.ts';

const ME = '/marketplace/api/xchg/me';
const member: TabRead<XchgMember> = tabRead(ME);

const rounded = (value: unknown, places: number): string => europe(Number(value ?? 0).toFixed(places));
const money = (currency: string, value: unknown): string => `${currency} ${rounded(value, 2)}`;

export function renderPortfolio(): Children {
  const read = reading() ? { wallet: page.config.demo.portfolio } : member.get();
  if (!read) return [loading()];
  if ('error' in read) return [failed(read.error, member.again)];
  const { securitiesAccount = '', positions = [], cash = [] }: Partial<PortfolioWallet> = read.wallet ?? {};
  const held = positions.filter(({ qty, keeper }) => Number(qty) > 0 && !keeper);
  return [
    h(
      'section',
      { class: 'panel xr-box' },
      h('header', {}, h('h2', {}, 'Portfolio account')),
      securitiesAccount
        ? h('p', { 'data-securities': '' }, 'Securities account ', h('strong', {}, securitiesAccount))
        : note('No securities account yet.'),
      (!securitiesAccount || reading()) && lasting('open', [], () => ({ node: openRow() })),
      securitiesAccount && [
        h('h3', {}, 'Holdings'),
        table(
          ['Account', 'Short name', 'ISIN / CUSIP', 'Denomination', 'Qty.', 'Nominal value', 'Market price', 'Account value'],
          held.map((one) => ({
            cells: [
              one.account,
              one.shortName,
              [one.isin, one.cusip].filter(Boolean).join(' / ') || '—',
              one.name,
              europe(String(one.qty)),
              Number(one.nominal) > 0 ? money(one.currency, one.nominal) : '—',
              priceText(one),
              money(one.currency, one.value),
            ],
          })),
          'No holding yet.',
          'xr-cards',
        ),
        h('h3', {}, 'Trading cash'),
        table(
          ['Currency', 'Balance', 'Free'],
          cash.map(({ currency, balance, available }) => ({ cells: [currency, rounded(balance, 2), rounded(available, 2)] })),
          'No trading cash yet.',
          'xr-cards',
        ),
      ],
    ),
  ];
}

function openRow(): HTMLElement {
  const line = lineOf('portfolio');
  const open = act('Open a securities account', 'primary', line, async () => {
    await member.change(() => changeOnce<XchgMember>(`${ME}/securities`, {}));
    render();
  });
  return h('div', { class: 'xr-do' }, open, line);
}

const priceText = ({ price, quotedIn, currency }: PortfolioWallet['positions'][number]): string => {
  if (!Number(price)) return '—';
  return quotedIn === 'percent' ? `${rounded(price, 4)} %` : `${currency} ${europe(String(price))}`;
};
