// The listing data bank's routes: what its keeper, counsel and readers of its documents ask for.
import { inOneStep } from '../base/data/database.ts';
import { forGuests } from '../base/people/access.ts';
import { signedIn } from '../base/people/sessions.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, list, oneOf, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { answeredBefore, once } from '../base/requests/once.ts';
import { page } from '../base/site/pages.ts';
import { documentText } from '../base/words/document-text.ts';
import { composeSheet } from './compose.ts';
import { listingDocument } from './documents.ts';
import { goLive } from './going-live.ts';
import { listingPaperRoutes } from './listing-papers.ts';
import {
  bankState,
  documentsOf,
  keptListing,
  type Listing,
  listingOf,
  newListing,
  noteWritten,
  readsListing,
  reviewListing,
  saveListing,
  submitListing,
  withdrawListing,
} from './listings.ts';
import { administers, registeredOnly } from './members.ts';
import { writePressRelease } from './press-release.ts';

const LISTINGS = '/marketplace/api/xchg/listings';

/** The sheet's values as they were typed; anything but a text is left away. */
function textsOf(data: unknown): Record<string, string> {
  if (!data || typeof data !== 'object' || Array.isArray(data)) return {};
  return Object.fromEntries(Object.entries(data).filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
}

export function listingRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  const answer = (asked: Asked, open?: string): Response =>
    asked.json(bankState(database, asked.get('person'), { admin: administers(asked, platform), open }));
  const own = (asked: Asked): Listing => keptListing(database, asked.get('person'), asked.req.param('id')!);

  for (const path of [LISTINGS, `${LISTINGS}/*`]) app.use(path, registeredOnly(platform, 'Only a registered user lists here.'));
  app.get(LISTINGS, (asked) => {
    const person = asked.get('person');
    const made = answeredBefore<string>(database, person.id, `${LISTINGS} `);
    return asked.json({ ...bankState(database, person, { admin: administers(asked, platform) }), made });
  });
  app.post(LISTINGS, async (asked) => {
    const { kind, data, requestId } = await readFields(asked, { kind: text, data: anything, requestId: text });
    const made = once(asked, platform, requestId, () => newListing(database, asked.get('person'), { kind, data: textsOf(data) }));
    return answer(asked, made);
  });
  app.post(`${LISTINGS}/compose`, async (asked) => {
    const fields = { fileName: text, contentBase64: text, text: textUpTo(60_000), requestId: text };
    const { contentBase64, text: typed, requestId } = await readFields(asked, fields);
    const papers = contentBase64 ? await documentText(new Uint8Array(Buffer.from(contentBase64, 'base64'))) : typed;
    if (!papers?.trim()) return refuse(422, 'No words could be read in these papers');
    const { kind, data, check } = composeSheet(papers);
    const composed = { at: new Date().toISOString(), filled: Object.keys(data).length, check };
    const made = once(asked, platform, requestId, () => newListing(database, asked.get('person'), { kind, data, more: { composed } }));
    return answer(asked, made);
  });
  app.put(`${LISTINGS}/:id`, async (asked) => {
    const { data } = await readFields(asked, { data: anything });
    saveListing(database, own(asked), textsOf(data));
    return answer(asked, asked.req.param('id'));
  });
  listingPaperRoutes(app, platform, LISTINGS, answer);
  app.post(`${LISTINGS}/:id/submit`, async (asked) => {
    const { requestId } = await readFields(asked, { requestId: text });
    once(asked, platform, requestId, () => submitListing(database, own(asked), asked.get('person')));
    return answer(asked);
  });
  app.post(`${LISTINGS}/:id/withdraw`, (asked) => {
    withdrawListing(database, own(asked), asked.get('person'));
    return answer(asked);
  });
  app.post(`${LISTINGS}/:id/live`, async (asked) => {
    const { gateways, requestId } = await readFields(asked, { gateways: list(text), requestId: text });
    const listing = administers(asked, platform) ? listingOf(database, asked.req.param('id')) : own(asked);
    once(asked, platform, requestId, () => {
      goLive(database, listing, asked.get('person'), gateways);
      writePressRelease(database, listingOf(database, listing.id));
    });
    return answer(asked);
  });
  app.post(`${LISTINGS}/:id/review`, async (asked) => {
    // `seen` is the `updatedAt` of what counsel had before them.
    const fields = { action: oneOf('green-light', 'return'), note: textUpTo(2000), seen: optional(text), requestId: text };
    const { requestId, ...decision } = await readFields(asked, fields);
    once(asked, platform, requestId, () => reviewListing(database, asked.get('person'), asked.req.param('id'), decision));
    return answer(asked);
  });
  app.post(`${LISTINGS}/:id/prospectus`, (asked) => {
    noteWritten(database, own(asked), { prospectus: { by: 'Z.U.N.T' } });
    return answer(asked);
  });
  app.post(`${LISTINGS}/:id/press`, (asked) => {
    const listing = own(asked);
    if (listing.status !== 'live') refuse(409, 'The press hears of it once it trades');
    inOneStep(database, () => writePressRelease(database, listing));
    return answer(asked);
  });

  // What trades is public; before that only its keeper and counsel read it.
  app.get('/exchange/listings/:id/documents/:key', forGuests, (asked) => {
    const listing = listingOf(database, asked.req.param('id'));
    const person = signedIn(asked, platform, 'member');
    const mayRead = listing.status === 'live' || (!!person && readsListing(database, person, listing));
    const key = asked.req.param('key');
    if (!mayRead || !documentsOf(listing).some((document) => document.key === key)) refuse(404, 'This listing is not there');
    return page(asked, platform, 'listing-document', listingDocument(listing, key));
  });
}
