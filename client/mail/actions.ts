// What is done with messages: moving, deleting, blocking. Each action takes its messages and their mailboxes once, at the press.

import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { closeOwnWindow, leaveWithNotice } from '#page/own-windows/leave.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { busy } from '#page/sending/busy.ts';
import { retry } from '#page/waiting/retry.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { bringsBack, selectedMessageIsInDeleted } from './folder-actions.ts';
import { leaving, showLeaving } from './leaving.ts';
import { countMessages, focusCardAt, isLoading, placeOf, renderMessages, shownMessages } from './list.ts';
import { dropFromList, refreshMessages } from './load.ts';
import { combinedMail, mailboxOf, workAsHome } from './mailbox.ts';
import { clearReader } from './reader-pane.ts';
import { FOLDER_NAMES } from './rules/folders.ts';
import type { MailMoveAnswer } from './rules/records.ts';
import { state } from './state.ts';

type MoveDestination = 'inbox' | 'archive' | 'spam' | 'trash' | 'purge';

/** A lost answer is asked for again at once: the server carries a repeated move out once. */
const RETRY_MS = [400, 1500, 3000];
/** So is one that the line swallowed. */
const ANSWERED_MS = 20_000;
/** Browsers ask for so many things at a time. */
const ABREAST = 6;

/** Marks messages as on their way elsewhere. A second press for one of them does nothing. */
function setLeaving(ids: readonly string[], on: boolean): void {
  for (const id of ids) {
    if (on) leaving.add(id);
    else leaving.delete(id);
  }
  renderMessages();
  showLeaving();
}

/** `among` so many that are sent at once. */
function post<Answer>(path: string, body: unknown, among = 1): Promise<Answer> {
  const within = ANSWERED_MS * Math.ceil(among / ABREAST);
  const send = () => api<Answer>(path, { method: 'POST', body: JSON.stringify(body), signal: AbortSignal.timeout(within) });
  return busy(() => retry(send, { waits: RETRY_MS }));
}
const postMove = (id: string, profile: string, destination: MoveDestination, among?: number): Promise<MailMoveAnswer> =>
  post(`/api/mail/${encodeURIComponent(id)}/move`, { profile, destination }, among);
const showFailure = (failure: unknown): void => toast((failure as Error).message, 'error');

/** What an action on the open message keeps from its press on, whatever is opened or shown by the time it ends. */
interface Taken {
  id: string;
  profile: string;
  /** Takes what moved out of the list, while that is still the same list. */
  trim(gone: readonly string[]): void;
}

function takeOpen(): Taken | undefined {
  const id = state.selected?.id;
  return id && !leaving.has(id) ? { id, profile: state.selected?.profile || state.profile, trim: trimLater() } : undefined;
}

function trimLater(): Taken['trim'] {
  const shown = (): string => `${combinedMail() ? 'all' : state.profile} ${state.folder}`;
  const then = shown();
  return (gone) => {
    if (shown() === then) dropFromList(gone);
    if (APP_EMBED !== 'message') for (const id of gone) tellOtherWindows('mail-changed', { gone: id });
  };
}

/** What held the focus may leave with a message; then the card that takes its place gets it. */
function keepFocus(id: string): () => void {
  const place = placeOf(id);
  const leaves = document.activeElement?.matches('body, .reader-toolbar *, .reader-panel *, .message-card');
  const isThere = stillThere();
  return () => {
    if (leaves && place >= 0 && isThere()) focusCardAt(place);
  };
}

async function move({ id, profile, trim }: Taken, destination: MoveDestination, usual: string): Promise<void> {
  let done = usual;
  setLeaving([id], true);
  try {
    const { folder } = await postMove(id, profile, destination);
    // What was written here goes back to where it was.
    if (folder && destination === 'inbox') done = `Message restored to ${FOLDER_NAMES[folder]}`;
  } catch (failure) {
    showFailure(failure);
    return;
  } finally {
    setLeaving([id], false);
  }
  const focusNext = keepFocus(id);
  if (state.selected?.id === id) closeOpenMessage(done);
  else toast(done);
  trim([id]);
  focusNext();
}

