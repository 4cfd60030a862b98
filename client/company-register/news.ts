// What an open record waits for happens elsewhere: a transfer at the bank, papers on a lawyer's desk. Whoever comes back finds out.
import type { CorporateState } from '#company/rules/records.ts';
import { readAgain } from './api.ts';
import { corporate, page } from './page.ts';

/** Where a record stands that waits for others; empty when it waits for its person. */
function waitingFor({ applications, companies }: CorporateState, record: string | undefined): string {
  const application = applications.find(({ id }) => id === record);
  const company = companies.find(({ id }) => id === record);
  if (application?.status === 'saved') return 'fees';
  return company?.lawfirm.sentAt && !company.lawfirm.receivedAt ? 'law firm' : '';
}

export function lookForNews(): void {
  const register = corporate();
  const record = page.state.open[page.state.tab];
  const before = register && waitingFor(register, record);
  // As long as nothing has come, the step stays as it is: a card may be half typed.
  if (before) void readAgain((latest) => waitingFor(latest, record) !== before);
}
