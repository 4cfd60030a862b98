// The markets outside that the trading workspace and the Chart tab show, in the words of their provider.
import type { ChartSymbol } from '#exchange/rules/bond.ts';
import type { TradingData } from '#exchange/rules/exchange-hours.ts';

const quoted = (...symbols: [name: string, title: string][]) => symbols.map(([proName, title]) => ({ proName, title }));
const tab = (title: string, ...symbols: [name: string, label: string][]) => ({ title, symbols: symbols.map(([s, d]) => ({ s, d })) });
const hours = (key: string, tz: string, open: string, close: string) => ({ key, tz, open, close });

export const TRADING: TradingData = {
  tape: quoted(
    ['METAL:GOLD', 'Gold'],
    ['METAL:SILVER', 'Silver'],
    ['FX:EURUSD', 'EUR/USD'],
    ['FX:USDCHF', 'USD/CHF'],
    ['ENERGY:OIL', 'Crude oil'],
    ['METAL:COPPER', 'Copper'],
    ['ENERGY:GAS', 'Natural gas'],
    ['FARM:WHEAT', 'Wheat'],
  ),
  watchlist: ['METAL:GOLD', 'FX:EURUSD', 'INDEX:WORLD', 'INDEX:EUROPE', 'ENERGY:OIL', 'CRYPTO:BTCUSD', 'CRYPTO:ETHUSD'],
  crypto: [
    tab('Coins', ['CRYPTO:BTCUSD', 'Bitcoin'], ['CRYPTO:ETHUSD', 'Ethereum'], ['CRYPTO:SOLUSD', 'Solana'], ['CRYPTO:XRPUSD', 'XRP']),
    tab('Against euro', ['CRYPTO:BTCEUR', 'Bitcoin'], ['CRYPTO:ETHEUR', 'Ethereum']),
  ],
  markets: [
    tab('Indices', ['INDEX:WORLD', 'World'], ['INDEX:EUROPE', 'Europe'], ['INDEX:AMERICA', 'America'], ['INDEX:ASIA', 'Asia']),
    tab('Bonds', ['RATE:US10Y', 'United States, 10 years'], ['RATE:DE10Y', 'Germany, 10 years'], ['RATE:CH10Y', 'Switzerland, 10 years']),
    tab('Commodities', ['METAL:GOLD', 'Gold'], ['ENERGY:OIL', 'Crude oil'], ['FARM:WHEAT', 'Wheat']),
  ],
  exchanges: [
    hours('vienna', 'Europe/Vienna', '08:55', '17:35'),
    hours('london', 'Europe/London', '08:00', '16:30'),
    hours('zurich', 'Europe/Zurich', '09:00', '17:30'),
    hours('new-york', 'America/New_York', '09:30', '16:00'),
    hours('tokyo', 'Asia/Tokyo', '09:00', '15:30'),
    hours('sydney', 'Australia/Sydney', '10:00', '16:00'),
    { ...hours('crypto', 'UTC', '00:00', '24:00'), always: true },
  ],
};

export const CHART_SYMBOLS: ChartSymbol[] = [
  {
    key: 'us10y',
    symbol: 'RATE:US10Y',
    note: 'What the United States pays for ten years. When it rises, prices of bonds with a fixed coupon fall.',
  },
  { key: 'green', symbol: 'INDEX:GREENBONDS', note: 'Green bonds of many issuers, in dollars.' },
  { key: 'eurusd', symbol: 'FX:EURUSD', note: 'Dollars for one euro: for investors who count in euros.' },
];
