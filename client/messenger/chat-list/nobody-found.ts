import { listState } from '#page/list-state.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { state } from '../state.ts';

/** What a search says that found nobody. Whoever stands only in the address book can't be found before that is there. */
export function nobodyFound(): HTMLElement {
  if (state.contactsRead) return listState('Nobody found', 'No name and no address holds these words.', 'i-search');
  if (state.contactsRead === undefined) return h('p', { class: 'chat-list-loading' }, 'Loading contacts…');
  const again = () => services.contacts?.loadContacts();
  return listState('Nobody found', 'Your address book could not be loaded.', 'i-search', again);
}
