// An order that somebody hands to the broker, who takes it to the market.
import type { Figure, Side } from './records.ts';

export interface TicketPreview {
  isin: string;
  symbol: string;
  shortName: string;
  /** As the ticket shows it; empty before there is one. */
  account: string;
  /** `percent` for debt. */
  quotedIn: string;
  currency: string;
  /** Of one unit of debt, in hundredths. */
  nominal: Figure;
  securitiesAccount: string;
}

export interface OrderTicket {
  id: string;
  no: string;
  /** Only for the broker. */
  member?: string;
  side: Side;
  symbol: string;
  isin: string;
  shortName: string;
  account: string;
  qty: string;
  /** Empty: at the market. */
  price: string;
  currency: string;
  status: 'sent' | 'executed' | 'rejected' | 'withdrawn';
  reason: string;
  at: string;
  /** What the exchange made of an executed ticket. */
  order?: { status: string; filled: Figure; remaining: Figure; reason: string };
  /** As the bank's screens read it. */
  assetClass: string;
}

/** What the two fields ask for. */
export function ticketLabels(preview: TicketPreview | undefined): { quantity: string; price: string } {
  const isDebt = preview?.quotedIn === 'percent';
  const currency = preview?.currency ?? '';
  return {
    quantity: isDebt ? `Quantity (units of ${currency} ${(Number(preview.nominal) / 100).toLocaleString('en-US')})` : 'Quantity',
    price: `${isDebt ? 'Limit (% of par)' : `Limit (${currency} per unit)`} · empty: at the market`,
  };
}
