// A company's crew: the Managing Board, the creative specialists, and who keeps and checks the books. Beside it stands what the platform is.
import type { CompanyRecord } from '#company/rules/records.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { boardView, officerCard } from './board.ts';
import { COMPANY, page } from './page.ts';
import { note } from './parts.ts';
import { platformPanel } from './platform-panel.ts';
import { reportLinks } from './reports.ts';
import { CREATIVE_ROBOTS } from './rules/creative-robots.ts';
import type { BoardRecord, OfficerProfile } from './rules/page-config.ts';

const group = (title: string, ...body: HTMLElement[]): HTMLElement => h('section', {}, h('h3', {}, title), ...body);
const cards = (robots: readonly OfficerProfile[]): HTMLElement => h('div', { class: 'xr-board' }, robots.map(officerCard));

/** The crew of a company, or of one that is still to come. */
export const crew = (board: readonly BoardRecord[], company?: CompanyRecord): HTMLElement =>
  lasting('crew', [JSON.stringify(board), company?.id, company?.ready], () => ({ node: drawCrew(board, company) }));

const drawCrew = (board: readonly BoardRecord[], company: CompanyRecord | undefined): HTMLElement =>
  h(
    'section',
    { class: 'xr-crew', 'aria-label': 'Robots and their activities' },
    h(
      'div',
      { class: 'xr-crew-groups' },
      board.length > 0 && group('Managing Board', boardView(board)),
      group('Creative specialists', cards(CREATIVE_ROBOTS)),
      booksPart(company),
    ),
    platformPanel(),
  );

function booksPart(company: CompanyRecord | undefined): HTMLElement[] {
  const { accountant, auditors } = page.config.books.team;
  const names = auditors.map(({ name }) => name);
  const example = `${accountant.name} keeps the books, and ${names.slice(0, -1).join(', ')} and ${names.at(-1)} check them: each report is made from the books when it is opened. The example company’s:`;
  const own = `Each report made from the company’s books when it is opened${company?.ready ? '' : '; downloaded once the company is complete'}.`;
  return [
    group('Accountant and auditors', cards([accountant, ...auditors])),
    group(
      'Books and reports',
      note(company ? own : example),
      company
        ? reportLinks(`${COMPANY}/${encodeURIComponent(company.id)}/reports`, company.ready)
        : reportLinks('/exchange/register/example-reports', false),
    ),
  ];
}
