// The register's documents of a company: standard texts whose places are filled from its record, by its owner or by the assistant.

import { capitalOf } from '#company/rules/numbers.ts';
import type { CompanyRecord } from '#company/rules/records.ts';
import { europe } from '#company-register/rules/numbers.ts';
import { ASSISTANT, type CompanyPaper, type PaperPlace, type PaperSet } from '#company-register/rules/papers.ts';
import { type Database, row, run } from '../base/data/database.ts';
import { ZONE } from './board.ts';
import { LAW_FIRM } from './state.ts';

export const paperTables = [
  'create table company_paper_fields (company text primary key references companies on delete cascade, fields text not null);',
];

interface Place {
  label: string;
  /** What the register knows of it. */
  known?(company: CompanyRecord): string | undefined;
  /** What the assistant writes there until somebody says otherwise. */
  proposed?(company: CompanyRecord): string;
  /** So many characters its owner may write there. */
  max?: number;
}

const money = (company: CompanyRecord, amount: string | undefined): string | undefined =>
  amount && `${company.data.currency} ${europe(amount)}`;

const PLACES: Record<string, Place> = {
  'Company name': { label: 'The name of the company', known: ({ name }) => name },
  'Register number': { label: 'Its number in the register', known: ({ no }) => no },
  'Registered office': {
    label: 'Where the company has its seat',
    known: ({ data, formation, lawfirm }) =>
      formation && !(lawfirm.receivedAt && data.street)
        ? `${ZONE.address}, ${ZONE.postalCode} ${ZONE.city}`
        : [data.street, data.postalCode, data.city].filter(Boolean).join(', '),
  },
  Purpose: { label: 'What the company does', known: ({ data }) => data.description },
  'Share capital': {
    label: 'What all shares are worth together',
    known: (company) => money(company, capitalOf(company.data.shares ?? '', company.data.nominal ?? '')),
  },
  'Number of shares': { label: 'How many shares there are', known: ({ data }) => data.shares && europe(data.shares) },
  'Nominal value': { label: 'What one share is worth', known: (company) => money(company, company.data.nominal) },
  Shareholders: {
    label: 'Who owns the company',
    // Of thousands the first are named; the corporate report has them all.
    known({ holders, holderCount }) {
      const others = holderCount - holders.length;
      const named = holders.map(({ name, shares }) => `${name} (${europe(shares)})`);
      return [...named, ...(others > 0 ? [`and ${europe(others)} others, as the corporate report lists them`] : [])].join('; ');
    },
  },
  'Managing Board': {
    label: 'Who leads the company',
    known: ({ board }) => board.map(({ name, title }) => `${name}, ${title}`).join('; '),
  },
  Symbol: { label: 'The name under which its shares trade', known: ({ symbol }) => symbol },
  ISIN: { label: 'The number of its shares, once there is one', known: ({ isin }) => isin },
  'Business year': { label: 'When the business year begins and ends', proposed: () => '1 January to 31 December', max: 80 },
  'First meeting': { label: 'The day of the first general meeting', max: 40 },
  'Place of meetings': { label: 'Where the shareholders meet', proposed: () => `${ZONE.city}, or by conference`, max: 120 },
  'Dividend rule': {
    label: 'How much of a profit is paid out',
    proposed: () => 'Half of the profit, once all losses of earlier years are covered',
    max: 500,
  },
  'Use of proceeds': { label: 'What the money of new shareholders is for', max: 500 },
  'Person in charge': { label: 'The person who answers for the company', max: 120 },
  'Phone of the person in charge': { label: 'Where that person is reached', max: 40 },
};

interface Template {
  key: string;
  title: string;
  group: string;
  /** A text's places stand in braces. */
  parts: [heading: string, text: string][];
}

