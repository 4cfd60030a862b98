// Keeps messages as drafts on the server; when, `autosave.ts` says. The saves of one message follow each other, and each carries its own
// copy: one that got no answer is sent again, whatever the composer shows by then.
import { api } from '#page/asking/api.ts';
import { retry, waitOrOnline } from '#page/waiting/retry.ts';
import { type ComposeMessage, hasUnsavedEdits, isShown, shownMessage } from '../message.ts';
import { composeNotice, takeNoticeBack } from '../notice.ts';
import { CONTENT_UNAVAILABLE, namesOf, withNames, withoutComing } from '../rules/kept-contents.ts';
import { type LongText, payloadText } from '../rules/payload-text.ts';
import { type PieceSender, pieceSender } from '../rules/pieces.ts';
import type { ComposePayload, DraftAnswer, DraftRequest } from '../rules/records.ts';
import { DRAFT, forgetCopy, leaveCopy } from './device-copies.ts';
import { type Written, withQuote, writtenMessage } from './written.ts';

const AGAIN_MS = 15_000;
/** So long a save may take; then it got no answer. */
const ANSWERED_MS = 60_000;
/** As long as one of the pieces in which larger ones travel. */
const WITH_FILES_MS = 5 * 60_000;
/** Browsers finish a request of this size even when its page has gone. */
export const OUTLIVES_PAGE = 60_000;
/** Firefox does so from its version 133. Earlier ones ask before they leave words behind. */
const finishesRequests = 'keepalive' in Request.prototype;

/** `overtaken`: it was broken off, because the message is sent or saved anew. */
type NotKept = { kept: false; reason: string; answered: boolean; overtaken: boolean };
type Kept = { kept: true; warning?: string } | NotKept;

/** What this page knows of the saves of one message. */
interface Saves {
  /** The last one that was asked for, with what breaks it off. */
  last?: { end: Promise<unknown>; stop: AbortController };
  /** The last one that ended got no answer, or a refusal. */
  isUnanswered: boolean;
  /** Files or pictures are going up just now. */
  isGoingUp: boolean;
  /** Each large one goes on where the one before it stopped. */
  uploader: PieceSender<DraftAnswer>;
  /** Up to which edit the server has the words, while files are on their way. */
  savedWords: number;
  /** What arrives although the page ends, by the edits that it holds. */
  arriving?: { edits: number; isWhole: boolean };
}
const saves = new WeakMap<ComposeMessage, Saves>();
export function savesOf(message: ComposeMessage): Saves {
  let known = saves.get(message);
  if (!known) {
    const uploader = pieceSender<DraftAnswer>({ api, wait: waitOrOnline }, { isDraft: true });
    known = { isUnanswered: false, isGoingUp: false, uploader, savedWords: 0 };
    saves.set(message, known);
  }
  return known;
}

/** Copies that only this page has, with what sends them again. */
const waiting = new Map<ComposeMessage, { written: Written; again: AbortController }>();
export const waitingCopies = (): Unsaved[] => Array.from(waiting, ([message, { written }]) => ({ message, written }));

export const notSaved = (reason: string): string => `Draft could not be saved: ${reason}`;
const NO_ANSWER =
  'The draft could not be saved just now: the server did not answer. Your message stays here - press Save draft again in a moment.';

let complaint = '';
/** Says in the composer why the server does not have what stands there. It goes with the next save that succeeds. */
export function sayNotSaved({ reason, answered, overtaken }: NotKept): void {
  if (overtaken) return;
  complaint = answered ? notSaved(reason) : NO_ANSWER;
  composeNotice(complaint, true);
}

let release: (() => void) | undefined;
/** While a copy waits, the page's own close waits with it. */
function holdPage(): void {
  if (waiting.size > 0) release ??= window.zuntWindowClose?.begin(document.createElement('div'));
  else {
    release?.();
    release = undefined;
  }
}

function dropWaiting(message: ComposeMessage): void {
  waiting.get(message)?.again.abort();
  waiting.delete(message);
  holdPage();
}

