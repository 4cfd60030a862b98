// Keeps messages as drafts on the server. The saves of one message follow each other, and each carries its own copy: one that got no
// answer is sent again, whatever the composer shows by then.
import { api } from '#page/api.ts';
import { waitOrOnline } from '#page/retry.ts';
import { type ComposeMessage, hasUnsavedEdits, shownMessage } from './message.ts';
import { payloadText } from './rules/payload-text.ts';
import type { DraftAnswer, DraftRequest } from './rules/records.ts';
import { type Written, withQuote, writtenMessage } from './written.ts';

const AGAIN_MS = 15_000;
/** Browsers finish a request of this size even when its page has gone. */
const OUTLIVES_PAGE = 60_000;

export type Kept = { kept: true; warning?: string } | { kept: false; reason: string; answered: boolean };

/** For each message the end of its last save. */
const saves = new WeakMap<ComposeMessage, Promise<unknown>>();
/** Copies that only this page has, with what sends them again. */
const waiting = new Map<ComposeMessage, { written: Written; again: AbortController }>();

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

/** Ends the saves of a message that is about to be sent: its draft is known then, and none comes after it. */
export async function endSaves(message: ComposeMessage): Promise<void> {
  dropWaiting(message);
  await saves.get(message);
  dropWaiting(message);
}

/** Saves a copy of a message after the saves that were asked for before. */
export function saveDraft(message: ComposeMessage, written: Written): Promise<Kept> {
  dropWaiting(message);
  const save = async (): Promise<Kept> => {
    try {
      const { draft, warning } = await withQuote(written, (payload) => {
        const request: DraftRequest = { ...payload, draftId: message.draft?.id ?? '', requestId: message.id };
        const body = new Blob([...payloadText(request)]);
        const keepalive = document.visibilityState === 'hidden' && body.size < OUTLIVES_PAGE;
        return api<DraftAnswer>('/api/mail/draft', { method: 'POST', body, keepalive });
      });
      if (draft?.id) message.draft = { id: draft.id, profile: written.fields.profile };
      message.savedEdits = Math.max(message.savedEdits, written.edits);
      return { kept: true, warning };
    } catch (failure) {
      const { status, message: reason } = failure as { status?: number; message: string };
      // Somebody who has to sign in again does so in this page.
      return { kept: false, reason, answered: status !== undefined && ![401, 502, 503, 504].includes(status) };
    }
  };
  const saved = (saves.get(message) ?? Promise.resolve()).then(save);
  saves.set(message, saved);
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

/** What the composer shows, when the server does not have it yet. */
export function unsavedMessage(): { message: ComposeMessage; written: Written } | undefined {
  const message = shownMessage();
  if (message?.sending !== 'no' || !hasUnsavedEdits(message)) return undefined;
  const written = writtenMessage(message);
  return written.hasContent || message.comingFiles.size > 0 ? { message, written } : undefined;
}

/** A page can end at any moment once nobody sees it. */
export function keepWhenHidden(): void {
  if (document.visibilityState !== 'hidden') return;
  const unsaved = unsavedMessage();
  if (unsaved) void keepDraft(unsaved.message, unsaved.written);
}
