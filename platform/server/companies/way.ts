// A company's way to the exchange: its shares are converted, and the proofs go to the law firm.
import { conversionRatio, dividedNominal } from '#company/rules/conversion.ts';
import { valuePerShare, wholeNumber } from '#company/rules/numbers.ts';
import { STEP } from '#company/rules/records.ts';
import { type Database, row } from '../base/database.ts';
import { refuse } from '../base/refusal.ts';
import { isSymbolTaken } from '../exchange/listings.ts';
import { companyRecord } from './state.ts';
import { type Company, changeCompany, type Kept } from './store.ts';

/** Makes more shares of the company's, with a nominal value as much smaller; each shareholder keeps their part. */
export function convertShares(database: Database, company: Company, typed: string): void {
  const { data, holders, splits, symbol, stockValue } = company.kept;
  const { steps } = companyRecord(database, company);
  if (steps[STEP.filing]!.done) refuse(409, 'The conversion is filed with the local register and stays as it is.');
  const to = wholeNumber(typed) ?? refuse(400, 'Write the shares as a whole number, such as 1000000');
  const ratio = conversionRatio(BigInt(data.shares!), BigInt(to)) ?? refuse(400, 'Choose a multiple of the shares that there are now.');
  const nominal =
    dividedNominal(data.nominal!, ratio) ?? refuse(400, 'The nominal value cannot be divided so finely. Choose another number of shares.');
  changeCompany(database, company.id, {
    data: { ...data, shares: to, nominal },
    holders: holders.map((holder) => ({ ...holder, shares: String(BigInt(holder.shares) * ratio) })),
    splits: [...splits, { from: data.shares!, to, nominalBefore: data.nominal!, nominalAfter: nominal, at: new Date().toISOString() }],
    symbol: symbol || freeSymbol(database, data.issuer!),
    ...(stockValue && { stockValue: { ...stockValue, perShare: valuePerShare(stockValue.total, to) } }),
  });
}

/** The first letters of a name that nothing else trades under. */
export function freeSymbol(database: Database, name: string): string {
  const letters = name
    .normalize('NFD')
    .toUpperCase()
    .replace(/[^A-Z]/g, '');
  const [first = 'X', ...rest] = letters;
  // Consonants tell names apart; vowels fill up what is short.
  const root = (first + rest.join('').replace(/[AEIOU]/g, '') + rest.join('').replace(/[^AEIOU]/g, '')).slice(0, 4).padEnd(3, 'X');
  for (let number = 1; ; number += 1) {
    const symbol = number === 1 ? root : `${root}${number}`;
    if (!row(database, `select 1 from companies where json_extract(record, '$.symbol') = ?`, symbol) && !isSymbolTaken(database, symbol)) {
      return symbol;
    }
  }
}

/** The signed and apostilled resolution is on its way to the law firm. */
export function sendPapers(database: Database, company: Company, reference: string): void {
  const { steps } = companyRecord(database, company);
  const { sentAt, receivedAt } = company.kept.lawfirm;
  if (receivedAt) refuse(409, 'The law firm has the papers.');
  if (sentAt) refuse(409, 'The papers are on their way to the law firm.');
  if (!steps[STEP.filing]!.done || !steps[STEP.resolution]!.done) refuse(409, 'First the local register and the notarised resolution.');
  changeCompany(database, company.id, { lawfirm: { sentAt: new Date().toISOString(), reference: reference.trim() } });
}

/** The proofs of a conversion are taken from the first conversion on, until the law firm has the papers. */
export function requireOpenFilings({ splits, lawfirm }: Kept): void {
  if (splits.length === 0) refuse(409, 'First convert the shares.');
  if (lawfirm.receivedAt) refuse(409, 'The law firm has the papers.');
}
