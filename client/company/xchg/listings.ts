// The member's listings in the exchange's data bank, read once for all companies of the panel, and each drawn with its next step.
import {
  isEditable,
  type ListingBankState,
  type ListingRecord,
  TYPED_IN_LISTINGS,
  type TypedInListings,
} from '#exchange/rules/listing-records.ts';
import { answerOrder } from '#page/asking/answer-order.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { action, during, full } from '../actions.ts';
import { sendChange } from '../calls.ts';
import { companyNumber } from '../rules/numbers.ts';
import { isViewing, redrawPanel, toggleViewing } from '../section.ts';

const LISTINGS = '/marketplace/api/xchg/listings';

const companyListings = new Map<string, ListingRecord>();
let isLoaded = false;
let isLoading = false;
let isKnown = false;
/** Wanted while another read ran, which may not know of it yet. */
let isWantedAgain = false;
let failed = '';

const order = answerOrder();
const merge = ({ mine }: ListingBankState): void => {
  for (const listing of mine) companyListings.set(listing.id, listing);
  isKnown = true;
};
/** Whether they were ever read. */
export const areListingsKnown = (): boolean => isKnown;

export const listingOf = (id: string): ListingRecord | undefined => companyListings.get(id);
export const debtOf = (company: string): ListingRecord[] => [...companyListings.values()].filter((one) => one.debtOf === company).reverse();

// Counsel decides elsewhere.
addEventListener('focus', () => isLoaded && readListingsAgain());

/** Reads them when they were not read yet. */
export const wantListings = (): void => void (!isLoaded && !failed && loadCompanyListings());

const missed = new Set<string>();
/** The same for one that may have been added since: its answer was lost, or another window made it. */
export function wantListing(id: string): void {
  if (isLoaded && !companyListings.has(id) && !missed.has(id)) {
    missed.add(id);
    readListingsAgain();
  } else wantListings();
}

/** For when something was added. */
export function readListingsAgain(): void {
  isLoaded = false;
  failed = '';
  if (isLoading) isWantedAgain = true;
  else void loadCompanyListings();
}

async function loadCompanyListings(): Promise<void> {
  if (isLoading) return;
  isLoading = true;
  const isWanted = order.read();
  try {
    const answer = await api<ListingBankState>(LISTINGS);
    if (isWanted()) merge(answer);
    isLoaded = true;
    failed = '';
  } catch (failure) {
    failed = (failure as Error).message;
    toast(failed, 'error');
  }
  isLoading = false;
  if (isWantedAgain) {
    isWantedAgain = false;
    readListingsAgain();
  }
  redrawPanel();
}

/** Why they could not be read, with the way to try again. */
export function listingsTrouble(): { node: HTMLElement; show(): boolean } {
  const why = h('p', { class: 'company-note company-returned' });
  const node = h('div', { class: 'company-actions', hidden: true }, why, action('Try again', readListingsAgain));
  return {
    node,
    show() {
      why.textContent = failed;
      node.hidden = !failed;
      return !!failed;
    },
  };
}

const typedInListings = typedWords<TypedInListings>(TYPED_IN_LISTINGS);

/** What was written in its sheet at the exchange and not saved there counts as well. */
async function saveSheet(id: string, address: string): Promise<void> {
  const typed = typedInListings.get()?.[id];
  if (!typed) return;
  await sendChange(address, { data: typed.fields }, 'PUT');
  // Somebody may have written on meanwhile, in this sheet or another.
  const { [id]: now, ...others } = typedInListings.get() ?? {};
  if (JSON.stringify(now) === JSON.stringify(typed)) typedInListings.keep(others);
}

async function companyXchg({ id, status, updatedAt }: ListingRecord, path: string, body: object, done: string): Promise<void> {
  const ended = order.write();
  const address = `${LISTINGS}/${encodeURIComponent(id)}`;
  try {
    if (isEditable(status)) await saveSheet(id, address);
    const same = JSON.stringify([body, updatedAt]);
    merge(await sendChange<ListingBankState>(`${address}/${path}`, body, 'POST', same));
    if (ended(true)) readListingsAgain();
    toast(done);
  } catch (failure) {
    ended(false);
    toast((failure as Error).message, 'error');
    // Perhaps it was done, or somebody else has decided.
    readListingsAgain();
  }
  redrawPanel();
}

