// The companies in which the member holds shares.
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { page } from './page.ts';
import { pageRead } from './page-read.ts';
import { table } from './parts.ts';
import { reportLinks } from './reports.ts';
import { grouped } from './rules/numbers.ts';
import type { Shareholding } from './rules/page-config.ts';

const shareholdings = pageRead<{ companies: Shareholding[] }>('/marketplace/api/corporate-shareholdings');

/** Whether it is known if the member has any. What stands below them waits for that, so that nothing is pushed away. */
export function holdingsKnown(): boolean {
  const { answer, error } = page.config.signedIn ? shareholdings.now() : { answer: [], error: undefined };
  return !!answer || error !== undefined;
}

export function holdingsBox(): HTMLElement | undefined {
  const held = page.config.signedIn ? shareholdings.now().answer?.companies : undefined;
  if (!held?.length) return undefined;
  return lasting('holdings', [held], () => ({ node: drawHoldings(held) }));
}

const drawHoldings = (held: readonly Shareholding[]): HTMLElement =>
  h(
    'section',
    { class: 'panel xr-box xr-holdings' },
    h('header', {}, h('h2', {}, 'Your shareholdings')),
    table(
      ['No.', 'Company', 'Shares', 'Ownership', ''],
      held.map(({ id, no, name, shares, ownership, downloadable }) => ({
        cells: [
          no,
          name || '—',
          grouped(shares),
          ownership,
          reportLinks(`/marketplace/api/corporate/${encodeURIComponent(id)}/reports`, downloadable === true, name),
        ],
      })),
      '',
      'xr-cards',
    ),
  );
