// What belongs to a security's sheet besides its fields: registration papers, a currency's icon, and the contracts that Z.U.N.T drafts.
import { isEditable } from '#exchange/rules/listing-records.ts';
import { newId } from '#page/rules/new-id.ts';
import { barePicture } from '../base/files/bare-picture.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { upTo } from '../base/people/access.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { oneOf, optional, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { documentText } from '../base/words/document-text.ts';
import { type KeptPaper, keptListing, type Listing, listingOf, newListing, noteWritten, readsListing } from './listings.ts';
import { administers } from './members.ts';
import { TEMPLATES } from './templates.ts';

const PAPERS = 'listing-papers';
const MOST_PAPERS = 30;
const LARGEST = 15 * 1024 * 1024;
const LARGEST_ICON = 2 * 1024 * 1024;
/** Such a file in letters and digits. */
const written = (bytes: number) => upTo(Math.ceil(bytes * 1.4));

export function listingPaperRoutes(app: App, platform: Platform, address: string, answer: (asked: Asked, open?: string) => Response): void {
  const { database, settings } = platform;
  const own = (asked: Asked): Listing => keptListing(database, asked.get('person'), asked.req.param('id')!);
  const editable = (asked: Asked): Listing => {
    const listing = own(asked);
    return isEditable(listing.status) ? listing : refuse(409, 'This listing can no longer be changed');
  };
  const readable = (asked: Asked): Listing => {
    const listing = listingOf(database, asked.req.param('id')!);
    const person = asked.get('person');
    return readsListing(database, person, listing) || administers(asked, platform) ? listing : refuse(404, 'This listing is not there');
  };

  app.post(`${address}/:id/files`, written(LARGEST), async (asked) => {
    editable(asked);
    const { group, name, contentBase64 } = await readFields(asked, {
      group: oneOf('company', 'security'),
      name: textUpTo(200),
      contentBase64: text,
    });
    const bytes = Buffer.from(contentBase64, 'base64');
    if (bytes.subarray(0, 5).toString('latin1') !== '%PDF-') refuse(415, `${name} is not a PDF`);
    if (bytes.length > LARGEST) refuse(413, 'At most 15 MB per PDF');
    const digest = keepBytes(settings, PAPERS, bytes);
    const { more, ...listing } = editable(asked);
    const files = more.files ?? [];
    // The same document comes again when its answer was lost.
    if (files.some((file) => file.group === group && file.digest === digest)) return answer(asked, listing.id);
    if (files.length >= MOST_PAPERS) refuse(409, `At most ${MOST_PAPERS} documents`);
    noteWritten(database, { ...listing, more }, { files: [...files, { id: newId(), group, name: name || 'Document.pdf', digest }] });
    return answer(asked, listing.id);
  });
  app.delete(`${address}/:id/files/:file`, (asked) => {
    if (!administers(asked, platform)) refuse(403, 'Only an administrator removes documents.');
    const listing = editable(asked);
    noteWritten(database, listing, { files: (listing.more.files ?? []).filter(({ id }) => id !== asked.req.param('file')) });
    return answer(asked, listing.id);
  });
  app.get(`${address}/:id/files/:file`, (asked) => {
    const found =
      readable(asked).more.files?.find(({ id }) => id === asked.req.param('file')) ?? refuse(404, 'This document is no longer here.');
    return answerFile(asked, keptFile(settings, PAPERS, found.digest), { ...found, type: 'application/pdf' });
  });

  app.post(`${address}/:id/icon`, written(LARGEST_ICON), async (asked) => {
    const { contentBase64 } = await readFields(asked, { contentBase64: text });
    const bytes = Buffer.from(contentBase64, 'base64');
    const head = bytes.subarray(0, 4).toString('latin1');
    const type = head === '\x89PNG' ? 'image/png' : head === 'GIF8' ? 'image/gif' : refuse(415, 'Choose a PNG or GIF');
    if (bytes.length > LARGEST_ICON) refuse(413, 'At most 2 MB for the icon');
    // Everybody who trades sees it.
    const bare = await barePicture(bytes, type).catch(() => bytes);
    const listing = editable(asked);
    noteWritten(database, listing, { icon: { digest: keepBytes(settings, PAPERS, bare), type } });
    return answer(asked, listing.id);
  });
  app.get(`${address}/:id/icon`, (asked) => {
    const { icon } = readable(asked).more;
    if (!icon) return refuse(404, 'There is no icon yet.');
    return answerFile(asked, keptFile(settings, PAPERS, icon.digest), { ...icon, name: 'icon' });
  });

  app.post(`${address}/:id/contract`, (asked) => {
    const listing = editable(asked);
    noteWritten(database, listing, { contract: { by: 'Z.U.N.T', at: new Date().toISOString(), ...smartContract(listing.data) } });
    return answer(asked, listing.id);
  });
  app.get(`${address}/:id/contract`, (asked) => {
    const { terms, code } = readable(asked).more.contract ?? refuse(404, 'The smart contract is not drafted yet.');
    return asked.json({ terms, code });
  });

  app.post(`${address}/:id/delivery-contract`, written(5 * 1024 * 1024), async (asked) => {
    editable(asked);
    const { product } = await readFields(asked, { product: optional(record({ fileName: textUpTo(250), contentBase64: text })) });
    const words = product && (await documentText(new Uint8Array(Buffer.from(product.contentBase64, 'base64'))));
    if (product && !words?.trim()) refuse(422, 'No words could be read in the product document');
    const listing = editable(asked);
    const contract = { by: words ? 'Z.U.N.T' : '', at: new Date().toISOString(), text: deliveryContract(listing.data, words) };
    noteWritten(database, listing, { delivery: contract });
    return answer(asked, listing.id);
  });
  app.get(`${address}/:id/delivery-contract`, (asked) => {
    const { text: words } = readable(asked).more.delivery ?? refuse(404, 'The delivery contract is not written yet.');
    return asked.json({ text: words });
  });

  app.post(`${address}/:id/duplicate`, async (asked) => {
    const { kind, requestId } = await readFields(asked, { kind: text, requestId: text });
    const { data, more } = own(asked);
    // What tells of the company goes along; the new security has its own identifiers.
    const issuer = (TEMPLATES[kind] ?? []).filter(({ title }) => title === 'Issuer').flatMap(({ fields }) => fields.map(({ key }) => key));
    const files: KeptPaper[] = (more.files ?? []).filter(({ group }) => group === 'company');
    const made = once(asked, platform, requestId, () =>
      newListing(database, asked.get('person'), {
        kind,
        data: Object.fromEntries(issuer.filter((key) => data[key]).map((key) => [key, data[key]!])),
        more: files.length > 0 ? { files } : {},
      }),
    );
    return answer(asked, made);
  });
}

/** An example of what a language model would draft from the sheet. It is never deployed. */
function smartContract({ name, symbol, units, issuer }: Record<string, string>): {
  terms: string;
  code: string;
} {
  const word = symbol?.replace(/\W/g, '') || 'X';
  return {
    terms: `${name || 'Security'} (${symbol || word}) · issued by ${issuer || 'the issuer'}\n${units || '0'} units exist from the day of issue. They pass with every transfer that the register confirms. (example draft, not deployed)`,
    code: `contract ${word} {\n  string public constant name = ${JSON.stringify(name || 'Security')};\n  uint256 public constant units = ${units?.replace(/\D/g, '') || '0'};\n  mapping(address => uint256) public balanceOf;\n\n  constructor(address keeper) {\n    balanceOf[keeper] = units;\n  }\n}`,
  };
}

function deliveryContract({ name, issuer, units }: Record<string, string>, product?: string): string {
  const about = product?.trim().replace(/\s+/g, ' ').slice(0, 600);
  return [
    'PROGRAMMED DELIVERY CONTRACT (example draft)',
    `1. ${issuer || 'The seller'} delivers ${name || 'the goods'}${units && `, ${units} units in all,`} to whoever holds the units on the day of delivery.`,
    '2. Delivery is due once the price is paid. Both happen in one step, or neither does.',
    '3. What is delivered late earns the holder the agreed interest for every day.',
    ...(about ? [`4. The goods, as their document describes them: ${about}`] : []),
  ].join('\n\n');
}
