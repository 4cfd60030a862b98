// Reading the open conversation and having it drawn. Reads overtake each other on a bad line; what was asked for first is never drawn
// over what was asked for later.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { loadMessageDirectory } from '../chat-list/directory.ts';
import { loadMeetingInvitations } from '../invitations/invitations.ts';
import { type ChatPlace, chatPlace, openTarget, placeQuery } from '../place.ts';
import { groupConversationKey } from '../rules/conversations.ts';
import { messageMarks } from '../rules/message-marks.ts';
import type { ChatMessage, ChatPage } from '../rules/records.ts';
import { state } from '../state.ts';
import { drawnView, messagesWindow, renderChatContacts } from '../the-view.ts';
import { showConversationState } from './conversation-state.ts';

/** What stands on screen. Until a conversation that was opened is drawn for the first time, its marks are those of none. */
interface Drawn {
  messages: readonly ChatMessage[];
  more: boolean;
  lastId: string;
  marks: string;
}
const nothing: Drawn = { messages: [], more: false, lastId: '', marks: 'not drawn' };
let drawn = nothing;
/** Counts reads; those up to `late` come too late. */
let reads = 0;
let late = 0;

export const drawnConversation = (): Drawn => drawn;

/** Another chat is open from now on. */
export function forgetDrawn(): void {
  drawn = nothing;
  late = reads;
  showConversationState(openTarget() ? 'loading' : undefined);
}

interface Read {
  /** Its answer is neither late nor for another conversation. */
  isWanted(): boolean;
  /** Its answer is drawn; what was asked for before comes too late from now on. */
  accept(): void;
}

export function beginRead(place: ChatPlace): Read {
  reads += 1;
  const mine = reads;
  return {
    isWanted: () => mine > late && place.isOpen(),
    accept() {
      late = mine - 1;
    },
  };
}

export async function renderTeamMessages(messages: readonly ChatMessage[], page?: ChatPage): Promise<void> {
  const more = !!page?.more;
  drawn = { messages, more, lastId: messages.at(-1)?.id ?? '', marks: messageMarks(messages) };
  const showing = drawn;
  try {
    const view = await messagesWindow();
    // Loading the view took a while, and something newer is to be drawn.
    if (drawn !== showing) return;
    view.renderConversation(messages, { more });
    const why = state.chatEntry?.kind === 'contact' ? 'outside' : state.messageTarget ? 'empty' : 'closed';
    showConversationState(messages.length > 0 ? undefined : why);
    if (page) view.showStatus(page);
  } catch (failure) {
    toast('Messages could not be shown. Refresh to try again.', 'error');
    reportError(failure);
  }
}

/** Somebody may have brought others into the open group. */
export function takeMembers({ target }: ChatPlace, { memberProfileIds }: ChatPage): void {
  const group = state.messageGroups.find(({ id }) => groupConversationKey(id) === target);
  if (!group || !memberProfileIds || group.memberProfileIds.join() === memberProfileIds.join()) return;
  state.messageGroups = state.messageGroups.map((one) => (one === group ? { ...group, memberProfileIds } : one));
  renderChatContacts();
}

/** Loads the open conversation and draws it; shows its own failure. */
export async function loadTeamMessages(): Promise<void> {
  if (!state.profile) return;
  let read = beginRead(chatPlace());
  try {
    if (state.messageDirectory.length === 0 && state.messageGroups.length === 0) {
      await loadMessageDirectory();
      read = beginRead(chatPlace());
    }
    // Somebody outside the platform has no conversation on the server.
    if (state.chatEntry?.kind === 'contact') return;
    const place = chatPlace();
    const page = place.target ? await api<ChatPage>(`/api/messages?${placeQuery(place)}`) : undefined;
    if (!read.isWanted()) return;
    // One that came since the page began is drawn with its answers.
    if (page?.messages?.some(({ invitation }) => invitation && !state.meetingInvitations.has(invitation.id))) {
      await loadMeetingInvitations();
      if (!read.isWanted()) return;
    }
    read.accept();
    if (page) takeMembers(place, page);
    await renderTeamMessages(page?.messages ?? [], page);
  } catch (failure) {
    if (!read.isWanted()) return;
    toast((failure as Error).message, 'error');
    // Nothing is waited for any more.
    if (drawn !== nothing) return;
    drawnView()?.renderConversation([]);
    showConversationState('failed', () => {
      showConversationState('loading');
      return loadTeamMessages();
    });
  }
}

/** Shows a message that the server has just taken, without waiting for the next read. */
export function showSent(place: ChatPlace, message: ChatMessage): void {
  if (!place.isOpen() || drawn.messages.some(({ id }) => id === message.id)) return;
  if (drawn === nothing) {
    // Sent before the conversation was there: what is read now holds it.
    void loadTeamMessages();
    return;
  }
  // Whatever was asked for before does not hold it yet.
  late = reads;
  void renderTeamMessages([...drawn.messages, message], { more: drawn.more });
}

/** Shows a message that was changed here as the server keeps it now, or takes it out when it is gone for this mailbox. */
export async function showChanged(place: ChatPlace, id: string, message: ChatMessage | undefined): Promise<void> {
  if (!place.isOpen()) return;
  if (drawn === nothing) return loadTeamMessages();
  late = reads;
  const messages = drawn.messages.flatMap((other) => (other.id === id ? (message ?? []) : other));
  drawn = { ...drawn, messages, lastId: messages.at(-1)?.id ?? '', marks: messageMarks(messages) };
  (await messagesWindow()).replaceMessage(id, message);
}
