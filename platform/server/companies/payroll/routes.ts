// A company's staff and payroll. Each call answers with all of it; a run is booked once and each of its payments made once.
import type { App, Asked, Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { list, oneOf, readFields, text, textUpTo } from '../../base/requests/fields.ts';
import { once } from '../../base/requests/once.ts';
import { dayOfAsked } from '../books/day.ts';
import { type Company, ownCompany } from '../store.ts';
import { payrollOf } from './payroll.ts';
import { saveRates } from './rates.ts';
import { bookRun, paidStaff, payRun, reverseRun, runPayroll } from './runs.ts';
import { addEmployee, endEmployment } from './staff.ts';

const MOST_BRACKETS = 30;

export function payrollRoutes(app: App, platform: Platform, companyAt: string): void {
  const { database } = platform;
  const at = `${companyAt}/payroll`;
  const own = (asked: Asked): Company => ownCompany(database, asked.get('person').id, asked.req.param('id')!);

  const answer = (asked: Asked): Response => asked.json(payrollOf(database, own(asked), dayOfAsked(asked)));
  function change(asked: Asked, requestId: string, work: (company: Company) => void): Response {
    once(asked, platform, requestId, () => work(own(asked)));
    return answer(asked);
  }

  app.get(at, answer);

  app.post(`${at}/employees`, async (asked) => {
    const { requestId, ...sent } = await readFields(asked, {
      name: textUpTo(120),
      email: textUpTo(254),
      position: textUpTo(80),
      type: text,
      start: text,
      end: text,
      hours: textUpTo(10),
      gross: textUpTo(40),
      requestId: text,
    });
    return change(asked, requestId, ({ id }) => addEmployee(database, id, sent));
  });

  app.post(`${at}/employees/:employee/end`, async (asked) => {
    const { end, requestId } = await readFields(asked, { end: text, requestId: text });
    return change(asked, requestId, ({ id }) => endEmployment(database, id, asked.req.param('employee'), end, paidStaff(database, id)));
  });

  app.post(`${at}/runs`, async (asked) => {
    const { month, requestId } = await readFields(asked, { month: text, requestId: text });
    return change(asked, requestId, (company) => runPayroll(database, company, month, dayOfAsked(asked)));
  });

  app.post(`${at}/runs/:run/book`, async (asked) => {
    const { requestId } = await readFields(asked, { requestId: text });
    return change(asked, requestId, ({ id }) => bookRun(database, id, asked.req.param('run')));
  });

  app.post(`${at}/runs/:run/pay`, async (asked) => {
    const { what, requestId } = await readFields(asked, { what: oneOf('salaries', 'contributions'), requestId: text });
    return change(asked, requestId, ({ id }) => payRun(database, id, asked.req.param('run'), what, dayOfAsked(asked)));
  });

  app.post(`${at}/runs/:run/reverse`, async (asked) => {
    const { requestId } = await readFields(asked, { requestId: text });
    return change(asked, requestId, ({ id }) => reverseRun(database, id, asked.req.param('run')));
  });

  app.put(`${at}/settings`, async (asked) => {
    const typed = textUpTo(40);
    const sent = await readFields(asked, {
      template: text,
      employee: typed,
      employer: typed,
      deduction: typed,
      deductionCap: typed,
      allowance: typed,
      brackets: list(list(typed)),
    });
    if (sent.brackets.length > MOST_BRACKETS) refuse(400, `There can be ${MOST_BRACKETS} tax brackets at most.`);
    const brackets = sent.brackets.map(([upTo = '', rate = '']): [string, string] => [upTo, rate]);
    return change(asked, '', ({ id }) => saveRates(database, id, { ...sent, brackets }));
  });
}
