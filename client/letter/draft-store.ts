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

/** The letter as it was last saved or kept. */
let keptKey = '';
/** Also for devices that keep nothing. */
const keptHere = new Map<string, string>();

const keyOf = ({ documentName, pages, placed }: LetterDraft): string => JSON.stringify([documentName, pages, placed]);

/** Throws what the device says when it has no room. */
export function storeLetterDraft(profile: string, draft: LetterDraft): void {
  localStorage.setItem(saved(profile), JSON.stringify(draft));
  keptKey = keyOf(draft);
  forgetUnsavedLetter(profile);
}

/** Keeps a letter that is about to leave the pages, unless it is saved as it stands. */
export function keepUnsavedLetter(profile: string): void {
  if (!profile || isReceived() || !holdsOwnWork()) return;
  const draft = letterDraft();
  if (keyOf(draft) === keptKey) return;
  keptKey = keyOf(draft);
  const text = JSON.stringify(draft);
  keptHere.set(profile, text);
  remember(unsaved(profile), text);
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

/** The pages now show what is stored. */
export function letterIsKept(): void {
  keptKey = keyOf(letterDraft());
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
