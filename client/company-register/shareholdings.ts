// The companies in which the member holds shares.
import { h } from '#ui/h.ts';
import { readOnce } from './contacts.ts';
import { page } from './page.ts';
import { table } from './parts.ts';
import { reportLinks } from './reports.ts';
import { grouped } from './rules/numbers.ts';
import type { Shareholding } from './rules/page-config.ts';

const shareholdings = (): Shareholding[] | undefined =>
  page.state.holdings ??
  readOnce<{ companies: Shareholding[] }>('holdings', '/marketplace/api/corporate-shareholdings', ({ companies = [] }) => {
    page.state.holdings = companies;
  });

export function holdingsBox(): HTMLElement | undefined {
  const held = page.config.signedIn ? shareholdings() : undefined;
  if (!held?.length) return undefined;
  return h(
    'section',
    { class: 'panel xr-box' },
    h('header', {}, h('h2', {}, 'Your shareholdings')),
    table(
      ['No.', 'Company', 'Shares', 'Ownership', ''],
      held.map(({ id, no, name, shares, ownership, downloadable }) => ({
        cells: [
          no,
          name || '—',
          grouped(shares),
          ownership,
          reportLinks(`/marketplace/api/corporate/${encodeURIComponent(id)}/reports`, downloadable === true),
        ],
      })),
      '',
      'xr-cards',
    ),
  );
}
