// The payroll, month by month: a run is worked out and booked, then paid.
import { formatDate } from '#page/drawing/format.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { Payment, PayrollAmounts, PayrollRun } from '../rules/payroll.ts';
import type { CompanyRecord } from '../rules/records.ts';
import { companyTable, type Figures } from '../table.ts';
import { companyStaffCall, type StaffView } from './payroll.ts';
import { ratesOf } from './rates.ts';

const PAYMENTS: readonly (readonly [what: Payment, label: string])[] = [
  ['salaries', 'Pay the salaries'],
  ['contributions', 'Pay social security and tax'],
];
const HEAD = ['', 'Gross', 'Social security', 'Tax', 'Net', 'Employer', 'Cost'];

const figures = (label: string, { gross, employeeSocial, tax, net, employerSocial, cost }: PayrollAmounts): Figures => [
  label,
  gross,
  employeeSocial,
  tax,
  net,
  employerSocial,
  cost,
];

export function companyPayroll(): StaffView & { tools: HTMLElement } {
  let company!: CompanyRecord;
  const month = h('input', { class: 'input', type: 'month', 'aria-label': 'Month' });
  const run = h('button', { class: 'button', type: 'button' }, 'Run the payroll');
  run.addEventListener('click', async () => {
    const wanted = month.value;
    setLoading(run, true);
    // It goes by the country and the currency of the company, and is booked for good.
    if ((await isWrittenSaved(company.id)) && (await isWrittenSaved(ratesOf(company))))
      await companyStaffCall(company, '/runs', { month: wanted }, `Payroll ${wanted} booked`);
    setLoading(run, false);
  });
  const list = h('div', { class: 'company-runs' });
  return {
    node: list,
    tools: h('div', { class: 'company-month-run' }, month, run),
    show(of, payroll) {
      company = of;
      month.max = payroll.month;
      month.value ||= payroll.month;
      drawList(list, payroll.runs, {
        key: ({ id }) => id,
        mark: (one) => JSON.stringify(one),
        draw: (one) => runNode(() => company, one),
      });
    },
  };
}

function runNode(company: () => CompanyRecord, run: PayrollRun): HTMLElement {
  const { id, month, entryNo, date, reversedAt, slips, totals, paid } = run;
  const call = (label: string, path: string, body: object, done: string, name = 'button'): HTMLElement => {
    const button = h('button', { class: name, type: 'button' }, label);
    button.addEventListener('click', async () => {
      setLoading(button, true);
      await companyStaffCall(company(), `/runs/${encodeURIComponent(id)}/${path}`, body, done);
      setLoading(button, false);
    });
    return button;
  };
  const state = reversedAt ? `reversed ${formatDate(reversedAt, true)}` : entryNo ? `booked as #${entryNo} on ${date}` : 'not booked yet';
  const payment = ([what, label]: (typeof PAYMENTS)[number]): HTMLElement => {
    const made = paid[what];
    if (made?.entryNo) return h('span', { class: 'company-note' }, icon('i-check'), `${label.replace('Pay', 'Paid')} · #${made.entryNo}`);
    const pay = call(label, 'pay', { what }, 'Paid from the bank') as HTMLButtonElement;
    pay.disabled = !entryNo;
    return pay;
  };
  return h(
    'article',
    { class: `company-run${reversedAt ? ' is-past' : ''}` },
    h(
      'header',
      {},
      h('strong', {}, month),
      h('span', {}, state),
      !reversedAt && !entryNo && call('Book it', 'book', {}, `Payroll ${month} booked`, 'text-button'),
    ),
    companyTable(HEAD, [
      {
        rows: slips.map((slip) => figures(slip.days < slip.of ? `${slip.name} (${slip.days}/${slip.of} days)` : slip.name, slip)),
        total: figures('Total', totals),
      },
    ]),
    !reversedAt &&
      h(
        'div',
        { class: 'company-actions' },
        PAYMENTS.map(payment),
        !!entryNo && Object.keys(paid).length === 0 && call('Reverse', 'reverse', {}, `Payroll ${month} reversed`, 'text-button'),
      ),
  );
}