const TEMPLATES: Template[] = [
  {
    key: 'articles',
    title: 'Articles of association',
    group: 'Formation',
    parts: [
      ['Name and seat', 'The company is called {Company name}. Its seat is at {Registered office}.'],
      ['Purpose', '{Purpose}'],
      ['Capital', 'The share capital is {Share capital}, in {Number of shares} shares of {Nominal value} each.'],
      ['Business year', 'The business year runs from {Business year}.'],
      ['Profit', '{Dividend rule}.'],
    ],
  },
  {
    key: 'resolution',
    title: 'Formation resolution',
    group: 'Formation',
    parts: [
      ['Founders', 'The founders of {Company name} take over all shares: {Shareholders}.'],
      ['Managing Board', 'They appoint {Managing Board}.'],
      ['First general meeting', 'The shareholders meet first on {First meeting}, in {Place of meetings}.'],
    ],
  },
  {
    key: 'share-register',
    title: 'Register of shareholders',
    group: 'Shares',
    parts: [
      ['Shares', '{Company name}, {Register number}: {Number of shares} shares of {Nominal value} each.'],
      ['Holders', '{Shareholders}'],
    ],
  },
  {
    key: 'power',
    title: 'Power of attorney for the law firm',
    group: 'Exchange',
    parts: [
      ['Authority', `{Company name}, {Register number}, lets ${LAW_FIRM} file its papers with registers and the exchange.`],
      ['In charge', 'Questions go to {Person in charge}, {Phone of the person in charge}.'],
    ],
  },
  {
    key: 'listing',
    title: 'Application for trading',
    group: 'Exchange',
    parts: [
      ['Application', '{Company name} asks for its shares to be traded on ZUNT XCHG under the symbol {Symbol}, with the ISIN {ISIN}.'],
      ['Use of proceeds', '{Use of proceeds}'],
    ],
  },
];

type Fields = Record<string, string>;

const keyOf = (place: string): string => place.toLowerCase().replaceAll(' ', '-');

function filled(name: string, company: CompanyRecord | undefined, fields: Fields): PaperPlace {
  const { label, known, proposed } = PLACES[name]!;
  const own = fields[keyOf(name)] || (company && known?.(company));
  const value = own || (company && proposed?.(company)) || '';
  return { place: name, label, value, by: own || !value ? '' : ASSISTANT };
}

/** The documents with what is known of a company; without one, their texts with every place open. */
export function papersOf(company?: CompanyRecord, fields: Fields = {}): CompanyPaper[] {
  return TEMPLATES.map(({ key, title, group, parts }) => {
    const written = parts.map(([heading, text]) => ({
      heading,
      pieces: text
        .split(/\{([^}]+)\}/)
        .map((piece, at) => (at % 2 ? filled(piece, company, fields) : piece))
        .filter((piece) => piece !== ''),
    }));
    const places = written.flatMap(({ pieces }) => pieces.filter((piece) => typeof piece !== 'string'));
    const names = [...new Set(places.map(({ place }) => place))];
    return {
      key,
      title,
      group,
      places: names.length,
      open: names.filter((name) => places.some(({ place, value }) => place === name && !value)).length,
      parts: written,
      fields: names
        .filter((name) => PLACES[name]!.max)
        .map((name) => ({ key: keyOf(name), label: PLACES[name]!.label, max: PLACES[name]!.max!, value: fields[keyOf(name)] ?? '' })),
    };
  });
}

const fieldsOf = (database: Database, company: string): Fields =>
  JSON.parse(row<{ fields: string }>(database, 'select fields from company_paper_fields where company = ?', company)?.fields ?? '{}');

export const paperSet = (database: Database, company: CompanyRecord): PaperSet => ({
  papers: papersOf(company, fieldsOf(database, company.id)),
  owner: true,
});

/** Keeps what the owner wrote into the places that are theirs. */
export function keepFields(database: Database, company: string, sent: Record<string, unknown>): void {
  const own = Object.entries(PLACES).flatMap(([name, { max }]) => {
    const value = Object.hasOwn(sent, keyOf(name)) ? sent[keyOf(name)] : undefined;
    return max && typeof value === 'string' ? [[keyOf(name), value.trim().slice(0, max)] as const] : [];
  });
  const fields = JSON.stringify({ ...fieldsOf(database, company), ...Object.fromEntries(own) });
  run(database, 'insert or replace into company_paper_fields values (?, ?)', company, fields);
}
