// The facts of a security, as pairs of label and value.
import type { InstrumentFeed } from './records.ts';
import { capitalised, fmt, qty } from './values.ts';

type Fact = [label: string, value: string];

const range = (low: unknown, high: unknown): string => (low ? `${fmt(low as string)} – ${fmt(high as string)}` : '—');
const quote = (price: unknown, units: unknown): string => (price ? `${fmt(price as string)} × ${qty(units as string)}` : '—');

function bankFacts({ instrument, summary }: InstrumentFeed, isDebt: boolean): Fact[] {
  const facts: Fact[] = [
    ['DEZEZir bid', quote(summary.bid, summary.bidQty)],
    ['DEZEZir ask', quote(summary.ask, summary.askQty)],
    ['Recent traded units', qty(summary.volume)],
    ['Chart coverage', 'Latest 100 DEZEZir trades'],
    ['Issued Units', qty(instrument.units)],
  ];
  if (!isDebt) return facts;
  return [
    ...facts,
    ['Coupon', `${fmt(instrument.couponRate)}%`],
    ['Maturity', instrument.maturity ?? ''],
    ['Denomination', `${fmt(instrument.nominal)} ${instrument.currency}`],
  ];
}

function marketFacts({ instrument, summary }: InstrumentFeed, isDebt: boolean): Fact[] {
  const { currency } = instrument;
  const facts: Fact[] = [
    ['Previous Close', fmt(summary.prevClose)],
    ['Open', fmt(summary.open)],
    ['Bid', quote(summary.bid, summary.bidQty)],
    ['Ask', quote(summary.ask, summary.askQty)],
    ["Day's Range", range(summary.dayLow, summary.dayHigh)],
    ['52 Week Range', range(summary.yearLow, summary.yearHigh)],
    ['Volume', qty(summary.volume)],
    ['Avg. Volume', qty(summary.avgVolume)],
    ['Market Cap', `${fmt(summary.marketCap, 0, 0)} ${currency}`],
    ['Issued Units', qty(instrument.units)],
  ];
  if (isDebt) {
    return [
      ...facts,
      ['Coupon', `${fmt(instrument.couponRate)}% · ${instrument.couponsPerYear ?? 0}×/yr`],
      ['Next Coupon', summary.nextCoupon || '—'],
      ['Maturity', instrument.maturity ?? ''],
      ['Accrued / Unit', `${fmt(summary.accrued)} ${currency}`],
      ['Current Yield', summary.currentYield ? `${fmt(summary.currentYield)}%` : '—'],
      ['Nominal', `${fmt(instrument.nominal)} ${currency}`],
      ['Redemption', `${fmt(instrument.redemption)}%`],
      ['Day Count', instrument.dayCount ?? ''],
    ];
  }
  const yielding = summary.dividendYield ? ` (${fmt(summary.dividendYield, 2, 2)}%)` : '';
  return [
    ...facts,
    ['Forward Dividend & Yield', summary.dividend ? `${fmt(summary.dividend)} ${currency}${yielding}` : '—'],
    ['Ex-Dividend Date', summary.exDividend || '—'],
  ];
}

export function factsOf(feed: InstrumentFeed, { isDebt, isBanked }: { isDebt: boolean; isBanked: boolean }): Fact[] {
  const { instrument, actions } = feed;
  const facts = isBanked ? bankFacts(feed, isDebt) : marketFacts(feed, isDebt);
  const further: [label: string, value: string | undefined][] = [
    ['ISIN', instrument.isin],
    ['Spot Ravav', instrument.spot ? `${fmt(instrument.spot)} ${instrument.currency}` : ''],
    ['Network', instrument.network],
    ['Contract / Hash', instrument.contract],
    ['CFI', instrument.cfi],
    ['Domicile', instrument.domicile],
    ['Sector', instrument.sector],
  ];
  for (const [label, value] of further) if (value) facts.push([label, value]);
  const latest = isBanked ? undefined : actions?.at(-1);
  if (latest) facts.push(['Corporate Action', `${capitalised(latest.kind)} · ${latest.date} · ${latest.status}`]);
  return facts;
}
