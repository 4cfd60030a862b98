// The messages that are on their way, each as it was when it was sent. What could not go comes back to its own chat.
// Meanwhile a text alone lies in the outbox, an edit or what has files in `unsent.ts`, and whatever is sealed in memory.
import { statusOf } from '#calls/rules/transmit.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { busy } from '#page/sending/busy.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { soonHeard } from '#page/sending/request-ids.ts';
import { pause } from '#page/waiting/pause.ts';
import { mayRetry, retry, WAITS, waitOrOnline, waitsWithoutEnd } from '#page/waiting/retry.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { loadMessageLatest } from '../chat-list/latest.ts';
import { showChanged, showSent } from '../conversation/read.ts';
import { type ChatPlace, chatPlace, outboxOwner } from '../place.ts';
import type { ChatMessage, ChatPost, PostedAttachment, SentAnswer } from '../rules/records.ts';
import { isPast, waitsForPerson } from '../rules/text-outbox.ts';
import { contentOf, type TakenWords } from '../rules/written.ts';
import type { StagedFile } from '../services.ts';
import { state } from '../state.ts';
import { messagesWindow } from '../the-view.ts';
import { hasUnkeptWords } from './kept-writing.ts';
import { chatOutbox } from './outbox.ts';
import { addPendingLines, QUIET_MS, showPendingChat } from './pending-lines.ts';
import { offerPosDemo } from './pos-demo.ts';
import { drawStagedFiles } from './staged-cards.ts';
import { bringBack, dropFiles, filesKept, forgetFiles, leaveOnDevice } from './staged-files.ts';
import { finishNoted, isLeft, type Noted, needsWriter, note, notedMessages, strike } from './unsent.ts';
import { keepWriting, returnWords } from './writing-box.ts';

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

/** Sends a message, and shows its own failure: its words and files are back at their chat then. */
export function send(words: Omit<Leaving, 'at'>): Promise<void> {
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
