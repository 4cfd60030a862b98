// The steps that lead a company to the exchange: the conversion of its shares, two proofs, the law firm and the identifiers.
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { action, during, full, takeStep, takeStepAsWritten } from './actions.ts';
import { companyUploader, drawDocuments } from './documents.ts';
import { conversionPreview } from './rules/conversion.ts';
import { IDENTIFIERS } from './rules/identifiers.ts';
import { companyNumber } from './rules/numbers.ts';
import type { CompanyRecord } from './rules/records.ts';
import { canConvert, canSendPapers, codesCall, convertCall, hasCodes, papersAt, sendPapersCall, takesProofs } from './rules/steps.ts';
import { frame, ofCompany, type Section, say } from './section.ts';

export function companyConvert(): Section {
  let shown!: CompanyRecord;
  const { node } = frame('Tradable company');
  const done = h('ul', { class: 'company-lines' });
  const count = h('input', { class: 'input', inputmode: 'numeric', 'aria-label': 'Shares after the conversion', autocomplete: 'off' });
  const preview = h('p', { class: 'company-note', role: 'status' });
  const showPreview = (): void => say(preview, conversionPreview(shown.data, count.value));
  count.addEventListener('input', showPreview);
  const convert = action('Convert', async (button) => {
    const shares = count.value;
    const converted = await during(button, () => takeStepAsWritten(() => shown, convertCall(shares)));
    if (converted && count.value === shares) count.value = '';
    showPreview();
  });
  const label = h('label', { class: 'field' }, 'Shares after the conversion', count);
  const form = h('div', { class: 'company-ask' }, label, convert, preview);
  node.append(done, form);
  return ofCompany(node, (company) => {
    shown = company;
    const { splits, data } = company;
    const currency = data.currency ?? '';
    node.classList.toggle('is-done', splits.length > 0);
    drawList(done, splits, {
      key: (split) => split.at,
      mark: () => '',
      draw: ({ from, to, nominalBefore, nominalAfter, at: time }) => {
        const [before, after] = [companyNumber(from), companyNumber(to)];
        return h('li', {}, `${before} × ${currency} ${nominalBefore} → ${after} × ${currency} ${nominalAfter} · ${full(time)}`);
      },
    });
    form.hidden = !canConvert(company);
    count.placeholder = /^\d+$/.test(data.shares ?? '') ? companyNumber(String(BigInt(data.shares!) * 1000n)) : '';
    showPreview();
  });
}

export function companyUploadStep(kind: string, title: string, text: string, step: number): Section {
  let shown!: CompanyRecord;
  const { node } = frame(title);
  const latest = h('div');
  const uploader = companyUploader(
    () => shown,
    () => kind,
  );
  node.append(h('p', { class: 'company-note' }, text), latest, uploader);
  return ofCompany(node, (company) => {
    shown = company;
    node.classList.toggle('is-done', !!company.steps[step]?.done);
    const document = company.documents.findLast((one) => one.kind === kind);
    drawDocuments(latest, company, document ? [{ document }] : []);
    uploader.hidden = !takesProofs(company);
  });
}

export function companyLawFirm(): Section {
  let shown!: CompanyRecord;
  const { node, heading } = frame('');
  const state = h('p', { class: 'company-note' });
  const reference = h('input', {
    class: 'input',
    maxlength: 80,
    placeholder: 'Courier reference',
    'aria-label': 'Courier reference',
    autocomplete: 'off',
  });
  const send = action('Sent', (button) => during(button, () => takeStepAsWritten(() => shown, sendPapersCall(reference.value))));
  const form = h(
    'div',
    { class: 'company-ask' },
    h('p', { class: 'company-note' }, 'The original of the notarised and apostilled resolution.'),
    reference,
    send,
  );
  node.append(state, form);
  return ofCompany(node, (company, { lawFirm }) => {
    shown = company;
    const { sentAt, reference: courier, receivedAt, receivedBy, returnedAt, note } = company.lawfirm;
    const at = papersAt(company);
    heading.textContent = lawFirm;
    node.classList.toggle('is-done', at === 'firm');
    const returned = at === 'home' && !!returnedAt;
    state.classList.toggle('company-returned', returned);
    if (at === 'firm') say(state, `Received ${full(receivedAt)} · ${receivedBy ?? ''}`);
    else if (at === 'way') say(state, `Sent ${full(sentAt)}${courier ? ` · ${courier}` : ''} · waiting for the confirmation`);
    else say(state, returned ? `Sent back ${full(returnedAt)}: ${note ?? ''}` : '');
    form.hidden = at !== 'home';
    // Papers that come back go with another courier.
    if (form.hidden) reference.value = '';
    send.disabled = !canSendPapers(company);
  });
}

/** The four fields of a security's codes; the law firm fills them as well. */
export const companyCodeInputs = (): HTMLInputElement[] =>
  IDENTIFIERS.map(([name, label, most]) =>
    h('input', { class: 'input', name, maxlength: most, placeholder: label, 'aria-label': label, autocomplete: 'off' }),
  );

/** Stored codes stand in their fields; what somebody is writing stays. */
export function showCodes(inputs: readonly HTMLInputElement[], company: CompanyRecord): void {
  for (const input of inputs) {
    const stored = company[input.name as (typeof IDENTIFIERS)[number][0]];
    if (input.value === input.defaultValue) input.value = stored;
    input.defaultValue = stored;
  }
}

export function companyCodes(): Section {
  let shown!: CompanyRecord;
  const { node } = frame('ISIN or CUSIP (optional)');
  const inputs = companyCodeInputs();
  const save = action('Save', (button) => during(button, () => takeStep(shown, codesCall(inputs))));
  const form = h('div', { class: 'company-codes' }, inputs, save);
  const known = h('dl', { class: 'company-application' });
  node.append(known, form);
  return ofCompany(node, (company) => {
    shown = company;
    const has = hasCodes(company);
    node.classList.toggle('is-done', has);
    form.hidden = has;
    known.hidden = !has;
    showCodes(inputs, company);
    const labels = [...IDENTIFIERS.map(([key, label]) => [key, label] as const), ['cfi', 'CFI'] as const, ['fisn', 'FISN'] as const];
    drawList(
      known,
      labels.filter(([key]) => company[key]),
      {
        key: ([key]) => key,
        mark: ([key]) => company[key],
        draw: ([key, label]) => h('div', {}, h('dt', {}, label), h('dd', { class: 'company-isin' }, company[key])),
      },
    );
  });
}
