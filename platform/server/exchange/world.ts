// What the panel of the world's markets shows, in the words of its provider.
const group = (title: string, ...symbols: [name: string, label: string][]) => ({
  title,
  symbols: symbols.map(([s, d]) => ({ s, d })),
});

export const WORLD = [
  group('Indices', ['INDEX:WORLD', 'World'], ['INDEX:EUROPE', 'Europe'], ['INDEX:AMERICA', 'America'], ['INDEX:ASIA', 'Asia']),
  group('Currencies', ['FX:EURUSD', 'Euro / Dollar'], ['FX:EURCHF', 'Euro / Franc'], ['FX:GBPEUR', 'Pound / Euro']),
  group('Commodities', ['METAL:GOLD', 'Gold'], ['METAL:SILVER', 'Silver'], ['ENERGY:OIL', 'Crude oil'], ['METAL:COPPER', 'Copper']),
];
