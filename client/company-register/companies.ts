// The two tabs of the corporate register: forming a new public limited company, and registering one that exists for its conversion.
import type { CompanyApplication, CompanyRecord, CorporateState } from '#company/rules/records.ts';
import { type Children, lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { applicationBox } from './application.ts';
import { certificatePreviews } from './certificates/previews.ts';
import { companyBox, newCompanyBox } from './company-box.ts';
import { crew } from './crew.ts';
import { feeBox } from './fees.ts';
import { page, reading, showRecord } from './page.ts';
import { papersView } from './papers.ts';
import { table } from './parts.ts';
import { roadBox } from './road.ts';
import { ROAD_STATUS } from './rules/road.ts';
import { holdingsBox, holdingsKnown } from './shareholdings.ts';

/** What a company tab holds. */
export function renderCompanies(tab: string, register: CorporateState): Children {
  const isForming = tab === 'plc';
  const companies = register.companies.filter(({ formation }) => !!formation === isForming);
  const applications = isForming ? register.applications.filter(({ status }) => status !== 'formed') : [];
  const record = page.state.open[tab];
  const application = applications.find(({ id }) => id === record);
  const company = application ? undefined : companies.find(({ id }) => id === record);

  const box = application
    ? roadBox({ application, register })
    : company
      ? companyBox({ company, tab, register })
      : isForming
        ? applicationBox(register)
        : newCompanyBox(register);
  return [
    h(
      'div',
      { class: 'xr-columns', 'data-key': 'columns' },
      h(
        'aside',
        { class: 'xr-aside' },
        feeBox(isForming ? 'form' : 'transform'),
        records(tab, applications, companies, application ?? company),
      ),
      box,
    ),
    isForming && !company && !application && reading() && lasting('previews', [], () => ({ node: certificatePreviews() })),
    holdingsBox(),
    !company && application?.status !== 'paid' && holdingsKnown() && crew(register.formation.board),
    !company && !application && holdingsKnown() && lasting('templates', [], () => ({ node: templates() })),
  ];
}

const templates = (): HTMLElement =>
  h('section', { class: 'panel xr-box' }, h('header', {}, h('h2', {}, 'Document templates')), papersView(page.config.company.templates));

const stepsDone = (steps: CompanyRecord['steps']): HTMLElement =>
  h('span', { class: steps.every(({ done }) => done) ? undefined : 'waits' }, `${steps.filter(({ done }) => done).length}/${steps.length}`);

/** What the member has under way and has registered. */
function records(
  tab: string,
  applications: readonly CompanyApplication[],
  companies: readonly CompanyRecord[],
  current: { id: string } | undefined,
): HTMLElement {
  const open = (id: string, name: string): HTMLElement =>
    h(
      'button',
      {
        class: 'text-button',
        type: 'button',
        'aria-label': `Open ${name}`,
        onclick: () => showRecord(tab, id),
      },
      'Open',
    );
  return table(
    ['No.', 'Company', 'Symbol', 'Steps', ''],
    [
      ...applications.map(({ id, no, data, status }) => ({
        cells: [no || '—', data.issuer, '—', ROAD_STATUS[status] ?? status, open(id, data.issuer)],
        current: id === current?.id,
      })),
      ...companies.map(({ id, no, name, symbol, steps }) => ({
        cells: [no, name || '—', symbol || '—', stepsDone(steps), open(id, name || no)],
        current: id === current?.id,
      })),
    ],
    'Nothing registered yet.',
    'xr-cards xr-records',
  );
}
