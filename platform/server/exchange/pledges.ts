// Digital assets that the bank takes as collateral, at the market's last price.
import { converted } from '#bank/rules/money.ts';
import type { PledgeableAsset } from '#bank/rules/records.ts';
import { decimal, decimalText, PLACES } from '#exchange/rules/decimal.ts';
import type { ValueOfPledge } from '../bank/cards/pledges.ts';
import { rateOf } from '../bank/rates.ts';
import type { Database } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import { isDigital, priceNow, securityOf, worthOf } from './securities.ts';
import { freeUnits, holdingsOf } from './wallets.ts';

const CENT = 10n ** BigInt(PLACES - 2);

export function valuePledges(database: Database): void {
  const free = (owner: string): PledgeableAsset[] =>
    holdingsOf(database, owner)
      .filter((symbol) => isDigital(securityOf(database, symbol).kind))
      .map((symbol) => ({ symbol, units: decimalText(freeUnits(database, owner, symbol)) }))
      .filter(({ units }) => units !== '0');
  const value: ValueOfPledge = (owner, symbol, units, currency) => {
    const there = free(owner);
    const own = there.find((asset) => asset.symbol === symbol);
    if (!own) {
      const others = there.map((asset) => asset.symbol).join(', ') || 'no digital assets';
      refuse(409, `${symbol} cannot be pledged. The holder’s securities account holds ${others}.`, { field: 'symbol' });
    }
    if (units > decimal(own.units)) refuse(409, `The holder has ${own.units} ${symbol} that are free`, { field: 'units' });
    const security = securityOf(database, symbol);
    const cents = Number(worthOf(security, priceNow(security), units) / CENT);
    return security.currency === currency ? cents : converted(cents, rateOf(security.currency, currency).rate);
  };
  servicesOf(database).pledges = { value, free };
}
