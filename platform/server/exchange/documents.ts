// A listing's documents, drawn from its sheet.
import { qty } from '#exchange/rules/values.ts';
import { escapeText } from '../base/site/pages.ts';
import type { Listing } from './listings.ts';
import { DOCUMENTS, derived, kindLabel, labelOf, STATUSES, TEMPLATES } from './templates.ts';

/** Plain figures get their groups; other words stay as they are. */
const readable = (value: string): string => (/^\d+(?:\.\d+)?$/.test(value) ? qty(value) : value);

const LEGAL: Record<string, (data: Record<string, string>) => [title: string, text: string][]> = {
  prospectus: ({ issuer = '', name = '', description, useOfProceeds }) => [
    ['The security', description || `${issuer} brings ${name} to ZUNT XCHG.`],
    ['Use of proceeds', useOfProceeds || `${issuer} uses the proceeds for its business.`],
    ['Risks', 'The price can fall as well as rise. An investor can lose all that was paid. Past prices say nothing about those to come.'],
    ['Trading', 'Orders are matched by price, then by time. Trading can be halted.'],
  ],
  articles: ({ issuer = '', units = '' }) => [
    ['Rights', `Each of the ${readable(units)} units carries the same rights. They pass with the unit.`],
    ['The record', `${issuer} keeps the record of the holders with ZUNT XCHG.`],
  ],
  'final-terms': ({ redemption = '100', maturity = '' }) => [
    ['Redemption', `Each unit is redeemed at ${redemption || '100'} % of its denomination on ${maturity}.`],
  ],
};

const FIGURES = ['int', 'decimal', 'amount'];

/** Which of its sheet's sections each document repeats. */
const SECTIONS: Record<string, string[]> = {
  prospectus: ['Security', 'Terms', 'Ledger', 'Issuer'],
  articles: ['Issuer'],
  'final-terms': ['Security', 'Terms'],
};

export function listingDocument(
  { kind, status, data, history, more }: Listing,
  key: string,
): { words: Record<string, string>; part: string } {
  const values = { ...derived(kind, data), ...data };
  const facts = TEMPLATES[kind]!.filter(({ title }) => SECTIONS[key]!.includes(title)).map(({ title, fields }) => {
    const rows = fields
      .filter((field) => values[field.key])
      .map(
        (field) =>
          `<dt>${escapeText(field.label)}</dt><dd>${escapeText(FIGURES.includes(field.type) ? readable(values[field.key]!) : values[field.key]!)}</dd>`,
      );
    return `<section><h2>${escapeText(title)}</h2><dl>${rows.join('')}</dl></section>`;
  });
  const texts = LEGAL[key]!(data).map(([title, text]) => `<section><h2>${escapeText(title)}</h2><p>${escapeText(text)}</p></section>`);
  const counsel = more.greenLight ? ` · green light by ${more.greenLight.name}` : '';
  return {
    words: {
      title: labelOf(DOCUMENTS, key),
      symbol: data.symbol || 'no symbol yet',
      name: data.name || kindLabel(kind),
      kind: kindLabel(kind),
      status: labelOf(STATUSES, status),
      foot: `An example, written from the listing’s sheet of ${history.at(-1)?.at.slice(0, 10)}${counsel}.`,
    },
    part: [...facts, ...texts].join('\n'),
  };
}