/** While a large message is on its way a draft stands for it: a phone can end a page without a word. The server drops it in the end. */
export function standFor(message: ComposeMessage, written: Written): void {
  savesOf(message).savedWords = 0;
  void saveWords(message, written, { unsent: true });
}

/** Breaks off a save that the line may have swallowed. One with files would begin anew at each press, and never end on a slow line. */
export const endSmallSaves = async (message: ComposeMessage): Promise<void> => {
  if (!savesOf(message).isGoingUp) await endSaves(message);
};

/** A message that is about to be sent needs no draft, but what has gone up with one need not go up again. */
export async function endSaves(message: ComposeMessage): Promise<void> {
  dropWaiting(message);
  const { last } = savesOf(message);
  last?.stop.abort();
  await last?.end;
  dropWaiting(message);
}

/** What is larger travels in pieces, as a send does: a bad line never costs more than the last of them. */
const IN_PIECES = 2_000_000;

interface Way {
  signal?: AbortSignal;
  /** The page may end before the answer is there. */
  ending?: boolean;
  /** New files and pictures follow with a later save. */
  onlyWords?: boolean;
  /** It is being sent meanwhile. */
  unsent?: boolean;
}

export const sizeOf = (text: LongText): number => text.reduce((sum, { length }) => sum + length, 0);

/** Files can take minutes, and nobody's words wait for them. */
export async function saveWords(message: ComposeMessage, written: Written, way: Way = {}): Promise<void> {
  const known = savesOf(message);
  if (known.savedWords >= written.edits) return;
  known.savedWords = written.edits;
  await withQuote(written, (payload) => post(message, written, payload, { ...way, onlyWords: true })).catch(() => {
    known.savedWords = 0;
  });
}

async function post(message: ComposeMessage, written: Written, payload: ComposePayload, way: Way): Promise<string | undefined> {
  const { signal, ending, unsent } = way;
  const { draft: known, kept } = message;
  const about = { draftId: known?.id ?? '', requestId: message.id, edits: written.edits, version: known?.version ?? '' };
  const request: DraftRequest = { ...payload, ...about, ...(unsent && { unsent }) };
  const named = kept ? withNames(request, kept) : request;
  const whole = payloadText(named);
  const onlyWords = way.onlyWords || (ending && sizeOf(whole) >= OUTLIVES_PAGE);
  const text = onlyWords ? payloadText(withoutComing(named)) : whole;
  const size = sizeOf(text);
  const keepalive = ending && finishesRequests && size < OUTLIVES_PAGE;
  // What goes out encrypted lies on no device.
  if (ending && !request.encrypted) leaveCopy(message, written.edits, payloadText(withoutComing({ ...request, late: true })).join(''));
  if (keepalive) savesOf(message).arriving = { edits: written.edits, isWhole: !onlyWords };
  if (size > IN_PIECES && !onlyWords) void saveWords(message, written);
  let answer: DraftAnswer;
  const isLarge = size >= OUTLIVES_PAGE && !onlyWords;
  if (isLarge) savesOf(message).isGoingUp = true;
  try {
    answer = await (size > IN_PIECES
      ? savesOf(message).uploader.sendInPieces(text)
      : api<DraftAnswer>(DRAFT, {
          signal: AbortSignal.any([AbortSignal.timeout(size < OUTLIVES_PAGE ? ANSWERED_MS : WITH_FILES_MS), ...(signal ? [signal] : [])]),
          keepalive,
          method: 'POST',
          body: new Blob([...text]),
        }));
  } catch (failure) {
    if ((failure as { code?: string }).code !== CONTENT_UNAVAILABLE || !message.kept) throw failure;
    message.kept = undefined;
    return post(message, written, payload, way);
  } finally {
    if (isLarge) savesOf(message).isGoingUp = false;
  }
  const { draft, warning } = answer;
  forgetCopy(message, written.edits);
  if (draft?.id) message.draft = { id: draft.id, profile: written.fields.profile, version: draft.version ?? '' };
  if (onlyWords) return warning;
  if (draft?.kept) message.kept = namesOf(request, draft.kept);
  message.savedEdits = Math.max(message.savedEdits, written.edits);
  return warning;
}

