// Asking the listing data bank.
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { answersInOrder, api, listingCall, wasRefused } from './request.ts';
import type { ListingBankState } from './rules/listing-records.ts';
import { state, tell } from './state.ts';

const LISTINGS = '/marketplace/api/xchg/listings';

function applyListings(answer: ListingBankState): void {
  state.listings = answer;
  if (answer.open) state.openListing = answer.open;
  tell('listings');
}

const answers = answersInOrder<ListingBankState>(applyListings, () => void loadListings());

export async function loadListings(): Promise<void> {
  if (!state.isSignedIn) {
    state.listings = undefined;
    tell('listings');
    return;
  }
  try {
    await answers.read(() => api<ListingBankState>(LISTINGS));
  } catch (failure) {
    // What is on screen stays, and with it what somebody is writing there.
    if (state.listings && 'mine' in state.listings) return;
    const { message, status } = failure as { message: string; status?: number };
    state.listings = { error: message, status };
    tell('listings');
  }
}

const ids = requestIds();

/** When a listing last changed: by that a step is known which can come again, such as a review after it came back. */
function changedAt(path: string): string | undefined {
  const known = state.listings;
  const id = decodeURIComponent(path.split('/')[1] ?? '');
  return known && 'mine' in known ? [...known.mine, ...known.review].find((one) => one.id === id)?.updatedAt : undefined;
}

/**
 * Asked again where the answer was lost, and carried out once however often it is asked. A new record opens only before whoever still waits
 * for it: the answer names it as `open` then.
 */
export async function changeListings(path: string, body: object = {}, method?: string): Promise<ListingBankState> {
  const named = { path, body, at: changedAt(path) };
  try {
    const before = state.openListing;
    const isThere = stillThere();
    return await answers.write(async () => {
      const answer = await sendOnce(ids, named, (requestId) =>
        listingCall<ListingBankState>(LISTINGS + path, { ...body, requestId }, method),
      );
      const opens = state.openListing === before && (answer.open === before || isThere());
      return opens ? answer : { ...answer, open: undefined };
    });
  } catch (failure) {
    if (wasRefused(failure)) ids.taken(named);
    // A conflict tells of something that is not shown here, such as a decision whose answer was lost.
    if ((failure as { status?: number }).status === 409) await loadListings();
    throw failure;
  }
}
