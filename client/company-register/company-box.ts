// A company of the register, and the steps that lead it to the exchange.
import type { CompanyRecord, CorporateState } from '#company/rules/records.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { certificatesPart } from './certificates/stock-sheets.ts';
import { companyForm } from './company-form.ts';
import { extractOf } from './extract.ts';
import { page } from './page.ts';
import { message } from './parts.ts';
import { recordHead } from './record-head.ts';

export function companyBox(company: CompanyRecord, tab: string, register: CorporateState): HTMLElement {
  const { no, symbol, data, steps } = company;
  const line = message();
  return h(
    'section',
    { class: 'panel xr-box' },
    recordHead([data.issuer || 'Company', no, symbol].filter(Boolean).join(' · '), tab),
    h(
      'ol',
      { class: 'xr-steps', 'aria-label': 'Steps' },
      steps.map(({ label, done }) => h('li', { class: done ? 'is-done' : undefined }, done && icon('i-check'), label)),
    ),
    register.applications.filter(({ companyId }) => companyId === company.id).map(extractOf),
    companyForm(company, register, tab),
    certificatesPart(company, register.lawFirm),
    line,
  );
}

/** Registers a company that exists, for its conversion. */
export const newCompanyBox = (register: CorporateState): HTMLElement =>
  h(
    'section',
    { class: 'panel xr-box' },
    h('header', {}, h('h2', {}, page.config.tabs.find(([key]) => key === 'reform')?.[1])),
    companyForm(undefined, register, 'reform'),
  );
