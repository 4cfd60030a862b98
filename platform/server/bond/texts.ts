// What the bond page tells investors. All of it is an example.

export const QUESTIONS: [question: string, answer: string][] = [
  [
    'Who is QUORLEN Collateral House?',
    'A lender that finances buildings and turbines and keeps a lien on each of them. It has paid every coupon since its first series in 2014.',
  ],
  [
    'What is the money used for?',
    'For retrofits, heat from the harbour and tidal turbines. Each object is named in the collateral register before its money goes out.',
  ],
  [
    'What happens if a borrower does not pay?',
    'The trustee sells the object behind that loan. Holders of the bond are paid from it before anybody else.',
  ],
  ['When does the bond pay?', 'Twice a year, on the last day of June and of December. The nominal comes back with the last coupon.'],
  ['Can I sell before maturity?', 'Yes. The bond trades on ZUNT XCHG on working days. The price may be above or below what you paid.'],
  [
    'Who checks that the bond is green?',
    'An independent auditor measures the energy that each object saves, and renews the green certificate once a year.',
  ],
];

export const CONDITIONS: { key: string; label: string; clauses: [title: string, text: string][] }[] = [
  {
    key: 'form',
    label: 'Form and status',
    clauses: [
      ['Form', 'The notes are issued as entries in the exchange’s register. Nobody can ask for a printed certificate.'],
      ['Status', 'The notes are direct, senior and secured obligations of the issuer. They rank equally among themselves.'],
      ['Transfer', 'A note passes to its buyer when the trade is entered in the register.'],
    ],
  },
  {
    key: 'interest',
    label: 'Interest',
    clauses: [
      ['Rate', 'Interest accrues on the nominal from the issue date at the fixed rate, by the method 30E/360.'],
      ['Payment', 'Interest is paid in arrears on each coupon date. When that is no working day, it is paid on the next one.'],
      ['Late payment', 'An amount that is paid late bears interest at the fixed rate plus two per cent.'],
    ],
  },
  {
    key: 'redemption',
    label: 'Redemption',
    clauses: [
      ['At maturity', 'Each note is redeemed at its full nominal on the maturity date.'],
      ['Early redemption', 'The issuer may redeem all notes, and not only some, if a change of tax law obliges it to pay more.'],
      ['Purchases', 'The issuer may buy notes on the market. Notes that it bought are cancelled or sold again.'],
    ],
  },
  {
    key: 'collateral',
    label: 'Collateral',
    clauses: [
      ['Security', 'The trustee holds a first lien on every object of the collateral register, for all holders together.'],
      ['Coverage', 'The objects are worth at least 120 per cent of all notes outstanding. They are valued every half year.'],
      ['Exchange of objects', 'An object leaves the register only when another of the same worth has taken its place.'],
    ],
  },
  {
    key: 'default',
    label: 'Default',
    clauses: [
      ['Events', 'A payment that is 14 days late, a coverage below 100 per cent for 60 days, or the issuer’s insolvency.'],
      ['Consequence', 'Holders of a quarter of the notes can then declare all of them due at once.'],
      ['Proceeds', 'What the collateral brings is paid to the trustee’s costs first, then to the holders.'],
    ],
  },
];

export const RISKS: { key: string; label: string; items: [title: string, text: string][] }[] = [
  {
    key: 'issuer',
    label: 'The issuer',
    items: [
      ['Credit', 'The issuer may be unable to pay coupons or the nominal. Investors can lose all that they paid.'],
      ['Concentration', 'Most objects stand in three harbour cities. What harms one city harms much of the collateral.'],
      ['Operations', 'The issuer depends on a few people and systems. Their failure can delay payments.'],
    ],
  },
  {
    key: 'collateral',
    label: 'The collateral',
    items: [
      ['Valuation', 'Buildings and turbines may bring less in a forced sale than their valuation says.'],
      ['Construction', 'Some objects are not finished. Delays and higher costs lower their worth.'],
      ['Weather', 'Storm and flood can damage several objects at once, beyond what insurance covers.'],
    ],
  },
  {
    key: 'market',
    label: 'The market',
    items: [
      ['Interest rates', 'When market rates rise, the price of a bond with a fixed coupon falls.'],
      ['Liquidity', 'There may be no buyer on the day on which you want to sell, or only one at a low price.'],
      ['Currency', 'The bond pays in dollars. For investors who count in another currency its worth moves with the exchange rate.'],
      ['Inflation', 'Coupons are fixed. What they buy may shrink until they are paid.'],
    ],
  },
  {
    key: 'green',
    label: 'Green and legal',
    items: [
      ['Certificate', 'The green certificate can be withdrawn. The bond goes on, but its price may fall.'],
      ['Tax', 'Taxes differ from country to country and may change. The issuer does not make up for them.'],
      ['Law', 'Courts may read a clause in another way than the issuer does.'],
    ],
  },
];

const YEARS = ['2023', '2024', '2025'];
export const FIGURES: { title: string; name: string; heads: string[]; rows: string[][] }[] = [
  {
    title: 'Income, in million dollars',
    name: 'income',
    heads: ['', ...YEARS],
    rows: [
      ['Interest received', '61.2', '68.9', '77.4'],
      ['Interest paid', '−38.4', '−42.1', '−46.8'],
      ['Operating costs', '−9.7', '−10.4', '−11.2'],
      ['Losses on loans', '−1.1', '−0.8', '−0.9'],
      ['Result before tax', '12.0', '15.6', '18.5'],
    ],
  },
  {
    title: 'Balance sheet, in million dollars',
    name: 'balance',
    heads: ['', ...YEARS],
    rows: [
      ['Secured loans', '905', '1,012', '1,140'],
      ['Cash and deposits', '88', '97', '104'],
      ['Notes outstanding', '790', '880', '985'],
      ['Equity', '203', '229', '259'],
      ['Collateral to notes', '131 %', '134 %', '137 %'],
    ],
  },
];
