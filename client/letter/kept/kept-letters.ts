// The letters on this device. Each has a place of its own: what its writer saved and, beside it, what was written since. It is kept as one
// writes, so that no ended page, mailbox switch, other document or second window takes a letter away.
import { recall, recallForTab, remember, rememberedKeys, rememberForTab } from '#page/device/device-storage.ts';
import { ownKey } from '#page/device/own-key.ts';
import { newId } from '#page/rules/new-id.ts';
import { state as page } from '#page/state.ts';
import { $ } from '../dom.ts';
import { letterOwner, ownLetter } from '../owner.ts';
import { letterLineSpacing } from '../pages/line-spacing.ts';
import { letterPageBodies } from '../pages/pages.ts';
import { readLetterDraft } from '../rules/draft.ts';
import type { KeptLetter, LetterDraft } from '../rules/records.ts';
import { state } from '../state.ts';
import { setLetterActionStatus } from '../status.ts';
import { isDate } from '../writing/auto-rows.ts';
import { letterSnapshot } from '../writing/history.ts';
import { storePictures, sweepPictures, withNamedPictures } from './kept-pictures.ts';

const SAVED = 'zunt-letter-draft:';
const WRITTEN = 'zunt-letter-unsaved:';
const LAST = 'zunt-letter:';
/** The longest that new words stand on the pages alone. */
const WRITTEN_MS = 1000;
/** Of the time that somebody writes, keeping takes this part at most. */
const MOST_EFFORT = 50;

/** The letter on the pages: whose it is, and its place. Earlier releases had one place for each mailbox, which has no name. */
let place = newId();
/** What this window knows to stand there. */
let known = '';

export const letterPlace = (): string => place;

/** A document that came to be signed is no letter of one's own. */
export const isReceived = (): boolean => state.activeLetterTemplateId.startsWith('received:');

/** Earlier releases kept a letter for its mailbox alone. It goes on there for whoever's that is, and for all who read a team's. */
const olderKey = (kind: string, profile: string, of: string): string => kind + profile + (of && `:${of}`);
/** Where the name goes on with a mailbox, it began with a person. */
const OLDER_PLACE = /^(?:received:|[^:]*$)/;
const areOldOnesOwn = (profile: string): boolean => !page.mailboxes.find(({ id }) => id === profile)?.isOthers;

function keyOf(kind: string, profile: string, of: string): string {
  const older = olderKey(kind, profile, of);
  return areOldOnesOwn(profile) && read(older) !== null ? older : `${ownKey(kind)}${profile}:${of}`;
}

/** What the device had no room for. */
const keptHere = new Map<string, string>();
const read = (key: string): string | null => keptHere.get(key) ?? recall(key);
function write(key: string, text: string): void {
  remember(key, text);
  if (recall(key) === text) keptHere.delete(key);
  else keptHere.set(key, text);
}
export const isAtRisk = (): boolean => keptHere.size > 0;

const textOf = (draft: LetterDraft): string => JSON.stringify({ ...draft, placed: withNamedPictures(draft.placed) });

/** Its words are there at once; its pictures move to the device's files, so that there is room for other letters. */
async function moveOutPictures(key: string, { placed }: LetterDraft): Promise<void> {
  if (!(await storePictures(placed))) return;
  const draft = readLetterDraft(read(key));
  if (draft) write(key, textOf(draft));
}

/** Tells two states of a place apart: each ends with its time. */
const stampOf = (profile: string, of: string): string =>
  [WRITTEN, SAVED].map((kind) => read(keyOf(kind, profile, of))?.slice(-60) ?? '').join();
export const isChangedElsewhere = (): boolean => known !== stampOf(letterOwner(), place);

/** The letter on the pages belongs here from now on. */
export function takePlace(profile: string, of: string = newId()): void {
  ownLetter(profile);
  place = of;
  noteStored();
  letterIsKept();
}

const NOTHING = ',';
/** This window knows what stands in the letter's place. The tab goes on with it when it is loaded again. */
function noteStored(): void {
  known = stampOf(letterOwner(), place);
  if (known !== NOTHING) rememberForTab(LAST + letterOwner(), place);
}

export function letterDraft(): LetterDraft {
  return {
    documentName: $('#letterDocumentName').value,
    ...letterSnapshot(),
    templateId: state.activeLetterTemplateId,
    recipientId: state.letterSelectedRecipientId,
    filingKey: state.letterFilingKey,
    lineSpacing: letterLineSpacing(),
    instruction: $('#letterAiInstruction').value,
    received: state.letterReceived,
    savedAt: new Date().toISOString(),
  };
}

/** Which state of the letter was last saved or kept. */
let keptState = '';
const stateNow = (): string => [state.letterDocumentRevision, $('#letterDocumentName').value, $('#letterAiInstruction').value].join('\n');

/** What stands on the pages is what is stored. */
export function letterIsKept(): void {
  keptState = stateNow();
}
export const isLetterKept = (): boolean => keptState === stateNow();

