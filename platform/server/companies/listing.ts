import { PRICE_PLACES } from '#exchange/rules/decimal.ts';
import { type AmountField, readAmount, wantedAmount } from '#page/rules/amounts.ts';
import type { Database } from '../base/data/database.ts';
import type { Person } from '../base/people/sessions.ts';
import { refuse } from '../base/refusal.ts';
import { newListing } from '../exchange/listings.ts';
import { nameListing } from '../exchange/securities.ts';
import { holdersOf } from './holders.ts';
import { memberOfHolder } from './shareholder-members.ts';
import { companyRecord } from './state.ts';
import { type Company, changeCompany } from './store.ts';

/** Written with a point or a comma. */
const PRICE: AmountField = { notation: 'either', decimals: PRICE_PLACES };

/** Makes a company's listing. Its owner reads the papers and sends it to counsel; once approved it goes live. */
export function prepareListing(database: Database, person: Person, company: Company, refPrice: string): void {
  const { ready, formation, stockValue, listing, data, symbol, isin } = companyRecord(database, company);
  if (listing) refuse(409, 'The listing is prepared');
  if (!ready) refuse(409, 'The company can be listed once all its steps are done');
  if (formation && !stockValue) refuse(409, 'Trading starts once the project is sold to the company.');
  const price = readAmount(refPrice, PRICE);
  if (!price || !/[1-9]/.test(price))
    refuse(400, wantedAmount(`Write the issue price of a share with at most ${PRICE_PLACES} decimals, such as 1.50`, refPrice, PRICE));
  const { issuer = '', domicile = '', currency = '', nominal = '', shares = '', description = '', lei = '' } = data;
  const id = newListing(database, person, {
    kind: 'share',
    data: { issuer, name: issuer, domicile, currency, nominal, units: shares, description, lei, symbol, isin, refPrice: price },
    more: {
      distribution: holdersOf(database, company.id).map(({ id: holder, name, shares: held, email }) => {
        const owner = memberOfHolder(database, company, { name, email });
        return {
          owner,
          holder,
          name,
          shares: held,
          to: owner === person.id ? 'owner' : owner ? 'securities account' : 'custodial account',
        };
      }),
    },
  });
  nameListing(database, company.id, id);
  changeCompany(database, company.id, { listing: { id, at: new Date().toISOString() } });
}
