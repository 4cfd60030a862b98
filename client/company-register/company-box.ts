// A company of the register: where it stands, who runs it, and the steps that lead it to the exchange.
import type { CompanyRecord, CorporateState } from '#company/rules/records.ts';
import { fill, lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { applicationCertificates } from './certificates/application-certificates.ts';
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
import { APPLY, page } from './page.ts';
import { documentsPart } from './papers.ts';
import { lineOf, note, steady } from './parts.ts';
import { recordHead } from './record-head.ts';

interface Shown {
  company: CompanyRecord;
  tab: string;
  register: CorporateState;
}

export const companyBox = (shown: Shown): HTMLElement =>
  lasting(`company-${shown.company.id}`, [], () => buildBox(shown.company.id), shown);

function buildBox(id: string): Part<Shown> {
  const node = h('section', { class: 'panel xr-box' });
  /** Where all steps say what happens. */
  const line = lineOf(id);
  return {
    node,
    show({ company, tab, register }) {
      const { id, no, symbol, name, steps, board, beneficialOwner } = company;
      const of: StepOf = { company, register, line };
      fill(
        node,
        recordHead([name || 'Company', no, symbol].filter(Boolean).join(' · '), tab),
        h(
          'ol',
          { class: 'xr-steps', 'aria-label': 'Steps' },
          steps.map(({ label, done }) =>
            h(
              'li',
              { class: done ? 'is-done' : undefined },
              done && icon('i-check'),
              done && h('span', { class: 'visually-hidden' }, 'Done: '),
              label,
            ),
          ),
        ),
        register.applications.filter(({ companyId }) => companyId === id).map(extractOf),
        beneficialOwner && note(`The beneficial owner of the stock: ${beneficialOwner.name}`),
        companyForm(company, register),
        steady('project', projectStep(of)),
        steady('sale', saleStep(of)),
        steady('conversion', conversionStep(of)),
        filingSteps(of).map((step, place) => steady(`filing-${place}`, step)),
        steady('law-firm', lawFirmStep(of)),
        steady('identifiers', identifierStep(of)),
        steady('listing', listingStep(of)),
        documentsPart(company),
        register.applications
          .filter(({ companyId, acceptedAt }) => companyId === id && !!acceptedAt)
          .map((application) => applicationCertificates(application, `${APPLY}/${encodeURIComponent(application.id)}`)),
        certificatesPart(company, register.lawFirm),
        crew(board, company),
        line,
      );
    },
  };
}

/** Registers a company that exists, for its conversion. */
export const newCompanyBox = (register: CorporateState): HTMLElement =>
  h(
    'section',
    { class: 'panel xr-box', 'data-key': 'new-company' },
    h('header', {}, h('h2', {}, page.config.tabs.find(([key]) => key === 'reform')?.[1])),
    companyForm(undefined, register),
  );
