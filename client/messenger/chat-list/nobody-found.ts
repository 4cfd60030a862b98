import { listState } from '#page/drawing/list-state.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { state } from '../state.ts';

const READ_AGAIN_MS = 10_000;
/** When everybody was read last; nothing while they are being read. */
let metAt: number | undefined = Number.NEGATIVE_INFINITY;

/** Moves when a search that found nobody may say something else. */
export const nobodyMark = (): string => `${state.contactsRead} ${metAt}`;

/** Somebody looks for a person: they may have joined since the page was opened. */
export async function meetJoined(): Promise<void> {
  if (metAt === undefined || performance.now() < metAt + READ_AGAIN_MS) return;
  metAt = undefined;
  await services.messenger?.loadMessageDirectory().catch(() => {});
  metAt = performance.now();
  services.messenger?.renderChatContacts();
}

/**
 * What a search says that found nobody. Whoever stands only in the address book can't be found before that is there. Each message that comes
 * draws the list anew: only words that are new (`isNew`) are asked for.
 */
export function nobodyFound(isNew: boolean): HTMLElement {
  if (isNew) void meetJoined();
  if (metAt === undefined || state.contactsRead === undefined) return h('p', { class: 'chat-list-loading' }, 'Loading contacts…');
  if (state.contactsRead) return listState('Nobody found', 'No name and no address holds these words.', 'i-search');
  const again = () => services.contacts?.loadContacts();
  return listState('Nobody found', 'Your address book could not be loaded.', 'i-search', again);
}
