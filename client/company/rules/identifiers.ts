/** The codes by which a company's security is known: field, name and length. */
export const IDENTIFIERS = [
  ['isin', 'ISIN', 12],
  ['cusip', 'CUSIP', 9],
  ['commonCode', 'Common Code', 9],
  ['wkn', 'WKN', 6],
] as const;
