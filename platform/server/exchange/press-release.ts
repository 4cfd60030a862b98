// What the press is told of a new listing. An administrator publishes it.

import type { Database } from '../base/data/database.ts';
import { escapeText } from '../base/site/pages.ts';
import { printArticle } from '../press/articles.ts';
import { type Listing, noteWritten } from './listings.ts';

export function writePressRelease(database: Database, listing: Listing): void {
  // One that was written may be public by now.
  if (listing.more.press?.slug) return;
  const { symbol = '', issuer = '', name = '', description } = listing.data;
  const slug = `${symbol.toLowerCase()}-on-zunt-xchg`;
  const paragraphs = [
    description,
    `${issuer || name} trades on ZUNT XCHG under the symbol ${symbol}.`,
    'An example, written from the listing’s sheet.',
  ];
  printArticle(
    database,
    {
      slug,
      category: 'markets',
      headline: `${name || issuer} comes to ZUNT XCHG`,
      dek: `Trading in ${symbol} has begun.`,
      publishedAt: new Date().toISOString(),
      image: '',
      imageCaption: '',
      bodyHtml: paragraphs.map((text) => (text ? `<p>${escapeText(text)}</p>` : '')).join(''),
    },
    false,
  );
  noteWritten(database, listing, { press: { slug } });
}
