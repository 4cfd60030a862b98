// What closes the composer, and what becomes of the message in it. Nothing that somebody wrote is given up: it is kept as a draft, and
// when the server refuses that, it comes back.
import type { MailFolder } from '#mail/rules/folders.ts';
import { toast } from '#page/drawing/toast.ts';
import { tellEmbeddingPage } from '#page/own-windows/embedding-page.ts';
import { closeOwnWindow, leaveWithNotice } from '#page/own-windows/leave.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { $ } from '../dom.ts';
import { allFilesCame } from '../files/coming-files.ts';
import { type ComposeMessage, showMessage, shownMessage } from '../message.ts';
import { composeNotice } from '../notice.ts';
import { dropDraft, emptiedMessage, endSmallSaves, keepDraft, notSaved, saveDraft, sayNotSaved, unsavedMessage } from './drafts.ts';
import { showSending } from './send-button.ts';
import { type Written, withNewFiles } from './written.ts';

const isOwnWindow = APP_EMBED === 'compose';

/** Closes the composer in the page. */
function closeComposer(): void {
  showMessage(undefined);
  $('#composeDialog').close();
  services.mail?.holdMailboxChoice(false);
}

/** Messages that the server would not keep, until the composer is free to show them again. */
const refused: { written: Written; reason: string }[] = [];
let showRefused: ((written: Written, reason: string) => void) | undefined;
/** The composer knows how to show a message again. */
export function onRefusedDraft(show: typeof showRefused): void {
  showRefused = show;
}
function showNextRefused(): void {
  const next = shownMessage() ? undefined : refused.shift();
  if (next) showRefused?.(next.written, next.reason);
}

/** Keeps a copy of a message that the composer no longer shows. */
export async function keepLeftMessage(message: ComposeMessage, left: Written): Promise<void> {
  let written = left;
  let keeping = left.hasContent ? keepDraft(message, left) : undefined;
  if (message.comingFiles.size > 0) {
    await allFilesCame(message);
    written = withNewFiles(left, message);
    keeping = written.hasContent ? keepDraft(message, written) : undefined;
  }
  const saved = await keeping;
  if (!saved) return;
  if (saved.kept) refreshList('drafts');
  if (saved.kept && saved.warning) toast(saved.warning);
  if (saved.kept || !saved.answered) return;
  refused.push({ written, reason: notSaved(saved.reason) });
  if (shownMessage()) toast(`“${written.fields.subject || 'Your message'}”: ${notSaved(saved.reason)}`, 'error', 0);
  showNextRefused();
}

/** Before another message, or none, takes its place. */
export function leaveEmptied(): void {
  const emptied = emptiedMessage();
  if (emptied) void dropDraft(emptied).then(() => refreshList('drafts'));
}

/** One step back from the composer. */
export async function backFromCompose(): Promise<void> {
  const message = shownMessage();
  if (!message) return;
  if (isOwnWindow) return closeOwnComposer(message);
  const unsaved = unsavedMessage();
  leaveEmptied();
  closeComposer();
  services.mail?.workAsShown();
  showNextRefused();
  if (unsaved) await keepLeftMessage(unsaved.message, unsaved.written);
}

/** Takes the window out of sight while it only sends. One that stands by itself says what it waits for. */
function setAside(aside: boolean, doing = 'Sending…'): void {
  tellEmbeddingPage('aside', { on: aside });
  $('#composeForm').hidden = aside;
  $('#composeTitle').textContent = aside ? doing : 'New message';
}

/** So long a second press waits for what the first one asked for. */
const PATIENCE_MS = 15_000;
let closing: { since: number } | undefined;

/** The window goes once the server has the message; until then it stays, and says why. */
async function closeOwnComposer(message: ComposeMessage): Promise<void> {
  if (message.sent) {
    // The end of the send closes it.
    showMessage(undefined);
    setAside(true);
    return;
  }
  if (closing && performance.now() - closing.since < PATIENCE_MS) return;
  const own = { since: performance.now() };
  closing = own;
  await keepAndClose(message);
  if (closing === own) closing = undefined;
}

async function keepAndClose(message: ComposeMessage): Promise<void> {
  // The server has a forwarded message's files: a draft names them.
  if (message.comingFiles.size > (message.forwarded ? 1 : 0)) {
    composeNotice('Saving the draft…');
    await allFilesCame(message);
    if (shownMessage() !== message) return;
  }
  const emptied = emptiedMessage();
  if (emptied) {
    await dropDraft(emptied, []);
    refreshList('drafts');
  }
  const unsaved = unsavedMessage();
  if (unsaved) {
    composeNotice('Saving the draft…');
    // One that the line has swallowed would hold this one up for minutes.
    await endSmallSaves(message);
    // Else whoever asks for a new message meanwhile would be shown this one, and see it go.
    setAside(true, 'Saving…');
    const save = () => saveDraft(message, unsaved.written);
    let saved = await save();
    // A line that swallows one request mostly takes the next, and nobody can press × once more.
    if (!saved.kept && !saved.answered && !saved.overtaken) saved = await save();
    if (!saved.kept) {
      setAside(false);
      return sayNotSaved(saved);
    }
    refreshList('drafts');
    if (saved.warning) return leaveWithNotice({ message: saved.warning });
  }
  closeOwnWindow();
}

/** The message has gone. */
export function finishSent(message: ComposeMessage, notice: string): void {
  const isShown = shownMessage() === message;
  if (isOwnWindow) {
    leaveWithNotice({ message: notice });
    return;
  }
  if (isShown) {
    closeComposer();
    services.mail?.workAsShown();
    showNextRefused();
  }
  toast(notice);
}

/** The list of these folders changes with what is written; it can stand in this page or in the one around. */
export function refreshList(...folders: MailFolder[]): void {
  tellOtherWindows('mail-changed');
  if (!APP_EMBED && folders.includes(state.folder)) void services.mail?.loadMessages();
}

/** A message whose composer was closed has not gone. */
export async function finishUnsent(message: ComposeMessage, written: Written, reason: string): Promise<void> {
  if (!isOwnWindow) {
    toast(reason, 'error', 0);
    if (message.sending === 'no') await keepLeftMessage(message, written);
    return;
  }
  const isSafe = message.sending !== 'no' || (await saveDraft(message, written)).kept;
  // Around a tab of its own there is no page to say it.
  if (isSafe && window !== window.top) {
    leaveWithNotice({ message: reason, error: true, duration: 0 });
    return;
  }
  showMessage(message);
  setAside(false);
  showSending(message);
  composeNotice(reason, true);
}
