// A company's data and its shareholders, as its member writes them. Several windows may have them open, so a save says what it changed.
import { randomUUID } from 'node:crypto';
import { SHARES, valuePerShare } from '#company/rules/numbers.ts';
import type { CompanyHolder } from '#company/rules/records.ts';
import { isFieldFixed, isFixed } from '#company/rules/steps.ts';
import { readAmount } from '#page/rules/amounts.ts';
import { type Change, changesBetween } from '#page/rules/record-changes.ts';
import type { Database } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { merged } from '../base/requests/record-changes.ts';
import { isBooked } from './books/journal.ts';
import { FORM_FIELDS, readData, requireData } from './data-form.ts';
import { holdersNamed, holdersOf } from './holders.ts';
import { addCompany, type Company, changeHolders, companyById } from './store.ts';

/** What people write of a company. */
interface Written {
  data: Record<string, string>;
  holders: CompanyHolder[];
}

interface SentCompany {
  data: unknown;
  holders: CompanyHolder[];
  design?: string | undefined;
  changes?: Change[];
}

const fieldsIn = (given: unknown): Record<string, unknown> =>
  given && typeof given === 'object' && !Array.isArray(given) ? (given as Record<string, unknown>) : {};

const TEXTS = ['name', 'email', 'address', 'shares'] as const;
const isHolderField = (name: string | undefined): name is (typeof TEXTS)[number] => TEXTS.some((text) => text === name);

function holderText(field: (typeof TEXTS)[number], given: unknown, who = 'Shareholder'): string {
  const text = String(given ?? '').trim();
  if (field === 'name' && !text) refuse(400, 'Each shareholder needs a name.');
  if (field !== 'shares') return text;
  return readAmount(text, SHARES) ?? refuse(400, `${who}: write the shares as a whole number, such as 1000`);
}

const readHolder = (id: string, given: unknown): CompanyHolder => {
  const sent = fieldsIn(given);
  const name = holderText('name', sent.name);
  return {
    id,
    name,
    email: holderText('email', sent.email),
    address: holderText('address', sent.address),
    shares: holderText('shares', sent.shares, name),
  };
};

const odd = (): never => refuse(400, 'This request could not be read.');

/** A change as the register keeps it: what was typed in it is read. */
function readChange({ path, from, to }: Change): Change {
  const [part, name = '', field, ...more] = path;
  const read = (value: unknown): Change => ({ path, from, to: value });
  if (part === 'data' && field === undefined) return read(readData({ [name]: to ?? '' })[name] ?? odd());
  if (part !== 'holders' || !name || more.length > 0) return odd();
  if (field === undefined) return to === undefined ? read(undefined) : read(readHolder(name, to));
  return isHolderField(field) ? read(holderText(field, to)) : odd();
}

/** A field that nobody has filled in is an empty one. */
const wholeData = (data: Record<string, string>): Record<string, string> => ({
  ...Object.fromEntries(FORM_FIELDS.map(({ key }) => [key, ''])),
  ...data,
});

const isConvertedAway = ({ kept }: Company, { path: [part, key = ''], to }: Change): boolean =>
  part === 'data' && isFieldFixed(kept, key) && to !== kept.data[key];

/** Lays what was changed over a company as it is now. Where somebody else changed the same, the member is asked whose counts. */
export function changeWritten(database: Database, company: Company, { changes, ...whole }: SentCompany): void {
  const { id, kept } = company;
  if (isFixed(kept)) refuse(409, 'The law firm has the company’s papers. Its data stays as it is.');
  const wanted = (changes ?? changesIn(database, company, whole)).map(readChange);
  if (wanted.some((change) => isConvertedAway(company, change)))
    refuse(409, 'The shares were converted. Their currency, number and nominal value stay as they are.');
  const named = wanted.flatMap(({ path: [part, name = ''] }) => (part === 'holders' ? [name] : []));
  const before: Written = { data: wholeData(kept.data), holders: holdersNamed(database, id, named) };
  const { data, holders } = merged(before, wanted);
  requireData(data);
  if (data.currency !== kept.data.currency && isBooked(database, id))
    refuse(409, `The books are kept in ${kept.data.currency}. The currency stays as it is.`);
  const stay = new Set(holders.map((holder) => holder.id));
  const { stockValue } = kept;
  const perShare = stockValue && valuePerShare(stockValue.total, data.shares!);
  changeHolders(
    database,
    id,
    { put: holders, gone: named.filter((one) => !stay.has(one)) },
    { data, ...(perShare && { stockValue: { ...stockValue!, perShare } }) },
  );
  requireFewerHeld(database, id);
}

/** What a form says that tells all it holds: its shareholders are all there are. */
function changesIn(database: Database, { id, kept }: Company, { data, holders }: SentCompany): Change[] {
  const known = wholeData(kept.data);
  const seen = new Set<string>();
  const after = holders.map((holder) => {
    const own = holder.id && !seen.has(holder.id) ? holder.id : randomUUID();
    seen.add(own);
    return { ...holder, id: own };
  });
  return changesBetween(
    { data: known, holders: holdersOf(database, id) },
    { data: { ...known, ...fieldsIn(data) }, holders: after },
  ).filter(({ path }) => path.at(-1) !== '');
}

function requireFewerHeld(database: Database, id: string): void {
  const { held, data } = companyById(database, id)!.kept;
  if (BigInt(held) > BigInt(data.shares!)) refuse(400, 'The shareholders hold more shares than the company has.');
}

export function addWritten(database: Database, owner: string, { data: sent, holders, design }: SentCompany, requestId: string): string {
  const data = readData(fieldsIn(sent));
  requireData(data);
  const shareholders = holders.map((holder) => readHolder(holder.id || randomUUID(), holder));
  const id = addCompany(database, owner, { data, holders: shareholders, requestId, ...(design && { design }) });
  requireFewerHeld(database, id);
  return id;
}
