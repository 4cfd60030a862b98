// Who the company employs: a form for somebody new, and everybody with their contract.

import { setLoading } from '#page/drawing/set-loading.ts';
import { today } from '#page/drawing/this-day.ts';
import { formAsSent } from '#page/forms/sent-form.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { textReader } from '../documents.ts';
import { offer } from '../offer.ts';
import { companyMoney } from '../rules/numbers.ts';
import type { CompanyPayroll, PayrollEmployee } from '../rules/payroll.ts';
import type { CompanyRecord } from '../rules/records.ts';
import { isViewing, toggleViewing } from '../section.ts';
import { companyStaffCall, type StaffView } from './payroll.ts';

export function companyEmployees(): StaffView {
  let company!: CompanyRecord;
  const form = newEmployee(() => company);
  const list = h('div', { class: 'company-staff' });
  /** One that somebody chose stays. Half typed it has no value, and Firefox would empty it. */
  const followDay = (): void => {
    for (const last of list.querySelectorAll('input')) if (last.value || !last.defaultValue) last.defaultValue = today();
  };
  // On a page that stays open over night nothing is read anew.
  setInterval(followDay, 60_000);
  return {
    node: h('div', { class: 'company-part' }, form.node, list),
    show(of, payroll) {
      company = of;
      form.show(payroll);
      drawList(list, payroll.employees, {
        key: ({ id }) => id,
        mark: (employee) => JSON.stringify([employee, payroll.currency]),
        draw: (employee) => employeeNode(() => company, employee, payroll),
      });
      payroll.employees.forEach((employee, place) => {
        showContract(list.children[place] as HTMLElement, employee);
      });
      followDay();
    },
  };
}

function newEmployee(company: () => CompanyRecord): { node: HTMLElement; show(payroll: CompanyPayroll): void } {
  const field = (caption: string | HTMLElement, control: HTMLInputElement | HTMLSelectElement): HTMLElement =>
    h('label', { class: 'field' }, caption, control);
  const text = { autocomplete: 'off' };
  const gross = h('span');
  const type = h('select', { name: 'type' });
  const start = h('input', { name: 'start', type: 'date', required: true });
  const add = h('button', { class: 'button', type: 'submit' }, 'Add the employee');
  const node = h(
    'form',
    { class: 'company-fields company-employee-form', 'aria-label': 'New employee', 'data-kept-form': '' },
    field('Name *', h('input', { ...text, name: 'name', maxlength: 120, required: true })),
    field('Email', h('input', { ...text, name: 'email', type: 'email', maxlength: 254 })),
    field('Position *', h('input', { ...text, name: 'position', maxlength: 80, required: true })),
    field('Kind of contract', type),
    field('Start *', start),
    field('End', h('input', { name: 'end', type: 'date' })),
    field('Hours a week', h('input', { ...text, name: 'hours', inputmode: 'numeric', maxlength: 10, value: '40' })),
    field(gross, h('input', { ...text, name: 'gross', inputmode: 'decimal', required: true })),
    add,
  );
  const values = (): Record<string, string> => Object.fromEntries(Array.from(new FormData(node), ([key, value]) => [key, String(value)]));
  node.addEventListener('submit', async (event) => {
    event.preventDefault();
    const empty = formAsSent(node);
    setLoading(add, true);
    const added = await companyStaffCall(company(), '/employees', values(), 'Employee added', { form: node });
    setLoading(add, false);
    // Somebody may be writing the next one already.
    if (added) empty();
  });
  return {
    node,
    show({ contractTypes, currency, today }) {
      gross.textContent = `Gross a month (${currency}) *`;
      offer(type, contractTypes);
      // Typed over, it stays; emptied, the form begins with it.
      start.setAttribute('value', today);
    },
  };
}

function employeeNode(company: () => CompanyRecord, employee: PayrollEmployee, { currency }: CompanyPayroll): HTMLElement {
  const { id, name, position, typeLabel, hours, gross, start, end, email, active, unpaid } = employee;
  const isTakenBack = !!end && end < start;
  const last = h('input', { class: 'input', type: 'date', 'aria-label': `Last day of ${name}` });
  const ending = h('button', { class: 'text-button', type: 'button' }, 'End the employment');
  ending.addEventListener(
    'click',
    () => void companyStaffCall(company(), `/employees/${encodeURIComponent(id)}/end`, { end: last.value }, 'Employment ended'),
  );
  const contract = h('button', { class: 'text-button', type: 'button', onclick: () => toggleViewing(`contract:${id}`, contract) });
  const note = [isTakenBack ? 'Taken back before its first day' : `From ${start}${end && ` to ${end}`}`, email].filter(Boolean).join(' · ');
  return h(
    'article',
    { class: `company-employee${active ? '' : ' is-past'}` },
    h(
      'header',
      {},
      h('strong', {}, name),
      h('span', {}, `${position} · ${typeLabel} · ${hours} h`),
      h('span', { class: 'number' }, `${currency} ${companyMoney(gross)}`),
    ),
    h(
      'div',
      { class: 'company-actions' },
      h('span', { class: 'company-note' }, note),
      contract,
      (!end || (unpaid && !isTakenBack)) && [h('label', { class: 'company-last' }, 'Last day', last), ending],
    ),
  );
}

function showContract(node: HTMLElement, { id, contract }: PayrollEmployee): void {
  const open = isViewing(`contract:${id}`);
  const button = node.querySelector('.company-actions > .text-button')!;
  button.textContent = open ? 'Close' : 'Contract';
  button.ariaExpanded = String(open);
  const reader = node.querySelector('.company-reader');
  if (!open) reader?.remove();
  else if (!reader) node.append(textReader(contract));
}
