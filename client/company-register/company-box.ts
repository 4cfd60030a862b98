// A company of the register: where it stands, who runs it, and the steps that lead it to the exchange.
import type { CompanyRecord, CorporateState } from '#company/rules/records.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { certificatesPart } from './certificates/stock-sheets.ts';
import { companyForm } from './company-form.ts';
import {
  conversionStep,
  filingSteps,
  identifierStep,
  lawFirmStep,
  listingStep,
  projectStep,
  type StepOf,
  saleStep,
} from './company-steps.ts';
import { crew } from './crew.ts';
import { extractOf } from './extract.ts';
import { page } from './page.ts';
import { documentsPart } from './papers.ts';
import { message, note } from './parts.ts';
import { recordHead } from './record-head.ts';

export function companyBox(company: CompanyRecord, tab: string, register: CorporateState): HTMLElement {
  const { id, no, symbol, data, steps, board, beneficialOwner } = company;
  const line = message();
  const of: StepOf = { company, register, line };
  return h(
    'section',
    { class: 'panel xr-box' },
    recordHead([data.issuer || 'Company', no, symbol].filter(Boolean).join(' · '), tab),
    h(
      'ol',
      { class: 'xr-steps', 'aria-label': 'Steps' },
      steps.map(({ label, done }) => h('li', { class: done ? 'is-done' : undefined }, done && icon('i-check'), label)),
    ),
    register.applications.filter(({ companyId }) => companyId === id).map(extractOf),
    crew(board, company),
    beneficialOwner && note(`The beneficial owner of the stock: ${beneficialOwner.name}`),
    companyForm(company, register, tab),
    projectStep(of),
    saleStep(of),
    conversionStep(of),
    filingSteps(of),
    lawFirmStep(of),
    identifierStep(of),
    listingStep(of),
    documentsPart(company),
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
