// A company's data and its shareholders, as its member writes them.
import { wholeNumber } from '#company/rules/numbers.ts';
import type { CompanyHolder } from '#company/rules/records.ts';
import { isFieldFixed, isFixed } from '#company/rules/steps.ts';
import type { Database } from '../base/database.ts';
import { refuse } from '../base/refusal.ts';
import { isBooked } from './books/journal.ts';
import { readData, requireData } from './data-form.ts';
import { sharesHeld } from './state.ts';
import { addCompany, type Company, changeCompany, type Kept } from './store.ts';

interface Named {
  data: unknown;
  holders: CompanyHolder[];
}

const sentData = (data: unknown): Record<string, unknown> =>
  data && typeof data === 'object' && !Array.isArray(data) ? (data as Record<string, unknown>) : {};

function readHolders(sent: readonly CompanyHolder[]): CompanyHolder[] {
  const ids = new Set<string>();
  return sent.map(({ id, name, email, address, shares }) => {
    if (!name.trim()) refuse(400, 'Each shareholder needs a name.');
    const count = wholeNumber(shares) ?? refuse(400, `${name.trim()}: write the shares as a whole number, such as 1000`);
    const own = id && !ids.has(id) ? id : crypto.randomUUID();
    ids.add(own);
    return { id: own, name: name.trim(), email: email.trim(), address, shares: count };
  });
}

/** A company as it would be with what was sent; refused when that is no company. */
function withNamed(before: Pick<Kept, 'data' | 'splits' | 'lawfirm'>, sent: Named): Pick<Kept, 'data' | 'holders'> {
  if (isFixed(before)) refuse(409, 'The law firm has the company’s papers. Its data stays as it is.');
  const data = { ...before.data, ...readData(sentData(sent.data)) };
  if (Object.keys(data).some((key) => data[key] !== before.data[key] && isFieldFixed(before, key))) {
    refuse(409, 'The shares were converted. Their currency, number and nominal value stay as they are.');
  }
  requireData(data);
  const holders = readHolders(sent.holders);
  if (sharesHeld(holders) > BigInt(data.shares!)) refuse(400, 'The shareholders hold more shares than the company has.');
  return { data, holders };
}

export const addNamed = (database: Database, owner: string, sent: Named): string =>
  addCompany(database, owner, withNamed({ data: {}, splits: [], lawfirm: {} }, sent));

export function changeNamed(database: Database, { id, kept }: Company, sent: Named): void {
  const changed = withNamed(kept, sent);
  const { currency } = kept.data;
  if (changed.data.currency !== currency && isBooked(database, id)) {
    refuse(409, `The books are kept in ${currency}. The currency stays as it is.`);
  }
  changeCompany(database, id, changed);
}