/** A listing's sheet is written at the exchange alone: in a window of its own, or where there is none by the link. */
function sheetLink(listing: string): HTMLElement {
  const sheet = { tab: 'list', listing };
  const onclick = (press: Event): void => {
    if (openOwnWindow('xchg', sheet, listing)) press.preventDefault();
  };
  return h('a', { class: 'button', href: `/exchange/market?${new URLSearchParams(sheet)}`, target: '_blank', onclick }, 'Change the sheet');
}

const PLACES: Record<string, string> = {
  owner: 'kept by the owner',
  'securities account': 'credited to their securities account',
};

function documentLine({ id, prospectus, updatedAt }: ListingRecord, { key, title, href }: ListingRecord['documents'][number]): HTMLElement {
  const viewer = `listing:${id}:${key}`;
  const isOpen = isViewing(viewer);
  const writer = key === 'prospectus' && prospectus ? ` · ${prospectus.by === 'Z.U.N.T' ? 'written by Z.U.N.T' : 'standard outline'}` : '';
  return h(
    'div',
    { class: `company-document${isOpen ? ' is-open' : ''}` },
    h('span', {}, title + writer),
    h(
      'button',
      {
        class: 'text-button',
        type: 'button',
        'aria-expanded': String(isOpen),
        onclick: (event: Event) => toggleViewing(viewer, event.currentTarget as HTMLElement),
      },
      isOpen ? 'Close' : 'View',
    ),
    // A page to read: without scripts no assistant stands in it. It says something else once the listing has changed.
    isOpen && h('iframe', { class: 'company-viewer', src: href, title, sandbox: 'allow-same-origin allow-popups', 'data-key': updatedAt }),
  );
}

/** Changes whenever the listing must be drawn anew. */
export const listingMark = (listing: ListingRecord): string =>
  JSON.stringify([listing, listing.documents.map(({ key }) => isViewing(`listing:${listing.id}:${key}`))]);

/** A row that is there stays, and with it the button that was pressed. */
export function drawListing(listing: ListingRecord, old?: HTMLElement): HTMLElement {
  const row = listingRow(listing);
  return old ? fill(old, ...row.childNodes) : row;
}

function listingRow(listing: ListingRecord): HTMLElement {
  const { data, status, statusLabel, liveAt, history, documents, distribution = [], press } = listing;
  const step = (label: string, path: string, done: string, body: object = {}): HTMLElement =>
    action(label, (button) => during(button, () => companyXchg(listing, path, body, done)));
  const returned = status === 'returned' && history.findLast((event) => event.action === 'returned')?.note;
  const steps = [
    ...(isEditable(status)
      ? [
          sheetLink(listing.id),
          step('Write the prospectus again', 'prospectus', 'Prospectus written'),
          step('Send to counsel', 'submit', 'With counsel'),
        ]
      : []),
    ...(status === 'approved' ? [step('Go live', 'live', 'Live on ZUNT XCHG', { gateways: ['zunt'] })] : []),
    ...(press?.pending && !press.slug ? [step('Write the press release again', 'press', 'Press release written')] : []),
  ];
  return h(
    'article',
    { class: 'company-listing' },
    h('p', {}, h('strong', {}, data.symbol ?? ''), ` ${statusLabel}${liveAt ? ` · ${full(liveAt)}` : ''}`),
    returned && h('p', { class: 'company-note company-returned' }, returned),
    documents.map((document) => documentLine(listing, document)),
    distribution.length > 0 &&
      h(
        'ul',
        { class: 'company-lines' },
        distribution.map(({ name, shares, to }) =>
          h('li', {}, `${name} ${companyNumber(shares)} · ${PLACES[to] ?? 'in the custodial account until they register'}`),
        ),
      ),
    press?.slug && h('p', { class: 'company-note' }, 'Press release in ZUNT Press, for the administrator to publish.'),
    // A step is taken for the listing as it stood when its button was made.
    steps.length > 0 && h('div', { class: 'company-actions', dataset: { key: `steps ${listing.updatedAt}` } }, steps),
  );
}
