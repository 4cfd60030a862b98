// Everything that leaves the writing box. Where it goes is settled at the press; the chat, the mailbox and the box may change meanwhile.
import { statusOf } from '#calls/rules/transmit.ts';
import { announce } from '#page/announce.ts';
import { api } from '#page/api.ts';
import { busy } from '#page/busy.ts';
import { openCameraFor } from '#page/camera.ts';
import { postChatMessage } from '#page/chat-post.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { pause } from '#page/pause.ts';
import { soonHeard } from '#page/request-ids.ts';
import { mayRetry, retry, WAITS, waitOrOnline, waitsWithoutEnd } from '#page/retry.ts';
import { newId } from '#page/rules/new-id.ts';
import { services } from '#page/services.ts';
import { toast } from '#page/toast.ts';
import { unfinished } from '#windows/unfinished.ts';
import { loadMessageLatest } from '../chat-list/latest.ts';
import { showChanged, showSent } from '../conversation/read.ts';
import { $ } from '../dom.ts';
import { type ChatPlace, chatPlace, outboxOwner } from '../place.ts';
import type { ChatDraft, ChatMessage, ChatPost, PostedAttachment, SentAnswer } from '../rules/records.ts';
import { isPast, waitsForPerson } from '../rules/text-outbox.ts';
import { contentOf, MOST_WORDS, type TakenWords } from '../rules/written.ts';
import type { StagedFile } from '../services.ts';
import { state } from '../state.ts';
import { messagesWindow } from '../the-view.ts';
import { firstGuestWay, sendToGuest } from './guest.ts';
import { hasUnkeptWords } from './kept-writing.ts';
import { chatOutbox } from './outbox.ts';
import { addPendingLines, QUIET_MS, showPendingChat } from './pending-lines.ts';
import { drawStagedFiles } from './staged-cards.ts';
import { addFiles, bringBack, dropFiles, filesKept, forgetFiles, leaveOnDevice, newFileId, waitingFiles } from './staged-files.ts';
import { stageFiles } from './staging.ts';
import { finishNoted, isLeft, type Noted, needsWriter, note, notedMessages, strike } from './unsent.ts';
import { boxAsNow, endReply, keepWriting, returnWords, takeWords } from './writing-box.ts';

/** One message as it was when it was sent. */
interface Leaving extends TakenWords {
  id: string;
  /** When it was sent. */
  at: number;
  place: ChatPlace;
  files: readonly StagedFile[];
  sealed: boolean;
  purpose?: ChatPost['purpose'];
  /** An earlier page began to send it, and the device has it since. */
  noted?: Noted;
  /** The device could not take it. */
  isUnnoted?: boolean;
}

/** Where the shared card terminal stands. */
export const POS_DEMO = `${location.origin}/pos-demo`;
/** More at once would hold up texts and calls. */
const AT_ONCE = 4;
/** So long a page that is to show something else waits for what is on its way; the rest goes on after it. */
const LONGEST_WAIT = 5000;

/** What is on its way now. */
const leaving = new Map<Leaving, Promise<void>>();
const isKept = ({ sealed, files, isUnnoted }: Leaving): boolean => !sealed && !isUnnoted && files.every((file) => file.isKept);

unfinished({
  keep: keepWriting,
  finish: () => Promise.race([Promise.all(leaving.values()), pause(LONGEST_WAIT)]),
  isAtRisk: () =>
    hasUnkeptWords() || [...leaving.keys()].some((message) => !isKept(message)) || state.messageAttachments.some((file) => !file.isKept),
});

/** Sends what stands in the writing form; shows its own failure. */
export async function onTeamMessageSubmit(): Promise<void> {
  void services.mail?.connectMessageAlerts({ ask: true }).catch(() => {});
  const place = chatPlace();
  const isGuest = state.chatEntry?.kind === 'contact';
  const isEdit = !!state.messageDraft?.editing;
  const purpose = isPosDemo(place.target) ? 'pos-demo-invitation' : undefined;
  if (purpose) {
    const isInItsPlace = state.messageSealed && place.target && state.posDemoInvitationTarget === place.target;
    if (!isInItsPlace || isGuest || isEdit) {
      toast('Keep this POS invitation encrypted in its selected ZUNT conversation.', 'error');
      return;
    }
  }
  if (isGuest) {
    const way = firstGuestWay();
    if (way) await sendToGuest(way);
    return;
  }
  const files = isEdit ? [] : waitingFiles(place.key);
  if (!$('#teamMessageBody').value.trim() && files.length === 0) return;
  if (!place.target) {
    toast('Choose a conversation first', 'error');
    return;
  }
  const { length } = $('#teamMessageBody').value.trim();
  if (length > MOST_WORDS) {
    toast(
      `This message has ${length.toLocaleString('en-US')} characters. There is room for ${MOST_WORDS.toLocaleString('en-US')}.`,
      'error',
    );
    return;
  }
  const words = takeWords();
  if (purpose) offerPosDemo(undefined);
  const draft = purpose ? undefined : words.draft;
  const id = words.tried?.content === contentOf({ ...words, draft }, files) ? words.tried.id : newId();
  await send({ ...words, draft, id, place, files, sealed: !!purpose || !!state.messageSealed, purpose });
}