const MOVED = { spam: 'Message moved to Spam', inbox: 'Message restored to Inbox', archive: 'Message archived' };

export async function moveSelected(destination: keyof typeof MOVED): Promise<void> {
  const taken = takeOpen();
  if (taken) await move(taken, destination, MOVED[destination]);
}

export async function deleteSelectedMessage(): Promise<void> {
  const taken = takeOpen();
  if (!taken) return;
  if (selectedMessageIsInDeleted()) await move(taken, 'purge', 'Message permanently deleted');
  else await move(taken, 'trash', 'Message moved to Deleted');
}

export async function blockSelectedSender(): Promise<void> {
  const address = state.selected?.from?.address;
  const taken = takeOpen();
  if (!address || !taken) return;
  const { folder } = state;
  if (!confirm(`Block ${address}? Future mail from this address will be rejected automatically.`)) return;
  try {
    await post('/api/mail/blocklist', { profile: taken.profile, address });
  } catch (failure) {
    showFailure(failure);
    return;
  }
  if (folder !== 'spam') await move(taken, 'spam', MOVED.spam);
  toast(`${address} blocked`);
}

/** Deletes a listed message without opening it, such as a draft. */
export async function deleteListed(id: string): Promise<void> {
  const inDeleted = state.folder === 'trash';
  const taken = { id, profile: mailboxOf(id), trim: trimLater() };
  if (!leaving.has(id))
    await move(taken, inDeleted ? 'purge' : 'trash', inDeleted ? 'Message permanently deleted' : 'Message moved to Deleted');
}

/** Moves the ticked messages that the list shows, each in its own mailbox. */
export async function moveBulk(pressed: 'archive' | 'spam' | 'trash'): Promise<void> {
  const wanted = pressed === 'spam' && bringsBack(state.folder) ? 'inbox' : pressed;
  const ids = shownMessages().flatMap(({ id }) => (state.selectedIds.has(id) && !leaving.has(id) ? [id] : []));
  if (ids.length === 0) {
    toast('Select one or more messages first');
    return;
  }
  const destination = wanted === 'trash' && state.folder === 'trash' ? 'purge' : wanted;
  const trim = trimLater();
  setLeaving(ids, true);
  const answers = await Promise.allSettled(ids.map((id) => postMove(id, mailboxOf(id), destination, ids.length)));
  setLeaving(ids, false);
  const failed = answers.find((answer) => answer.status === 'rejected');
  if (failed) {
    showFailure(failed.reason);
    return;
  }
  const done = { purge: 'permanently deleted', trash: 'moved to Deleted', archive: 'moved', spam: 'moved', inbox: 'moved' };
  toast(`${countMessages(ids.length)} ${done[destination]}`);
  for (const id of ids) state.selectedIds.delete(id);
  if (state.selected && ids.includes(state.selected.id)) closeOpenMessage();
  trim(ids);
}

/** Closes the open message, and its window with it; `done` is what became of the message. */
export function closeOpenMessage(done?: string): void {
  const gone = state.selected?.id;
  state.selected = undefined;
  workAsHome();
  clearReader();
  if (APP_EMBED !== 'message') {
    if (done) toast(done);
    return;
  }
  tellOtherWindows('mail-changed', { gone });
  if (done) leaveWithNotice({ message: done });
  else closeOwnWindow();
}

/** Another window sent mail, or a message there has left its folder. */
export function onMailChanged({ gone }: { gone?: string }): void {
  if (gone && APP_EMBED !== 'message' && (isLoading() || state.messages.some(({ id }) => id === gone))) {
    if (state.selected?.id === gone) closeOpenMessage();
    dropFromList([gone]);
    return;
  }
  if (!APP_EMBED && state.profile && ['sent', 'outbox', 'drafts'].includes(state.folder)) void refreshMessages();
}
