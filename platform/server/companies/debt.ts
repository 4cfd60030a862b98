// Bonds and notes of a company. The assistant writes the prospectus; from then on they are listings as any other.

import { decimalText } from '#exchange/rules/decimal.ts';
import type { Database } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { isSymbolTaken, keptListing, listingsWhere, newListing, rewriteDraft } from '../exchange/listings.ts';
import { typedFigure } from '../exchange/typed.ts';
import { type Company, companyName } from './store.ts';
import { freeSymbol } from './way.ts';

/** What neither trades nor stands in any sheet: two drafts of one company must both come through. */
export function freeRoot(database: Database, root: string): string {
  for (let number = 1; ; number += 1) {
    const symbol = number === 1 ? root : `${root}${String.fromCharCode(64 + number)}`;
    const isDrafted = listingsWhere(database, `json_extract(data, '$.symbol') = ?`, symbol).length > 0;
    if (!isDrafted && !isSymbolTaken(database, symbol)) return symbol;
  }
}

interface TypedDebt {
  kind: 'bond' | 'note';
  amount: string;
  denomination: string;
  coupon: string;
  frequency: string;
  maturity: string;
  price: string;
  useOfProceeds: string;
}

/** `drafted` is the issue's own symbol, when it has one already. */
function sheetOf(database: Database, company: Company, typed: TypedDebt, drafted?: string): Record<string, string> {
  const { kept } = company;
  const issuer = companyName(company);
  const { domicile = '', currency = 'EUR', lei = '', description = '' } = kept.data;
  const figure = (value: string, field: string, wanted: string, places = 2): bigint => {
    const read = typedFigure(value, { places, wanted, field });
    return read > 0n ? read : refuse(400, wanted, { field });
  };
  const amount = figure(typed.amount, 'amount', 'Enter an amount such as 1000000');
  const denomination = figure(typed.denomination || '1000', 'denomination', 'Enter a denomination such as 1000');
  const coupon = typedFigure(typed.coupon, { places: 4, wanted: 'Enter a coupon such as 4.25', field: 'coupon' });
  const price = figure(typed.price || '100', 'price', 'Enter a price in per cent such as 100', 4);
  if (amount % denomination !== 0n) refuse(400, 'The amount is a multiple of the denomination', { field: 'amount' });
  if (!/^\d{4}-\d\d-\d\d$/.test(typed.maturity) || typed.maturity <= new Date().toISOString().slice(0, 10))
    refuse(400, 'Choose a maturity to come', { field: 'maturity' });
  const rate = decimalText(coupon);
  const year = typed.maturity.slice(0, 4);
  const root = `${(kept.symbol || freeSymbol(database, issuer)).slice(0, 6)}${typed.kind === 'bond' ? 'B' : 'N'}${year.slice(2)}`;
  return {
    symbol: drafted?.startsWith(root) ? drafted : freeRoot(database, root),
    name: `${issuer} ${rate} % ${year}`,
    issuer,
    domicile,
    currency,
    lei,
    nominal: decimalText(denomination),
    units: String(amount / denomination),
    couponRate: rate,
    couponsPerYear: typed.frequency,
    maturity: typed.maturity,
    refPrice: decimalText(price),
    useOfProceeds: typed.useOfProceeds.trim() || description,
    description,
  };
}

/** Prepares an issue and gives the id of its listing. */
export const issueDebt = (database: Database, person: Person, company: Company, typed: TypedDebt): string =>
  newListing(database, person, {
    kind: typed.kind,
    data: sheetOf(database, company, typed),
    more: { debtOf: company.id, prospectus: { by: 'Z.U.N.T' } },
  });

export function changeDebt(database: Database, person: Person, company: Company, listing: string, typed: TypedDebt): void {
  const draft = keptListing(database, person, listing);
  rewriteDraft(database, draft, typed.kind, sheetOf(database, company, typed, draft.data.symbol));
}
