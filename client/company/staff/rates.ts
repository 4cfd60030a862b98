// The rates by which the payroll is worked out: a template's, or what somebody made of them.
import { setLoading } from '#page/drawing/set-loading.ts';
import { saveFirst, saveInTurn } from '#page/forms/written-first.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { offer } from '../offer.ts';
import type { Bracket, CompanyPayroll, PayrollRates } from '../rules/payroll.ts';
import type { CompanyRecord } from '../rules/records.ts';
import { companyStaffCall, type StaffView } from './payroll.ts';

type Rate = Exclude<keyof PayrollRates, 'brackets'>;
const FIELDS: readonly (readonly [key: Rate, label: string, isAmount?: true])[] = [
  ['employee', 'Employee’s social security'],
  ['employer', 'Employer’s social security'],
  ['deduction', 'Professional expenses'],
  ['deductionCap', 'Their limit a year', true],
  ['allowance', 'Tax-free a year', true],
];

type Typed = Record<Rate | 'template', string> & { brackets: Bracket[] };

/** Whose rates are saved first, by `isWrittenSaved`. */
export const ratesOf = ({ id }: CompanyRecord): string => `rates/${id}`;

export function companyRates(): StaffView {
  let company!: CompanyRecord;
  let payroll!: CompanyPayroll;
  /** What the server last said. Where the form still says the same, its next word takes its place. */
  let shown: Typed | undefined;

  const note = h('p', { class: 'company-note' });
  const template = h('select', { 'aria-label': 'Template' });
  const fields = FIELDS.map(([key, label, isAmount]) => {
    const input = h('input', { name: key, inputmode: 'decimal', autocomplete: 'off' });
    const caption = h('span');
    return { key, label, isAmount, input, caption, node: h('label', { class: 'field' }, caption, input) };
  });
  const heading = h('p', { class: 'company-note' });
  const brackets = h('div', { class: 'company-brackets' });
  const add = h(
    'button',
    { class: 'button', type: 'button', onclick: () => append(['', '']).querySelector('input')!.focus() },
    icon('i-plus'),
    'Bracket',
  );
  const save = h('button', { class: 'button', type: 'submit' }, 'Save the rates');
  const node = h(
    'form',
    { class: 'company-part', novalidate: true, 'aria-label': 'Rates' },
    note,
    h(
      'div',
      { class: 'company-fields' },
      h('label', { class: 'field' }, 'Template', template),
      fields.map((field) => field.node),
    ),
    heading,
    brackets,
    h('div', { class: 'company-actions' }, add, save),
  );

  function append([upTo, rate]: Bracket): HTMLElement {
    const input = (label: string, placeholder: string, value: string): HTMLInputElement =>
      h('input', { class: 'input', inputmode: 'decimal', placeholder, 'aria-label': label, autocomplete: 'off', value });
    const remove = h('button', { class: 'icon-button', type: 'button', title: 'Remove', 'aria-label': 'Remove bracket' }, icon('i-x'));
    const row = h('div', { class: 'company-bracket' }, input('Up to a year', 'Up to (open)', upTo), input('Rate', '%', rate), remove);
    remove.addEventListener('click', () => {
      row.remove();
      add.focus();
    });
    brackets.append(row);
    return row;
  }

  /** What somebody has changed since `before` stays. */
  function put(rates: PayrollRates, before?: Typed): void {
    const now = before && typed();
    for (const { key, input } of fields) if (now?.[key] === before?.[key]) input.value = rates[key];
    if (!isSame(now?.brackets, before?.brackets) || isSame(now?.brackets, rates.brackets)) return;
    brackets.replaceChildren();
    for (const bracket of rates.brackets) append(bracket);
  }

  function typed(): Typed {
    const values = Object.fromEntries(fields.map(({ key, input }) => [key, input.value])) as Record<Rate, string>;
    const rows = Array.from(brackets.children, (row, place): Bracket => {
      const [upTo, rate] = row.querySelectorAll('input');
      Object.assign(upTo!, { name: `upTo-${place}` });
      Object.assign(rate!, { name: `rate-${place}` });
      return [upTo!.value.trim(), rate!.value.trim()];
    });
    return { template: template.value, ...values, brackets: rows };
  }

  template.addEventListener('change', () => {
    const chosen = payroll.templates.find(({ key }) => key === template.value);
    if (chosen) put(chosen);
  });
  async function submit(): Promise<boolean> {
    const sent = typed();
    setLoading(save, true);
    const saved = await companyStaffCall(company, '/settings', sent, 'Rates saved', { method: 'PUT', form: node });
    setLoading(save, false);
    if (!saved || !isSame(typed(), sent)) return saved;
    shown = sent;
    show(company, payroll);
    window.zuntWindowClose?.markSaved(node);
    return true;
  }
  node.addEventListener('submit', (event) => {
    event.preventDefault();
    void saveInTurn(ratesOf(company), submit);
  });
  const isWritten = (): boolean => Object.entries(typed()).some(([key, value]) => !isSame(value, shown?.[key as keyof Typed]));
  // A window's own × closes it without the browser's question.
  document.addEventListener('zunt:before-close', (event) => {
    if (shown && isWritten() && !confirm('The changed rates are not saved. Close all the same?')) event.preventDefault();
  });

  function show(of: CompanyRecord, answered: CompanyPayroll): void {
    company = of;
    payroll = answered;
    saveFirst(ratesOf(of), async () => !isWritten() || submit());
    const { settings, templates, currency } = payroll;
    const isForeign = !!settings.currency && settings.currency !== currency;
    note.textContent = isForeign
      ? `The template’s amounts are in ${settings.currency}; the company’s books are in ${currency}.`
      : 'Sandbox rates: check them before any real use.';
    note.classList.toggle('company-returned', isForeign);
    const unit = settings.currency ?? currency;
    for (const { caption, label, isAmount } of fields) caption.textContent = `${label} (${isAmount ? unit : '%'})`;
    heading.textContent = `Tax brackets a year (${unit})`;
    offer(
      template,
      templates.map(({ key, label, currency: own }) => [key, own ? `${label} (${own})` : label] as const),
    );
    // Whoever has chosen another template has taken all of its rates.
    if (shown && template.value !== shown.template) return;
    template.value = settings.template;
    put(settings, shown);
    shown = { ...settings, template: template.value };
  }
  return { node, show };
}
