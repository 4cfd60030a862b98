// The data of a company that is registered here, with its shareholders.
import type { CompanyRecord, CorporateState } from '#company/rules/records.ts';
import { isFieldFixed, isFixed } from '#company/rules/steps.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { api, change, sendOnce } from './api.ts';
import { formOf, sections, valuesOf } from './fields.ts';
import { holderId, holderRow, holderValues } from './holders.ts';
import { COMPANY, page, reading } from './page.ts';
import { act, message, note } from './parts.ts';
import { grouped } from './rules/numbers.ts';
import { sheet } from './sheets.ts';

const NEW_COMPANY: Record<string, string> = {
  institutionType: 'Limited company',
  institutionStatus: 'Active',
  currency: 'CHF',
  shareType: 'Ordinary shares',
};
/** The shareholders' rows by their ids, a field like any other so that the drafts keep it. */
const ROWS = 'holderRows';

export function companyForm(company: CompanyRecord | undefined, register: CorporateState, tab: string): HTMLElement {
  const isClosed = !!company && isFixed(company);
  const example = !company && reading() ? page.config.demo.reform : undefined;
  const values = company?.data ?? example?.data ?? NEW_COMPANY;

  const kinds = h('input', { type: 'hidden', name: ROWS });
  const rows = h('div', { class: 'xr-holders', 'data-rows': '' });
  const tellRows = (): void => {
    kinds.value = JSON.stringify([...rows.children].map(holderId));
  };
  const changed = (): void => {
    tellRows();
    kinds.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const add = (holder = {}): void => rows.append(holderRow(holder, isClosed, changed));
  const saved = company?.holders ?? example?.holders ?? [];
  const unsaved = page.drafts?.unsent(tab, company?.id).find(({ key }) => key === `${ROWS}:1`);
  if (unsaved && !isClosed) for (const id of JSON.parse(unsaved.value) as string[]) add(company?.holders.find((one) => one.id === id));
  else for (const holder of saved) add(holder);
  if (!company && rows.childElementCount === 0) add();
  tellRows();

  const line = message();
  const form = formOf('xr-form');
  const send = async (): Promise<void> => {
    const body = {
      data: valuesOf(
        form,
        register.sections.flatMap(({ fields }) => fields),
      ),
      holders: holderValues(rows),
    };
    await change(
      () =>
        company
          ? api<CorporateState>(`${COMPANY}/${encodeURIComponent(company.id)}`, body, 'PUT')
          : sendOnce<CorporateState>(COMPANY, body),
      ({ created }) => {
        if (created) page.state.open.reform = created;
      },
    );
  };
  form.append(
    sections(
      register.sections,
      values,
      ({ key }) => !!company && isFieldFixed(company, key),
      sheet(
        'Shareholders',
        company && note(`${grouped(company.held)} of ${grouped(company.data.shares)} shares held`),
        kinds,
        rows,
        isClosed
          ? undefined
          : h(
              'button',
              {
                class: 'button',
                type: 'button',
                onclick() {
                  add();
                  changed();
                },
              },
              icon('i-plus'),
              'Shareholder',
            ),
      ),
    ),
  );
  if (!isClosed) form.append(h('div', { class: 'xr-do' }, act(company ? 'Save' : 'Register the company', 'primary', line, send)), line);
  return form;
}
