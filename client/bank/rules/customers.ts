import type { BankAccount, Customer } from './records.ts';

/** Those with an account of one of these kinds whose name, address or account number holds the words. */
export function customersFor(
  customers: readonly Customer[],
  accounts: readonly BankAccount[],
  search: string,
  types: ReadonlySet<string>,
): Customer[] {
  const words = search.trim().toLowerCase();
  const known = new Map(accounts.map((account) => [account.id, account]));
  return customers.filter(({ name, email, accounts: ids }) => {
    const own = ids.flatMap((id) => known.get(id) ?? []);
    const text = [name, email, ...own.map(({ number }) => number)].join(' ').toLowerCase();
    return own.some(({ type }) => types.has(type)) && text.includes(words);
  });
}
