// What this device keeps of a letter: the draft that its writer saved, and beside it what was never saved, so that no mailbox switch,
// other document or closed window takes a written letter away.
import { recall, remember } from '#page/device-storage.ts';
import { $ } from './dom.ts';
import { letterSnapshot } from './history.ts';
import { letterPageBodies } from './pages.ts';
import { readLetterDraft } from './rules/draft.ts';
import type { LetterDraft } from './rules/records.ts';
import { state } from './state.ts';

const saved = (profile: string): string => `zunt-letter-draft:${profile}`;
const unsaved = (profile: string): string => `zunt-letter-unsaved:${profile}`;

/** A document that came to be signed is no letter of one's own. */
export const isReceived = (): boolean => state.activeLetterTemplateId.startsWith('received:');

export function letterDraft(): LetterDraft {
  return {
    documentName: $('#letterDocumentName').value,
    ...letterSnapshot(),
    templateId: state.activeLetterTemplateId,
    recipientId: state.letterSelectedRecipientId,
    filingKey: state.letterFilingKey,
    savedAt: new Date().toISOString(),
  };
}

/** Which state of the letter was last saved or kept. */
let keptState = '';
const stateNow = (): string => `${state.letterDocumentRevision} ${$('#letterDocumentName').value}`;
/** What the device had no room for. */
const keptHere = new Map<string, string>();

/** What stands on the pages is what is stored. */
export function letterIsKept(): void {
  keptState = stateNow();
}

/** Throws what the device says when it has no room. */
export function storeLetterDraft(profile: string, draft: LetterDraft): void {
  localStorage.setItem(saved(profile), JSON.stringify(draft));
  letterIsKept();
  forgetUnsavedLetter(profile);
}

/** Keeps a letter that is about to leave the pages, unless it is saved as it stands. */
export function keepUnsavedLetter(profile: string): void {
  if (!profile || isReceived() || keptState === stateNow() || !holdsOwnWork()) return;
  const text = JSON.stringify(letterDraft());
  letterIsKept();
  remember(unsaved(profile), text);
  if (recall(unsaved(profile)) !== text) keptHere.set(profile, text);
}

export function forgetUnsavedLetter(profile: string): void {
  keptHere.delete(profile);
  remember(unsaved(profile), undefined);
}

/** What was last written for this mailbox, saved or not. */
export function storedLetter(profile: string): LetterDraft | undefined {
  const stored = [keptHere.get(profile) ?? recall(unsaved(profile)), recall(saved(profile))];
  for (const text of stored) {
    const draft = readLetterDraft(text);
    if (draft) return draft;
  }
  return undefined;
}

/** The rows that every letter begins with are nobody's work, until something is written behind "Reference". */
function holdsOwnWork(): boolean {
  const isWritten = (block: Element): boolean => {
    const { letterDateLine, letterReferenceLine } = (block as HTMLElement).dataset;
    const text = block.textContent!.trim();
    return !!text && !letterDateLine && !(letterReferenceLine && text === 'Reference');
  };
  return letterPageBodies().some(
    (body) =>
      [...body.children].some(isWritten) || !!body.closest('.letter-page')!.querySelector('.letter-placed-asset, .letter-page-body img'),
  );
}
