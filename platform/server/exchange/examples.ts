// The securities of the example market, with their sheets as the data bank keeps them.
const share = (nominal = '1.00') => ({ kind: 'share', nominal });
const fund = { kind: 'fund', issuer: 'HOLVANT Asset Management', sector: 'Real estate', currency: 'EUR' };
const bond = { kind: 'bond', currency: 'EUR', nominal: '1000', couponsPerYear: '2', redemption: '100', dayCount: '30E/360' };

export interface Example {
  symbol: string;
  kind: string;
  /** What it costs today. */
  refPrice: string;
  currency: string;
  units: string;
  /** Anna Berg keeps one, and another member the rest. */
  keeper?: string;
  dividend?: string;
  isHalted?: boolean;
  [field: string]: string | boolean | undefined;
}

/** A house begins in any year: what would be due too soon by then is due later. */
export const dueLater = (day: string): string => `${Math.max(Number(day.slice(0, 4)), new Date().getUTCFullYear() + 2)}${day.slice(4)}`;

export const EXAMPLES: Example[] = [
  {
    symbol: 'OSTR',
    name: 'Ostrelund Robotics',
    issuer: 'Ostrelund Robotics PLC',
    ...share(),
    refPrice: '84.20',
    currency: 'CHF',
    units: '5000000',
    sector: 'Robotics',
    domicile: 'CH',
    isin: 'ZZ0004418827',
    dividend: '1.80',
  },
  {
    symbol: 'HLVT',
    name: 'HOLVANT Group',
    issuer: 'HOLVANT Group PLC',
    ...share(),
    refPrice: '212.40',
    currency: 'EUR',
    units: '12000000',
    sector: 'Finance',
    isin: 'ZZ0004418835',
    dividend: '5.20',
  },
  {
    symbol: 'VELA',
    name: 'Velasund Tidal',
    issuer: 'Velasund Tidal PLC',
    ...share('0.10'),
    refPrice: '17.86',
    currency: 'EUR',
    units: '40000000',
    sector: 'Energy',
    isin: 'ZZ0004418843',
    dividend: '0.42',
  },
  {
    symbol: 'LNTN',
    name: 'Lantern Hotels',
    issuer: 'Lantern Hotels PLC',
    ...share(),
    refPrice: '46.06',
    currency: 'EUR',
    units: '9000000',
    sector: 'Travel',
    isin: 'ZZ0004418850',
    dividend: '1.10',
  },
  {
    symbol: 'QLMK',
    name: 'Quillmark Paper',
    issuer: 'Quillmark Paper PLC',
    ...share(),
    refPrice: '31.72',
    currency: 'EUR',
    units: '7500000',
    sector: 'Materials',
    isin: 'ZZ0004418868',
    dividend: '0.95',
  },
  {
    symbol: 'TMSL',
    name: 'Tamsel Rail',
    issuer: 'Tamsel Rail PLC',
    ...share('5.00'),
    refPrice: '128.90',
    currency: 'CHF',
    units: '6000000',
    sector: 'Transport',
    domicile: 'CH',
    isin: 'ZZ0004418876',
    dividend: '3.30',
  },
  { symbol: 'CITY', name: 'ZUNT City Fund', ...fund, refPrice: '103.20', units: '2500000', isin: 'ZZ0004418884' },
  { symbol: 'HARB', name: 'Harbour Estates Fund', ...fund, refPrice: '97.65', units: '1800000', isin: 'ZZ0004418892' },
  {
    symbol: 'VELA29',
    name: 'Velasund 4.25 % Series 29',
    issuer: 'Velasund Tidal PLC',
    ...bond,
    refPrice: '99.35',
    units: '60000',
    sector: 'Energy',
    couponRate: '4.25',
    maturity: '2029-09-15',
    isin: 'ZZ0004418900',
  },
  {
    symbol: 'HLVT31',
    name: 'HOLVANT 3.75 % Series 31',
    issuer: 'HOLVANT Group PLC',
    ...bond,
    refPrice: '101.10',
    units: '90000',
    sector: 'Finance',
    couponRate: '3.75',
    maturity: '2031-04-30',
    isin: 'ZZ0004418918',
  },
  {
    symbol: 'QCH31',
    name: 'QUORLEN Green Bond',
    issuer: 'QUORLEN Collateral House',
    ...bond,
    currency: 'USD',
    refPrice: '100.40',
    units: '250000',
    sector: 'Real estate',
    couponRate: '5.25',
    maturity: '2031-06-30',
    isin: 'ZZ0005125315',
    cusip: 'Z51253AA1',
  },
  {
    symbol: 'GREEN',
    name: 'Green certificate unit',
    issuer: 'Verdant Labs',
    kind: 'asset',
    refPrice: '12.42',
    currency: 'EUR',
    units: '800000',
    sector: 'Environment',
    network: 'ZUNT Ledger',
    keeper: 'member',
  },
  {
    symbol: 'AURE',
    name: 'Vaulted gold, gram',
    issuer: 'Aurelund Vaults',
    kind: 'commodity',
    refPrice: '118.50',
    currency: 'EUR',
    units: '250000',
    sector: 'Precious metals',
    network: 'ZUNT Ledger',
  },
  {
    symbol: 'NGML',
    name: 'Northgate Mills',
    issuer: 'Northgate Mills PLC',
    ...share(),
    refPrice: '9.40',
    currency: 'EUR',
    units: '3000000',
    sector: 'Food',
    isin: 'ZZ0004418926',
    isHalted: true,
  },
];
