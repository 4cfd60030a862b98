// Opens messages. The reader shows the one that was opened last, whichever answer comes first.

import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { ownWindowKey } from '#page/rules/own-window-table.ts';
import { type Services, services } from '#page/services.ts';
import { renderMessages } from './list.ts';
import { useMailboxOf, workAs, workAsShown } from './mailbox.ts';
import { renderReader } from './reader.ts';
import { clearReader, openReaderPane, readerTurns, showEmptyReader, showWaitingReader } from './reader-pane.ts';
import { isFolder } from './rules/folders.ts';
import type { MailMessage, MailSummary } from './rules/records.ts';
import { state } from './state.ts';
import { renderThreadStrip } from './thread-strip.ts';

/** Opens a message of the list. A peek leaves it unread, and leaves drafts alone: those go on being written. */
export async function openMessage(id: string, { peek = false }: { peek?: boolean } = {}): Promise<void> {
  const message = state.messages.find((one) => one.id === id);
  if (!message || (peek && state.folder === 'drafts')) return;
  useMailboxOf(id);
  if (state.folder === 'drafts' && services.composer) return openDraft(id, services.composer);
  if (isShown(id)) {
    openReaderPane();
    if (!peek && !message.isRead) await markRead(id);
    return;
  }
  state.selected = message;
  renderMessages();
  await show(id, { peek, listed: true });
}

async function openDraft(id: string, composer: Services['composer']): Promise<void> {
  if (openOwnWindow('compose', { draft: id, profile: state.profile }, ownWindowKey(id))) workAsShown();
  else await composer.openServerDraft(id);
}

async function openThreadMessage(message: MailSummary): Promise<void> {
  if (message.id === state.selected?.id) return;
  state.selected = message;
  renderMessages();
  await show(message.id, { listed: true });
}

/** Opens a message that need not be in the list. */
export async function openSearchResultMessage(id: string, profile: string): Promise<void> {
  const message = await openFound(id, profile);
  if (!message?.isDraft || !services.composer) return;
  // It goes on being written; in the reader it would look as if it had been sent.
  state.selected = undefined;
  clearReader();
  await openDraft(id, services.composer);
}

async function openFound(id: string, profile: string): Promise<MailMessage | undefined> {
  services.shell?.showView('mail');
  state.selected = undefined;
  workAs(profile);
  renderMessages();
  return show(id);
}

/** What the message's own window does first. */
export async function openMessageFromLaunch(params: URLSearchParams): Promise<void> {
  const folder = params.get('folder');
  if (isFolder(folder)) state.folder = folder;
  const message = await openFound(params.get('message') ?? '', state.profile);
  if (message?.subject) document.title = message.subject;
}

const read = (id: string, profile: string, peek = false): Promise<MailMessage> =>
  api(`/api/mail/${encodeURIComponent(id)}?${new URLSearchParams({ profile, ...(peek && { peek: '1' }) })}`);

/** Gets a whole message and shows it, unless something else was opened or the reader was cleared meanwhile. */
async function show(id: string, { peek = false, listed = false } = {}): Promise<MailMessage | undefined> {
  const wanted = readerTurns();
  const { profile } = state;
  showWaitingReader();
  try {
    const answer = await read(id, profile, peek);
    const summary = listed ? state.messages.find((message) => message.id === id) : undefined;
    if (summary && !peek) summary.isRead = true;
    const message = { ...answer, profile, mailbox: summary?.mailbox ?? answer.mailbox };
    if (wanted()) state.selected = message;
    renderMessages();
    if (!wanted()) return undefined;
    const shown = renderReader(message);
    void renderThreadStrip(message, profile, openThreadMessage, shown);
    return message;
  } catch (failure) {
    if (!wanted()) return undefined;
    const { message } = failure as Error;
    showEmptyReader('Message unavailable', message);
    toast(message, 'error');
    return undefined;
  }
}

/** The whole message is there already; the list's own record is not. */
const isShown = (id: string): boolean => state.selected?.id === id && state.selected.profile === state.profile && 'body' in state.selected;

async function markRead(id: string): Promise<void> {
  // When this fails the message stays unread, which its card says.
  const answered = await read(id, state.profile).catch(() => undefined);
  const message = state.messages.find((one) => one.id === id);
  if (!answered || !message) return;
  message.isRead = true;
  renderMessages();
}
