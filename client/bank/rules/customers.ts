import { searchable } from '#page/rules/searchable.ts';
import type { BankAccount, Customer } from './records.ts';

interface Searched {
  customer: Customer;
  text: string;
  types: Set<string>;
}
/** There can be very many, and each key that is pressed looks through all of them. */
const prepared = new WeakMap<readonly Customer[], Searched[]>();

function prepare(customers: readonly Customer[], accounts: readonly BankAccount[]): Searched[] {
  const known = new Map(accounts.map((account) => [account.id, account]));
  return customers.map((customer) => {
    const own = customer.accounts.flatMap((id) => known.get(id) ?? []);
    const text = searchable([customer.name, customer.email, ...own.flatMap(({ number, holderName }) => [number, holderName])].join(' '));
    return { customer, text, types: new Set(own.map(({ type }) => type)) };
  });
}

/** Those with an account of one of these kinds whose name, address, account number or account holder's name holds the words. */
export function customersFor(
  customers: readonly Customer[],
  accounts: readonly BankAccount[],
  search: string,
  types: ReadonlySet<string>,
): Customer[] {
  const words = searchable(search.trim());
  const all = prepared.get(customers) ?? prepare(customers, accounts);
  prepared.set(customers, all);
  return all.filter((one) => one.text.includes(words) && [...one.types].some((type) => types.has(type))).map(({ customer }) => customer);
}

export const isBlocked = ({ light }: Pick<Customer, 'light'>): boolean => light === 'red';
