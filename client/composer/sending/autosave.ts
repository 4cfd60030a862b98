// When a message is saved without a press: as one writes, once files are in it, when the line is back, and when its page ends.
import { APP_EMBED } from '#page/page-flags.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { type ComposeMessage, followEdits, hasUnsavedEdits, isShown, shownMessage } from '../message.ts';
import { composeNotice } from '../notice.ts';
import { saveAtEnd, saveDraft, savesOf, saveWords, sayNotSaved, type Unsaved, unsavedMessage, waitingCopies } from './drafts.ts';

/** So long may the newest words stand in the page alone. */
const WRITTEN_MS = 10_000;
/** The first ones of a message: from then on there is a draft to come back to. */
const FIRST_WORDS_MS = 1000;

/** A window of the composer's own that is loaded again shows the same message. */
function nameInAddress({ id, profile }: ComposeMessage): void {
  if (APP_EMBED !== 'compose') return;
  const address = new URL(location.href);
  address.searchParams.set('written', id);
  address.searchParams.set('profile', profile);
  if (address.href !== location.href) history.replaceState(history.state, '', address);
}

let isSaving = false;
/** Saves what the composer shows without a word, unless something is wrong with it. */
async function saveQuietly(): Promise<void> {
  const message = shownMessage();
  if (!message) return;
  if (isSaving) {
    const unsaved = unsavedMessage();
    if (unsaved?.written.hasContent) await saveWords(message, unsaved.written);
    return;
  }
  isSaving = true;
  await savesOf(message).last?.end;
  const unsaved = unsavedMessage();
  const saved = unsaved?.written.hasContent ? await saveDraft(unsaved.message, unsaved.written) : undefined;
  isSaving = false;
  if (!saved || !isShown(message) || message.sending !== 'no') return;
  if (saved.kept && saved.warning) composeNotice(saved.warning, true);
  else if (!saved.kept && saved.answered) sayNotSaved(saved);
  if (hasUnsavedEdits(message)) saveSoon();
}

let next: { timer: ReturnType<typeof setTimeout>; due: number } | undefined;
function saveSoon(): void {
  const wait = shownMessage()?.draft ? WRITTEN_MS : FIRST_WORDS_MS;
  const due = performance.now() + wait;
  if (next && next.due <= due) return;
  clearTimeout(next?.timer);
  const timer = setTimeout(() => {
    next = undefined;
    void saveQuietly();
  }, wait);
  next = { timer, due };
}

followEdits((message, isSettled) => {
  nameInAddress(message);
  if (isSettled) void saveQuietly();
  else saveSoon();
});

// What could not be saved for want of a line is saved as soon as there is one.
addEventListener('online', () => {
  const message = shownMessage();
  if (message && savesOf(message).isUnanswered) void saveQuietly();
});

/** All that stands in this page alone. */
function onlyHere(): Unsaved[] {
  const shown = unsavedMessage();
  return [...(shown ? [shown] : []), ...waitingCopies()];
}

function wouldBeLost({ message, written }: Unsaved): boolean {
  const { isUnanswered, arriving } = savesOf(message);
  // Without a draft the next page has nothing to come back to should these words be lost on their way.
  return !message.draft || !navigator.onLine || isUnanswered || !arriving?.isWhole || arriving.edits !== written.edits;
}

unfinished({
  keep() {
    for (const { message, written } of onlyHere()) saveAtEnd(message, written);
  },
  finish: saveQuietly,
  isAtRisk: () => onlyHere().some(wouldBeLost),
});
