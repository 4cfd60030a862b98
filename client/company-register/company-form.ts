// The data of a company that is registered here, with its shareholders.
import { companyWords } from '#company/rules/company-words.ts';
import { editedHolders, emptyHolder, type HolderEdits, keptHolder } from '#company/rules/holders.ts';
import type { CompanyHolder, CompanyRecord, CorporateState } from '#company/rules/records.ts';
import { isFieldFixed, isFixed } from '#company/rules/steps.ts';
import { saveChanges } from '#page/forms/save-changes.ts';
import { saveFirst, saveInTurn } from '#page/forms/written-first.ts';
import { afterSave, withEdit } from '#page/rules/entry-edits.ts';
import { newId } from '#page/rules/new-id.ts';
import { lasting, type Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { api, change, keep } from './api.ts';
import { chosenDesign } from './certificates/designs.ts';
import { formOf, sections } from './fields.ts';
import { changedValues, seenValues, showValues, valuesOf } from './form-values.ts';
import { registeredHolders } from './holders.ts';
import { keptList, keptRequest } from './kept-fields.ts';
import { COMPANY, corporate, goOnWith, page, reading, render } from './page.ts';
import { act, lineOf, note, SAVED, say, sayDone } from './parts.ts';
import { draftKey } from './rules/drafts.ts';
import { grouped } from './rules/numbers.ts';
import { sheet, sumUpAround } from './sheets.ts';

const NEW_COMPANY: Record<string, string> = {
  institutionType: 'Limited company',
  institutionStatus: 'Active',
  currency: 'CHF',
  shareType: 'Ordinary shares',
};

/** What is locked stays so until the company goes a step further. */
export const companyForm = (company: CompanyRecord | undefined, register: CorporateState): HTMLElement =>
  lasting(
    `data-${company?.id ?? draftKey('reform', page.state.open.reform)}`,
    [!!company && isFixed(company), !!company?.splits.length, reading()],
    () => buildForm(company, register),
    company,
  );

function buildForm(first: CompanyRecord | undefined, register: CorporateState): Part<CompanyRecord | undefined> {
  let company = first;
  const isClosed = !!company && isFixed(company);
  const example = !company && reading() ? page.config.demo.reform : undefined;
  const fields = register.sections.flatMap((section) => section.fields);

  const none = emptyHolder(newId());
  const begun: HolderEdits = company || example ? {} : withEdit({}, none.id, undefined, none);
  const holders = registeredHolders(
    () => company?.id ?? '',
    () => kept.keep(holders.edits()),
  );
  const kept = keptList<HolderEdits>('holderEdits', (edits) => holders.take(edits ?? begun));
  const showHolders = (count: number, first: readonly CompanyHolder[]): void => holders.show(count, first, isClosed);
  const held = note();
  const add = h('button', { class: 'button', type: 'button', onclick: holders.add }, icon('i-plus'), 'Shareholder');

  const own = company?.id ?? page.state.open.reform ?? '';
  const line = lineOf(`data ${own}`);
  const request = keptRequest();
  const form = formOf('xr-form');
  const send = async (): Promise<boolean> => {
    const values = valuesOf(form, fields);
    const edits = holders.edits();
    const { before, after } = editedHolders(edits);
    if (!company) {
      const requestId = request.of(values.issuer, corporate()?.companies);
      await change(
        () => api<CorporateState>(COMPANY, { data: values, holders: after, design: chosenDesign(), requestId }),
        ({ created }) => {
          const since = afterSave(holders.edits(), edits, keptHolder);
          if (Object.keys(since).length > 0) kept.keep(since);
          goOnWith('reform', own, created);
        },
      );
      return true;
    }
    const { id } = company;
    const answer = await saveChanges(
      { before: { data: seenValues(form, fields), holders: before }, after: { data: values, holders: after } },
      (changes) => keep(() => api<CorporateState>(`${COMPANY}/${encodeURIComponent(id)}`, { changes }, 'PUT')),
      companyWords(register.sections, before, grouped),
    );
    const saved = answer?.companies.find((one) => one.id === id);
    if (!saved) return false;
    page.drafts?.leave();
    showValues(form, fields, saved.data, values);
    showHolders(saved.holderCount, saved.holders);
    holders.take(afterSave(holders.edits(), edits, keptHolder));
    kept.keep(Object.keys(holders.edits()).length > 0 ? holders.edits() : undefined);
    render();
    return true;
  };
  // Once it is closed, or another company's stands here, what an earlier form still says is not sent any more.
  const isWritten = (): boolean => Object.keys({ ...changedValues(form, fields), ...holders.edits() }).length > 0;
  if (company) saveFirst(company.id, async () => isClosed || !form.isConnected || !isWritten() || send());

  const press = async (): Promise<void> => {
    if (!company) await send();
    // The line of the whole box stays in sight. What was written meanwhile is not saved.
    else if ((await saveInTurn(company.id, send)) && !isWritten()) sayDone(lineOf(company.id), SAVED);
  };

  form.append(
    sections(
      register.sections,
      company?.data ?? example?.data ?? NEW_COMPANY,
      ({ key }) => !!company && isFieldFixed(company, key),
      sheet('Shareholders', held, kept.field, holders.node, isClosed ? undefined : add),
    ),
  );
  if (!company) form.append(request.field);
  if (!isClosed) form.append(h('div', { class: 'xr-do' }, act(company ? 'Save' : 'Register the company', 'primary', line, press)), line);
  holders.take(begun);
  return {
    node: form,
    show(now) {
      company = now;
      const examples = (example?.holders ?? []).map((holder, place) => ({ ...emptyHolder(String(place)), ...holder }));
      showHolders(now?.holderCount ?? examples.length, now?.holders ?? examples);
      say(held, now ? `${grouped(now.held)} of ${grouped(now.data.shares)} shares held` : '');
      held.hidden = !now;
      sumUpAround(holders.node);
      if (now) showValues(form, fields, now.data);
    },
  };
}
