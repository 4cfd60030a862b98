import { listState } from '#page/list-state.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { state } from '../state.ts';

const READ_AGAIN_MS = 10_000;
let lookedAt = Number.NEGATIVE_INFINITY;

/** Somebody looks for a person: they may have joined since the page was opened. */
export async function meetJoined(): Promise<void> {
  if (performance.now() < lookedAt + READ_AGAIN_MS) return;
  // The answer draws the list anew, which comes by here again.
  lookedAt = Number.POSITIVE_INFINITY;
  await services.messenger?.loadMessageDirectory().catch(() => {});
  lookedAt = performance.now();
}

/** What a search says that found nobody. Whoever stands only in the address book can't be found before that is there. */
export function nobodyFound(): HTMLElement {
  void meetJoined();
  if (state.contactsRead) return listState('Nobody found', 'No name and no address holds these words.', 'i-search');
  if (state.contactsRead === undefined) return h('p', { class: 'chat-list-loading' }, 'Loading contacts…');
  const again = () => services.contacts?.loadContacts();
  return listState('Nobody found', 'Your address book could not be loaded.', 'i-search', again);
}
