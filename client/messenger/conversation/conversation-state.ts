// What stands in the place of the messages while there are none.
import { listState } from '#page/drawing/list-state.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';

const said = {
  loading: () => h('p', {}, 'Loading messages…'),
  empty: () => listState('No messages yet', 'What you write comes first.', 'i-message-square'),
  // What goes out by mail, WhatsApp or SMS stands there alone.
  outside: () => listState('No invitations yet', 'What you write goes to their phone or email.', 'i-message-square'),
  closed: () => listState('Choose a chat', 'Its messages will be here.', 'i-message-square'),
  failed: (again?: () => unknown) => listState('No messages to show', 'They could not be loaded.', 'i-message-square', again),
};

/** Says why there are no messages; with nothing to say, they are there. */
export function showConversationState(why?: keyof typeof said, again?: () => unknown): void {
  $('#conversationState').replaceChildren(...(why ? [said[why](again)] : []));
}
