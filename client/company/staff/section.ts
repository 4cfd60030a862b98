// The company's employees: who they are, their payroll, and its rates.
import { h } from '#ui/h.ts';
import type { CompanyRecord } from '../rules/records.ts';
import { frame, ofCompany, redrawPanel, type Section, say } from '../section.ts';
import { viewBar } from '../views.ts';
import { companyEmployees } from './employees.ts';
import { companyStaff, type StaffView } from './payroll.ts';
import { companyRates } from './rates.ts';
import { companyPayroll } from './runs.ts';

const VIEWS = [
  ['staff', 'Staff'],
  ['payroll', 'Payroll'],
  ['rates', 'Rates'],
] as const;
type ViewKey = (typeof VIEWS)[number][0];

let companyStaffView: ViewKey = 'staff';

export function companyStaffSection(): Section {
  let shown!: CompanyRecord;
  const { node, note } = frame('Employees', { sandbox: true });
  const bar = viewBar('Employees', VIEWS, (key) => {
    companyStaffView = key;
    redrawPanel();
  });
  const payroll = companyPayroll();
  const views: Record<ViewKey, StaffView> = { staff: companyEmployees(), payroll, rates: companyRates() };
  const place = h('div');
  const body = h('div', { class: 'company-part' }, h('div', { class: 'company-views' }, bar.node, payroll.tools), place);
  const trouble = h('p', { class: 'company-note company-returned' });
  const again = h('button', { class: 'button', type: 'button', onclick: readAgain }, 'Try again');
  const failed = h('div', { class: 'company-actions' }, trouble, again);
  node.append(failed, body);
  function readAgain(): void {
    void companyStaff.read(shown);
    redrawPanel();
  }

  return ofCompany(node, (company) => {
    shown = company;
    const { answer, error, waits } = companyStaff.of(company);
    failed.hidden = !error;
    say(trouble, error ?? '');
    body.hidden = !answer;
    if (!answer || waits) say(note, error ? '' : '…');
    if (!answer) return;
    if (!waits) {
      const employed = answer.employees.filter(({ active }) => active).length;
      const rates = answer.templates.find(({ key }) => key === answer.settings.template)?.label ?? '';
      say(note, `${employed} employed · ${rates}`);
    }
    bar.show(companyStaffView);
    payroll.tools.hidden = companyStaffView !== 'payroll';
    const view = views[companyStaffView];
    if (place.firstElementChild !== view.node) place.replaceChildren(view.node);
    // The payroll is run by what the rates say, also while they are out of sight: they hear of what others save.
    for (const one of new Set([view, views.rates])) one.show(company, answer);
  });
}
