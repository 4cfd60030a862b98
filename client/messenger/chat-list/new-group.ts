import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { openConversation } from '../choose-chat.ts';
import { loadTeamMessages } from '../conversation/read.ts';
import { $ } from '../dom.ts';
import { groupConversationKey } from '../rules/conversations.ts';
import type { GroupAnswer } from '../rules/records.ts';
import { state } from '../state.ts';
import { loadMessageDirectory } from './directory.ts';

const groups = requestIds();

/** Asks who belongs to a new private group, and opens it unless its person is at something else by then. */
export async function createMessageGroup(): Promise<void> {
  const { profile } = state;
  const name = prompt('Private group name')?.trim();
  if (!name) return;
  const typed = prompt('Enter the email addresses of group members, separated by commas')?.trim();
  if (!typed) return;
  const addresses = new Set(
    typed
      .split(',')
      .map((address) => address.trim().toLowerCase())
      .filter(Boolean),
  );
  const memberProfileIds = state.messageDirectory.filter(({ address }) => addresses.has(address.toLowerCase())).map(({ id }) => id);
  if (memberProfileIds.length !== addresses.size) {
    toast('One or more email addresses are not authorised Z.U.N.T users', 'error');
    return;
  }
  const isAwaited = untouched();
  const wanted = { profile, name, memberProfileIds };
  const { group } = await sendOnce(groups, wanted, (requestId) =>
    api<GroupAnswer>('/api/message-groups', { method: 'POST', body: JSON.stringify({ ...wanted, requestId }) }),
  );
  await loadMessageDirectory();
  if (state.profile !== profile) return;
  toast('Private group created');
  // Whoever writes by now goes on in their own chat, and finds the group among the others.
  if (!isAwaited()) return;
  const key = groupConversationKey(group.id);
  openConversation(key);
  $('#messageRecipient').value = key;
  await loadTeamMessages();
}