/** Takes files for the next message. In the chat window they leave at once, with what stands in the writing box. */
export async function stageTeamMessageFiles(chosen: readonly File[] | Promise<readonly File[]>, { replace = false } = {}): Promise<void> {
  const from = pressedIn();
  await takeFiles(await chosen, from, replace);
}

/** What was taken belongs to the chat in which the camera was opened. */
export async function photographForTeam(): Promise<void> {
  const from = pressedIn();
  const { nickname, name } = state.chatEntry ?? {};
  await openCameraFor((file) => void takeFiles([file], from), { recipient: nickname || name });
}

const pressedIn = () => ({
  place: chatPlace(),
  sealed: !!state.messageSealed,
  isGuest: state.chatEntry?.kind === 'contact',
  isBoxAsThen: boxAsNow(),
});

async function takeFiles(
  chosen: readonly File[],
  { place, sealed, isGuest, isBoxAsThen }: ReturnType<typeof pressedIn>,
  replace = false,
): Promise<void> {
  if (isGuest) return;
  const files = await stageFiles(chosen, place, { replace, isSealed: sealed });
  if (files.length > 0) announce(`Attached: ${files.map(({ name }) => name).join(', ')}`);
  if (!CHAT_WINDOW || files.length === 0) return;
  // Others may look at what is sent before it goes, and do so at the form. An edit, and what somebody is writing, stays there while the
  // files go by themselves.
  if (place.isOpen() && isBoxAsThen() && !state.messageDraft?.editing) $('#teamMessageForm').requestSubmit();
  else await send({ id: newId(), place, files, sealed: sealed || !!state.messageSealed, text: '' });
}

/** Sends what somebody said to the chat in which they began. */
export async function sendVoiceNote(
  file: File,
  duration: number,
  { place, reply, sealed }: { place: ChatPlace; reply?: ChatDraft; sealed: boolean },
): Promise<void> {
  const { name, size, type } = file;
  const staged: StagedFile = { id: newFileId(), chat: place.key, name, size, type, file, duration, isSealed: sealed };
  addFiles([staged]);
  if (reply?.replyTo) endReply(place.key, reply.replyTo);
  await send({ id: newId(), place, files: [staged], sealed, text: '', draft: reply });
}

/** Goes on with what was on its way when an earlier page on this device ended. */
export function sendWhatWaits(): void {
  void chatOutbox().flush();
  for (const noted of notedMessages()) if (!needsWriter(noted)) void takeUp(noted).catch(reportError);
}

/** Messages whose files are being brought back. */
const returning = new Set<string>();

async function takeUp(noted: Noted): Promise<void> {
  const { id, target, text, draft } = noted;
  const place = chatPlace(target);
  if (returning.has(id) || [...leaving.keys()].some((one) => one.id === id)) return;
  returning.add(id);
  try {
    if (!(await isLeft(id))) return;
    const files = await bringBack(noted.files, place.key);
    if (files.length === noted.files.length) void send({ id, text, draft, place, files, sealed: false, noted });
    else {
      strike(id);
      returnWords(place.key, noted);
      drawStagedFiles();
    }
  } finally {
    returning.delete(id);
  }
}

/** What has files has cards that tell of it. */
const isLateText = ({ files, at }: { files: readonly unknown[]; at: number }): boolean => files.length === 0 && Date.now() - at >= QUIET_MS;

addPendingLines(() =>
  [...leaving.keys()]
    .filter((message) => message.sealed && message.place.isOpen() && isLateText(message))
    .map(({ id, text }) => ({ id, news: 'Waiting to send', words: text })),
);

addPendingLines((target) =>
  notedMessages()
    .filter((noted) => noted.target === target && (needsWriter(noted) || isLateText(noted)))
    .map((noted) => ({
      id: noted.id,
      news: noted.refused ?? (needsWriter(noted) ? 'Not sent' : 'Waiting to send'),
      words: [noted.text, ...(noted.names ?? [])].filter(Boolean).join(', '),
      choices: needsWriter(noted) && [
        [
          'Retry',
          () => {
            const again = { ...noted, at: Date.now(), refused: undefined };
            note(again);
            showPendingChat();
            void takeUp(again).catch(reportError);
          },
        ],
        [
          'Discard',
          () => {
            strike(noted.id);
            forgetFiles(noted.files);
            showPendingChat();
          },
        ],
      ],
    })),
);

function send(words: Omit<Leaving, 'at'>): Promise<void> {
  const message: Leaving = { ...words, at: words.noted?.at ?? Date.now() };
  const gone = deliverOrReturn(message).finally(() => {
    leaving.delete(message);
    showPendingChat();
  });
  leaving.set(message, gone);
  setTimeout(showPendingChat, QUIET_MS);
  return gone;
}

