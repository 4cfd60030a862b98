// A company's way to the exchange: its shares are converted, and the proofs go to the law firm.
import { conversionRatio, dividedNominal } from '#company/rules/conversion.ts';
import { companyNumber, SHARES, valuePerShare } from '#company/rules/numbers.ts';
import { canConvert, canSendPapers, isFixed, papersAt, takesProofs } from '#company/rules/steps.ts';
import { decimal, decimalText, MOST } from '#exchange/rules/decimal.ts';
import { readAmount } from '#page/rules/amounts.ts';
import { type Database, row } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { isSymbolTaken } from '../exchange/listings.ts';
import { multiplyShares, requireHolders } from './holders.ts';
import { companyRecord } from './state.ts';
import { type Company, changeCompany, changeHolders, type Kept } from './store.ts';

/** Makes more shares of the company's, with a nominal value as much smaller; each shareholder keeps their part. */
export function convertShares(database: Database, company: Company, typed: string): void {
  const { data, splits, symbol, stockValue } = company.kept;
  if (!canConvert(companyRecord(database, company))) refuse(409, 'The conversion is filed with the local register and stays as it is.');
  const to = readAmount(typed, SHARES) ?? refuse(400, 'Write the shares as a whole number, such as 1000000');
  if (decimal(to) >= MOST)
    refuse(400, `The exchange takes fewer than ${companyNumber(decimalText(MOST), 'en')} shares. Choose a smaller number.`);
  const ratio = conversionRatio(BigInt(data.shares!), BigInt(to)) ?? refuse(400, 'Choose a multiple of the shares that there are now.');
  const nominal =
    dividedNominal(data.nominal!, ratio) ?? refuse(400, 'The nominal value cannot be divided so finely. Choose another number of shares.');
  multiplyShares(database, company.id, ratio);
  changeHolders(
    database,
    company.id,
    {},
    {
      data: { ...data, shares: to, nominal },
      splits: [...splits, { from: data.shares!, to, nominalBefore: data.nominal!, nominalAfter: nominal, at: new Date().toISOString() }],
      symbol: symbol || freeSymbol(database, data.issuer!),
      ...(stockValue && { stockValue: { ...stockValue, perShare: valuePerShare(stockValue.total, to) } }),
    },
  );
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
  const at = papersAt(company.kept);
  if (at === 'firm') refuse(409, 'The law firm has the papers.');
  if (at === 'way') refuse(409, 'The papers are on their way to the law firm.');
  if (!canSendPapers(companyRecord(database, company))) refuse(409, 'First the local register and the notarised resolution.');
  requireHolders(company.kept);
  changeCompany(database, company.id, { lawfirm: { sentAt: new Date().toISOString(), reference: reference.trim() } });
}

/** The proofs of a conversion are taken from the first conversion on, until the law firm has the papers. */
export function requireOpenFilings(company: Kept): void {
  if (!takesProofs(company)) refuse(409, isFixed(company) ? 'The law firm has the papers.' : 'First convert the shares.');
}
