import type { BankView } from './records.ts';

/** Of all accounts and customers staff are sent those that changed since the state that their page named: the others are as they were. */
export function wholeView<Answer extends BankView>(answer: Answer, before: BankView | undefined): Answer {
  if (!answer.onlyChanges || !before) return answer;
  const accounts = withChanges(before.accounts, answer.accounts, ({ id }) => id);
  return { ...answer, accounts, customers: withChanges(before.customers ?? [], answer.customers ?? [], ({ key }) => key) };
}

function withChanges<One>(before: readonly One[], changed: readonly One[], key: (one: One) => string): One[] {
  const now = new Map(changed.map((one) => [key(one), one]));
  return before.map((one) => now.get(key(one)) ?? one);
}
