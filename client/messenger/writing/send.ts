// Everything that leaves the writing box. Where it goes is settled at the press; the chat, the mailbox and the box may change meanwhile.
import { statusOf } from '#calls/rules/transmit.ts';
import { api } from '#page/api.ts';
import { busy } from '#page/busy.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { requestIds } from '#page/request-ids.ts';
import { retry } from '#page/retry.ts';
import { services } from '#page/services.ts';
import { toast } from '#page/toast.ts';
import { loadMessageLatest } from '../chat-list/latest.ts';
import { showChanged, showSent } from '../conversation/read.ts';
import { $ } from '../dom.ts';
import { type ChatPlace, chatPlace } from '../place.ts';
import type { ChatPost, PostedAttachment, SentAnswer } from '../rules/records.ts';
import type { StagedFile } from '../services.ts';
import { state } from '../state.ts';
import { messagesWindow } from '../the-view.ts';
import { firstGuestWay, sendToGuest } from './guest.ts';
import { chatOutbox, outboxOwner } from './outbox.ts';
import { drawStagedFiles } from './staged-cards.ts';
import { dropFiles, readyFiles, stageFiles } from './staging.ts';
import { returnWords, takeWords, type Words } from './writing-box.ts';

/** One message as it was when it was sent. */
interface Leaving extends Words {
  place: ChatPlace;
  files: readonly StagedFile[];
  sealed: boolean;
  purpose?: ChatPost['purpose'];
}

const ids = requestIds();
const ANSWER_MS = 20_000;
/** More at once would hold up texts and calls. */
const AT_ONCE = 4;

/** Sends what stands in the writing form; shows its own failure. */
export async function onTeamMessageSubmit(): Promise<void> {
  void services.mail?.connectMessageAlerts?.({ ask: true }).catch(() => {});
  const place = chatPlace();
  const isGuest = state.chatEntry?.kind === 'contact';
  const purpose = state.posDemoInvitation ? 'pos-demo-invitation' : undefined;
  if (purpose) {
    const isInItsPlace = state.messageSealed && place.target && state.posDemoInvitationTarget === place.target;
    if (!isInItsPlace || isGuest || state.messageDraft?.editing) {
      toast('Keep this POS invitation encrypted in its selected ZUNT conversation.', 'error');
      return;
    }
  }
  if (isGuest) {
    const way = firstGuestWay();
    if (way) await sendToGuest(way);
    return;
  }
  const files = state.messageDraft?.editing ? [] : readyFiles(place);
  if (!$('#teamMessageBody').value.trim() && files.length === 0) return;
  if (!place.target) {
    toast('Choose a conversation first', 'error');
    return;
  }
  const words = takeWords();
  if (purpose) offerPosDemo(undefined);
  await send({ ...words, draft: purpose ? undefined : words.draft, place, files, sealed: !!purpose || !!state.messageSealed, purpose });
}

/** Takes files for the next message. In the chat window they leave at once, with what stands in the writing box. */
export async function stageTeamMessageFiles(files: readonly File[], { replace = false } = {}): Promise<void> {
  if (state.chatEntry?.kind === 'contact') return;
  const place = chatPlace();
  const sealed = !!state.messageSealed;
  const taken = await stageFiles(files, place, replace);
  if (!CHAT_WINDOW || taken.length === 0) return;
  // Others may look at what is sent before it goes, and do so at the form.
  if (place.isOpen()) $('#teamMessageForm').requestSubmit();
  else await send({ place, files: taken, sealed, text: '' });
}

async function send(message: Leaving): Promise<void> {
  const { place, files } = message;
  for (const file of files) Object.assign(file, { isLeaving: true, sentTo: place.target });
  if (files.length > 0) drawStagedFiles();
  try {
    await deliver(message);
    if (files.length > 0) dropFiles(files);
  } catch (failure) {
    for (const file of files) {
      file.isLeaving = false;
      // The server no longer holds what was sent up a day ago.
      if (statusOf(failure) === 400) arrived.delete(file);
    }
    if (files.length > 0) drawStagedFiles();
    returnWords(place, message);
    if (message.purpose) offerPosDemo(place.target);
    toast((failure as Error).message, 'error');
  }
}

async function deliver({ place, text, draft, files, sealed, purpose }: Leaving): Promise<void> {
  const { profile, target } = place;
  if (draft?.editing) return changeMessage(place, draft.editing, text);
  const post: ChatPost = { profile, target, body: text, replyTo: draft?.replyTo };
  // What is sealed is never kept on the device.
  if (files.length === 0 && !sealed && outboxOwner()) return chatOutbox().enqueue({ ...post, clientOwner: place.identity });
  await busy(async () => {
    const whole: ChatPost = { ...post, attachments: await upload(files, place), sealed: sealed || undefined, purpose };
    const body = JSON.stringify({ ...whole, clientMessageId: ids.of(whole) });
    const { message } = await ask('/api/messages', 'POST', body);
    ids.taken(whole);
    showSent(place, message);
    void loadMessageLatest();
  });
}

async function changeMessage(place: ChatPlace, id: string, body: string): Promise<void> {
  const { profile, target } = place;
  const { message } = await busy(() => ask(`/api/messages/${encodeURIComponent(id)}`, 'PATCH', JSON.stringify({ profile, target, body })));
  await showChanged(place, id, message);
  void loadMessageLatest();
}

/** Asks until an answer comes: the server carries a repeated request out once. */
const ask = (path: string, method: string, body: string): Promise<SentAnswer> =>
  retry(() => api<SentAnswer>(path, { method, body, signal: AbortSignal.timeout(ANSWER_MS) }));

/** What of a file has arrived, and where; another try need not send it again. */
const arrived = new WeakMap<StagedFile, PostedAttachment>();

async function upload(files: readonly StagedFile[], { profile, target }: ChatPlace): Promise<PostedAttachment[]> {
  if (files.length === 0) return [];
  const { upload: uploadNow } = await messagesWindow();
  const left = files.filter((file) => !arrived.has(file));
  const next = async (): Promise<void> => {
    for (let file = left.shift(); file; file = left.shift()) {
      const item = file;
      const [posted] = await retry(() => uploadNow([item], { profile, target }));
      arrived.set(item, posted!);
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, next));
  return files.map((file) => arrived.get(file)!);
}

/** Keeps the prepared invitation for a conversation; without one there is none any more. */
function offerPosDemo(target: string | undefined): void {
  state.posDemoInvitation = target !== undefined;
  state.posDemoInvitationTarget = target;
}