/** Saves a copy of a message after the saves that were asked for before. */
export function saveDraft(message: ComposeMessage, written: Written): Promise<Kept> {
  dropWaiting(message);
  const stop = new AbortController();
  const known = savesOf(message);
  let before = known.last;
  // It follows the last one, which the line may have swallowed.
  stop.signal.addEventListener('abort', () => before?.stop.abort());
  const save = async (): Promise<Kept> => {
    // That one has ended. Held on to, each would keep all before it in memory, with their pictures.
    before = undefined;
    try {
      stop.signal.throwIfAborted();
      const warning = await withQuote(written, (payload) => post(message, written, payload, { signal: stop.signal }));
      known.isUnanswered = false;
      if (isShown(message)) takeNoticeBack(complaint);
      return { kept: true, warning };
    } catch (failure) {
      known.isUnanswered = true;
      const { status, message: reason } = failure as { status?: number; message: string };
      // Somebody who has to sign in again does so in this page.
      const answered = status !== undefined && ![401, 502, 503, 504].includes(status);
      return { kept: false, reason, answered, overtaken: stop.signal.aborted };
    }
  };
  const saved = (before?.end ?? Promise.resolve()).then(save);
  known.last = { end: saved, stop };
  return saved;
}

/** Saves a copy, and while the server does not answer again and again. */
export async function keepDraft(message: ComposeMessage, written: Written): Promise<Kept> {
  const saving = saveDraft(message, written);
  const again = new AbortController();
  waiting.set(message, { written, again });
  holdPage();
  const saved = await saving;
  if (again.signal.aborted) return saved;
  if (saved.kept || saved.answered) {
    dropWaiting(message);
    return saved;
  }
  await waitOrOnline(AGAIN_MS, again.signal).catch(() => {});
  // A newer copy has taken its place, or the message was sent.
  return again.signal.aborted ? saved : keepDraft(message, written);
}

export interface Unsaved {
  message: ComposeMessage;
  written: Written;
}

/** What the composer shows, when the server does not have it yet. */
export function unsavedMessage(): Unsaved | undefined {
  const message = shownMessage();
  if (message?.sending !== 'no' || !hasUnsavedEdits(message)) return undefined;
  const written = writtenMessage(message);
  return written.hasContent || message.comingFiles.size > 0 ? { message, written } : undefined;
}

/** The shown message, where somebody took all out of it that its draft has. */
export function emptiedMessage(): ComposeMessage | undefined {
  const message = shownMessage();
  const isChanged = message?.sending === 'no' && !!message.draft && hasUnsavedEdits(message) && message.comingFiles.size === 0;
  return isChanged && !writtenMessage(message).hasContent ? message : undefined;
}

/** Takes an emptied draft away, unless another window has written on in it. */
export async function dropDraft(message: ComposeMessage, waits?: readonly number[]): Promise<void> {
  await endSaves(message);
  const { id, profile, version } = message.draft!;
  const address = `${DRAFT}/${encodeURIComponent(id)}?${new URLSearchParams({ profile, version })}`;
  const drop = () => api(address, { method: 'DELETE', keepalive: true, signal: AbortSignal.timeout(ANSWERED_MS) });
  await retry(drop, { waits }).catch(() => {});
  forgetCopy(message);
}

/** Saves a copy beside any save that is on its way: the server knows which is newer. */
export function saveAtEnd(message: ComposeMessage, written: Written, unsent = false): void {
  const known = savesOf(message);
  // Browsers tell of an ending page more than once.
  if (known.arriving?.edits === written.edits) return;
  const done = withQuote(written, (payload) => post(message, written, payload, { ending: true, unsent }));
  void done
    .catch(() => {})
    .finally(() => {
      known.arriving = undefined;
    });
}
