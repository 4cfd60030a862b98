// The staff and payroll of each company, as the server last answered them.
import { companyBooks } from '../books/books.ts';
import { type CallWays, companyCache } from '../cache.ts';
import type { CompanyPayroll } from '../rules/payroll.ts';
import type { CompanyRecord } from '../rules/records.ts';

export interface StaffView {
  node: HTMLElement;
  show(company: CompanyRecord, payroll: CompanyPayroll): void;
}

const companyStaffBasis = ({ data }: CompanyRecord): string => [data.currency, data.domicile].join('|');

export const companyStaff = companyCache<CompanyPayroll>('/payroll', {
  basisOf: companyStaffBasis,
  // A month that was reversed is run again.
  seen: ({ runs }) => runs,
});

/** What the payroll does is booked, so the books are read anew, also where its answer was lost. */
export async function companyStaffCall(
  company: CompanyRecord,
  path: string,
  body: object,
  done: string,
  ways: CallWays = {},
): Promise<boolean> {
  const outdate = (): void => companyBooks.outdate(company.id);
  return companyStaff.call(company, path, body, done, { ...ways, taken: outdate, isLost: outdate });
}