/** Another window wrote in this place: each letter goes on in one of its own. */
function partFromOthers(): void {
  if (!isChangedElsewhere()) return;
  const isStillThere = stampOf(letterOwner(), place) !== NOTHING;
  place = newId();
  if (isStillThere) setLetterActionStatus('This letter was changed in another window. Both are kept.');
}

/** Throws what the device says when it has no room. */
export function storeLetterDraft(draft: LetterDraft): void {
  partFromOthers();
  const key = keyOf(SAVED, letterOwner(), place);
  try {
    localStorage.setItem(key, textOf(draft));
  } finally {
    // Where there was no room for them, there is for the next save.
    void moveOutPictures(key, draft);
  }
  forgetUnsavedLetter();
  letterIsKept();
}

/** Keeps what is written, unless it is saved as it stands. */
export function keepWrittenLetter(): void {
  if (!letterOwner() || isLetterKept()) return;
  partFromOthers();
  letterIsKept();
  if (!holdsOwnWork()) {
    forgetUnsavedLetter();
    return;
  }
  const key = keyOf(WRITTEN, letterOwner(), place);
  const draft = letterDraft();
  write(key, textOf(draft));
  void moveOutPictures(key, draft);
  noteStored();
}

let isWaiting = false;
let effort = 0;
/** Something changed: it is kept a moment later. */
export function keepLetterSoon(): void {
  if (isWaiting) return;
  isWaiting = true;
  setTimeout(
    () => {
      isWaiting = false;
      const began = performance.now();
      keepWrittenLetter();
      effort = performance.now() - began;
    },
    Math.max(WRITTEN_MS, MOST_EFFORT * effort),
  );
}

/** Back to what was saved, if anything was. */
export function forgetUnsavedLetter(): void {
  const key = keyOf(WRITTEN, letterOwner(), place);
  keptHere.delete(key);
  remember(key, undefined);
  noteStored();
}

/** Takes a letter away for good. */
export function removeLetter(profile: string, of: string): void {
  for (const kind of [WRITTEN, SAVED]) {
    keptHere.delete(keyOf(kind, profile, of));
    remember(keyOf(kind, profile, of), undefined);
  }
}

/** A letter as it was last written, saved or not. */
export function keptLetter(profile: string, of: string): KeptLetter | undefined {
  for (const kind of [WRITTEN, SAVED]) {
    const draft = readLetterDraft(read(keyOf(kind, profile, of)));
    if (draft) return { place: of, draft };
  }
  return undefined;
}

/** Those of a mailbox, the newest first. */
export function keptLetters(profile: string): KeptLetter[] {
  const places = new Set<string>();
  for (const key of [...keptHere.keys(), ...storedKeys()]) {
    for (const kind of [WRITTEN, SAVED]) {
      const first = `${ownKey(kind)}${profile}:`;
      if (key.startsWith(first)) places.add(key.slice(first.length));
      if (!areOldOnesOwn(profile)) continue;
      const older = kind + profile;
      if (key === older) places.add('');
      else if (key.startsWith(`${older}:`) && OLDER_PLACE.test(key.slice(older.length + 1))) places.add(key.slice(older.length + 1));
    }
  }
  return [...places]
    .flatMap((of) => keptLetter(profile, of) ?? [])
    .sort((one, other) => other.draft.savedAt.localeCompare(one.draft.savedAt));
}

const storedKeys = (): string[] => [...rememberedKeys(SAVED), ...rememberedKeys(WRITTEN)];

/** The letter that this tab showed last, else the newest. `except` are open in other windows. */
export function letterToGoOnWith(profile: string, except: ReadonlySet<string>): KeptLetter | undefined {
  const last = recallForTab(LAST + profile);
  const free = keptLetters(profile).filter((letter) => !letter.draft.received && !except.has(letter.place));
  return free.find((letter) => letter.place === last) ?? free[0];
}

/** The rows that every letter begins with are nobody's work, until something is written behind "Reference". */
export function holdsOwnWork(): boolean {
  const isWritten = (block: Element): boolean => {
    const { letterDateLine, letterReferenceLine } = (block as HTMLElement).dataset;
    const text = block.textContent!.trim();
    return !!text && !(letterDateLine && isDate(text)) && !(letterReferenceLine && text === 'Reference');
  };
  return letterPageBodies().some(
    (body) =>
      [...body.children].some(isWritten) || !!body.closest('.letter-page')!.querySelector('.letter-placed-asset, .letter-page-body img'),
  );
}

/** Makes room: pictures of letters that were kept before move out too, and those that no letter names go. */
export async function tidyKeptPictures(): Promise<void> {
  const letters = (): string[] => [...keptHere.keys(), ...storedKeys()];
  for (const key of letters()) {
    const draft = readLetterDraft(read(key));
    if (draft) await moveOutPictures(key, draft);
  }
  await sweepPictures((name) => letters().some((key) => read(key)?.includes(name)));
}
