// The audits of the books: the newest with what was looked at, each with its whole report.
import { formatDate } from '#page/drawing/format.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { drawList } from '#ui/draw-list.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { textReader } from '../documents.ts';
import type { BooksAudit } from '../rules/books.ts';
import type { CompanyRecord } from '../rules/records.ts';
import { isViewing, toggleViewing } from '../section.ts';
import { companyBooksCall } from './books.ts';
import type { View } from './journal.ts';

export function companyAudit(): View {
  let company!: CompanyRecord;
  const run = h('button', { class: 'button', type: 'button' }, 'Run the audit');
  run.addEventListener('click', async () => {
    setLoading(run, true, 'Auditing…');
    // The books are measured against the register's capital.
    if (await isWrittenSaved(company.id)) await companyBooksCall(company, '/audits', {}, 'Audit written');
    setLoading(run, false);
  });
  const list = h('div', { class: 'company-audits' });
  return {
    node: h('div', {}, run, list),
    show(of, { audits }) {
      company = of;
      drawList(list, audits, {
        key: ({ id }) => id,
        mark: (audit) => `${audit === audits[0]} ${isViewing(`audit:${audit.id}`)}`,
        draw: (audit, old) => {
          const node = auditNode(audit, audit === audits[0]);
          return old ? fill(old as HTMLElement, ...node.childNodes) : node;
        },
      });
    },
  };
}

function auditNode({ id, at, by, opinion, summary, checks, text }: BooksAudit, isNewest: boolean): HTMLElement {
  const key = `audit:${id}`;
  const open = isViewing(key);
  const report = h('button', { class: 'text-button', type: 'button', 'aria-expanded': String(open) }, open ? 'Close' : 'Report');
  report.addEventListener('click', () => toggleViewing(key, report));
  const written = by === 'Z.U.N.T' ? 'written by Z.U.N.T' : 'standard report';
  return h(
    'article',
    { class: 'company-audit' },
    h(
      'header',
      {},
      h('strong', {}, opinion.toUpperCase()),
      h('span', { class: 'company-note' }, `${formatDate(at, true)} · ${written}`),
      report,
    ),
    // Below the checks it would open out of sight.
    open && textReader(text),
    isNewest && [
      h('p', {}, summary),
      h(
        'ul',
        { class: 'company-checks' },
        checks.map(({ ok, label, detail }) =>
          h(
            'li',
            { class: ok ? 'is-ok' : '' },
            h('i', { role: 'img', 'aria-label': ok ? 'In order' : 'Not in order' }),
            h('strong', {}, label),
            h('small', {}, detail),
          ),
        ),
      ),
    ],
  );
}
