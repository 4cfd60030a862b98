// Who can be written to from the active mailbox.
import { api } from '#page/asking/api.ts';
import { showFacesAgain } from '#page/people/avatar.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { showOwnFace } from '../faces/faces.ts';
import { directConversationKey, groupConversationKey } from '../rules/conversations.ts';
import type { DirectoryUser, MessageDirectory } from '../rules/records.ts';
import { state } from '../state.ts';
import { renderChatContacts } from '../the-view.ts';

/** Rejects with nothing changed when it cannot be read. */
export async function loadMessageDirectory(): Promise<void> {
  const { profile } = state;
  if (!profile) return;
  const {
    users = [],
    former = [],
    groups = [],
    avatars = [],
    ownFace = '',
  } = await api<MessageDirectory>(`/api/message-directory?${new URLSearchParams({ profile })}`);
  if (state.profile !== profile) return;
  const others = users.filter(({ id }) => id !== profile);
  state.messageDirectory = former.some(({ id }) => id === state.chatEntry?.profileId) ? others : withOpenMember(others);
  state.formerMembers = former;
  state.messageGroups = groups;
  state.memberAvatars = avatars;
  state.ownFace = ownFace;
  showOwnFace();
  showFacesAgain();
  offerConversations();
  renderChatContacts();
}

/** A shop's seller is in no directory; the talk with them goes on all the same. */
function withOpenMember(users: DirectoryUser[]): DirectoryUser[] {
  const { kind, profileId, name = '' } = state.chatEntry ?? {};
  const isMissing = kind === 'member' && profileId && !users.some(({ id }) => id === profileId);
  return isMissing ? [...users, { id: profileId, name, address: '' }] : users;
}

/** Fills the choice of the conversation. The one that is open stays open while it is still there. */
function offerConversations(): void {
  const select = $('#messageRecipient');
  select.replaceChildren(
    new Option('Select a user or group', ''),
    h(
      'optgroup',
      { label: 'Private users' },
      state.messageDirectory.map(({ id, name, address }) => new Option(address ? `${name} — ${address}` : name, directConversationKey(id))),
    ),
    h(
      'optgroup',
      { label: 'Private groups' },
      state.messageGroups.map(({ id, name }) => new Option(name, groupConversationKey(id))),
    ),
  );
  // Somebody outside the platform stands in no such choice.
  if (state.chatEntry?.kind === 'contact' || state.chatEntry?.kind === 'former') return;
  select.value = state.messageTarget;
  if (select.selectedIndex < 0) select.value = '';
  state.messageTarget = select.value;
}
