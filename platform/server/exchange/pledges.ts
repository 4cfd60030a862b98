// Crypto that the bank takes as collateral, at the market's last price.
import { converted } from '#bank/rules/money.ts';
import { PLACES } from '#exchange/rules/decimal.ts';
import { type ValueOfPledge, valuePledgesBy } from '../bank/cards/pledges.ts';
import { rateOf } from '../bank/rates.ts';
import type { Database } from '../base/database.ts';
import { refuse } from '../base/refusal.ts';
import { priceNow, securityOf, worthOf } from './securities.ts';
import { freeUnits } from './wallets.ts';

const CENT = 10n ** BigInt(PLACES - 2);

export function valuePledges(database: Database): void {
  const value: ValueOfPledge = (owner, symbol, units, currency) => {
    const security = securityOf(database, symbol);
    if (security.kind !== 'token') refuse(409, `${symbol} is no crypto`, { field: 'symbol' });
    if (units > freeUnits(database, owner, symbol)) refuse(409, `The holder has not so many ${symbol}`, { field: 'units' });
    const cents = Number(worthOf(security, priceNow(security), units) / CENT);
    return security.currency === currency ? cents : converted(cents, rateOf(security.currency, currency).rate);
  };
  valuePledgesBy(database, value);
}
