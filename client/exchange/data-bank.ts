// Asking the listing data bank.

import { answersInOrder, api, listingCall } from './request.ts';
import type { ListingBankState } from './rules/listing-records.ts';
import { state, tell } from './state.ts';

const LISTINGS = '/marketplace/api/xchg/listings';

export function applyListings(answer: ListingBankState): void {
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

export async function changeListings(path: string, body?: unknown, method?: string): Promise<ListingBankState> {
  try {
    return await answers.write(() => listingCall<ListingBankState>(LISTINGS + path, body, method));
  } catch (failure) {
    // A conflict tells of something that is not shown here, such as a decision whose answer was lost.
    if ((failure as { status?: number }).status === 409) void loadListings();
    throw failure;
  }
}