async function deliverOrReturn(message: Leaving): Promise<void> {
  const { id, place, files, text, draft, sealed, left, noted } = message;
  for (const file of files) file.isLeaving = true;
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
    // Its writer may be anywhere by now. It waits at its chat, on whichever page they open that.
    if (noted && note({ ...noted, refused: (failure as Error).message })) leaveOnDevice(files);
    else returnWords(place.key, { text, draft, left, sealed: sealed || undefined, tried: { id, content: contentOf(message, files) } });
    if (message.purpose) offerPosDemo(place.target);
    toast((failure as Error).message, 'error');
  }
  if (files.length > 0) drawStagedFiles();
}

async function deliver(message: Leaving): Promise<void> {
  const { id, at, place, text, draft, files, sealed, purpose, noted } = message;
  const { identity, profile, target } = place;
  const post: ChatPost = { profile, target, body: text, replyTo: draft?.replyTo };
  // What is sealed is never kept on the device.
  if (files.length === 0 && !draft?.editing && !sealed && outboxOwner()) return chatOutbox().enqueue({ ...post, clientOwner: identity });
  const names = files.map(({ name, duration }) => (duration === undefined ? name : 'Voice message'));
  const news: Noted = { id, identity, profile, target, text, draft, at, files: files.map((file) => file.id), names };
  const isNoted = !!noted || (!sealed && note(news));
  message.isUnnoted = !isNoted;
  let sent: ChatMessage | undefined;
  const work = async (): Promise<void> => {
    if (draft?.editing) return changeMessage(place, draft.editing, text, id);
    const attachments = await upload(files, place);
    const whole: ChatPost = { ...post, attachments, sealed: sealed || undefined, purpose, clientMessageId: id };
    sent = await postChatMessage(api, whole, { waits: patience(files) ?? WAITS });
  };
  await busy(() => finishNoted(id, isNoted, () => untilTaken(message, work)));
  if (sent) showSent(place, sent);
  void loadMessageLatest();
}

/** What the device keeps waits as long as a text does, for the line and for its person to be signed in again. */
async function untilTaken(message: Leaving, work: () => Promise<void>): Promise<void> {
  const { profile, target } = message.place;
  let isAway = false;
  for (const wait of waitsWithoutEnd()) {
    try {
      // A large file isn't sent up again and again to hear that its person is still away.
      if (isAway) await api('/api/messages/typing', { method: 'POST', body: JSON.stringify({ profile, target }) });
      return await work();
    } catch (failure) {
      await filesKept(message.files);
      isAway = waitsForPerson(failure);
      if (!isKept(message) || !(mayRetry(failure) || isAway)) throw failure;
    }
    await waitOrOnline(wait);
    if (isPast(message.at)) throw new Error('This message has waited for a day. Send it if it still holds.');
  }
}

/** The last edit of each message: the next one goes after it, so that the newest words stay. */
const edits = new Map<string, Promise<unknown>>();

/** A message's words as their writer last left them: an edit may still be on its way. */
export function newestWords({ id, body }: ChatMessage): string {
  const changes = [...leaving.keys()].filter(({ draft }) => draft?.editing === id);
  return changes.at(-1)?.text ?? body;
}

async function changeMessage(place: ChatPlace, id: string, body: string, requestId: string): Promise<void> {
  const { profile, target } = place;
  const before = edits.get(id) ?? Promise.resolve();
  const change = before.then(() => ask(`/api/messages/${encodeURIComponent(id)}`, 'PATCH', { profile, target, body, requestId }));
  edits.set(
    id,
    change.catch(() => {}),
  );
  await showChanged(place, id, (await change).message);
}

/** Asks until an answer comes: the server carries a repeated request out once. */
const ask = (path: string, method: string, body: object): Promise<SentAnswer> =>
  retry(() => api<SentAnswer>(path, { method, body: JSON.stringify(body), signal: soonHeard() }));

/** What was said can't be said again: it waits for the line as long as a text does. */
const patience = (files: readonly StagedFile[]): Iterable<number> | undefined =>
  files.some(({ duration }) => duration !== undefined) ? waitsWithoutEnd() : undefined;

/** What of a file has arrived, and where; another try need not send it again. */
const arrived = new WeakMap<StagedFile, PostedAttachment>();

async function upload(files: readonly StagedFile[], { profile, target }: ChatPlace): Promise<PostedAttachment[]> {
  if (files.length === 0) return [];
  const { upload: uploadNow } = await messagesWindow();
  const left = files.filter((file) => !arrived.has(file));
  const next = async (): Promise<void> => {
    for (let file = left.shift(); file; file = left.shift()) {
      const item = file;
      const [posted] = await retry(() => uploadNow([item], { profile, target }), { waits: patience([item]) });
      arrived.set(item, posted!);
    }
  };
  await Promise.all(Array.from({ length: AT_ONCE }, next));
  return files.map((file) => arrived.get(file)!);
}

/**
 * The writing box holds the prepared invitation. What is written belongs to its chat, so that other chats go on as usual, unless it was
 * carried there.
 */
export const isPosDemo = (target: string): boolean =>
  !!state.posDemoInvitation && (state.posDemoInvitationTarget === target || $('#teamMessageBody').value.includes(POS_DEMO));

/** Keeps the prepared invitation for a conversation; without one there is none any more. */
function offerPosDemo(target: string | undefined): void {
  state.posDemoInvitation = target !== undefined;
  state.posDemoInvitationTarget = target;
}
