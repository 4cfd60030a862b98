// Mends misspelt words a moment after somebody stops typing: never the word that they are at, and none a second time, so that whoever
// puts their own spelling back keeps it.
import { api } from '#page/asking/api.ts';
import { $$ } from '#page/dom.ts';
import { state } from '#page/state.ts';
import type { SpellingAnswer } from './rules/records.ts';
import { hasWords, placesOf } from './rules/spelling.ts';

const SPELLING_FIELDS = '#composeSubject, #composeBodyEditor, .letter-page-body, #teamMessageBody';
/** What stands in a text without being written in it. */
const APART = 'select, button, .letter-placed-asset, .compose-inline-image';
const SPELLING_PAUSE_MS = 1500;
const MOST_SENT = 30_000;

type PlainField = HTMLInputElement | HTMLTextAreaElement;
const isPlain = (field: Element): field is PlainField => field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;

const spellingTimers = new WeakMap<Element, number>();
/** The text that was last looked at, or that the corrections left. */
const spellingChecked = new WeakMap<Element, string>();
const spellingKept = new Set<string>();

/** Where a keyboard builds a word just now, which it sets in its own time: a text that changes under it would double the word. */
let composing: Element | undefined;

/** Undo and redo lead to the word that was mended. Whoever writes goes on where they were: from the one place to the other. */
const carets = new Map<string, readonly [start: number, end: number]>();
const ledTo = (step: string, { selectionStart, selectionEnd, value }: PlainField): string =>
  [step, selectionStart, selectionEnd, value].join(' ');

export function scheduleSpellingCheck(event: Event): void {
  const { isTrusted, target, type } = event;
  // Chromium doesn't call the end of a word its own.
  const isTyped = isTrusted || type === 'compositionend';
  const field = isTyped && target instanceof Element ? target.closest(SPELLING_FIELDS) : null;
  if (!field) return;
  const caret = isPlain(field) && carets.get(ledTo((event as InputEvent).inputType, field));
  if (caret) field.setSelectionRange(...caret);
  if (type === 'compositionstart') composing = field;
  if (type === 'compositionend') composing = undefined;
  clearTimeout(spellingTimers.get(field));
  spellingTimers.set(
    field,
    window.setTimeout(() => void checkSpellingAsWritten(field), SPELLING_PAUSE_MS),
  );
}

function spellingTextNodes(field: Element): Text[] {
  const walker = document.createTreeWalker(field, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, (node) =>
    node instanceof Element ? (node.matches(APART) ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_SKIP) : NodeFilter.FILTER_ACCEPT,
  );
  const nodes: Text[] = [];
  while (walker.nextNode()) nodes.push(walker.currentNode as Text);
  return nodes;
}

const spellingFieldText = (field: Element): string =>
  (isPlain(field)
    ? field.value
    : spellingTextNodes(field)
        .map(({ data }) => data)
        .join(' ')
  ).trim();

/** What goes out encrypted is read by nobody on its way, nor before it. A prepared invitation holds a password. */
function isSecret(field: Element): boolean {
  if (field.id !== 'teamMessageBody') return !!field.closest('#composeDialog') && !!$$<HTMLInputElement>('#composeEncrypted')[0]?.checked;
  const { messageSealed, posDemoInvitation, posDemoInvitationTarget, messageTarget } = state;
  return !!messageSealed || (!!posDemoInvitation && posDemoInvitationTarget === messageTarget);
}

export async function checkSpellingAsWritten(field: Element): Promise<void> {
  if (!field.isConnected || composing === field || isSecret(field)) return;
  const text = spellingFieldText(field);
  if (!hasWords(text) || spellingChecked.get(field) === text) return;
  spellingChecked.set(field, text);
  const body = JSON.stringify({ text: text.slice(0, MOST_SENT) });
  const answer = await api<SpellingAnswer>('/api/zunt/spelling', { method: 'POST', body }).catch(() => undefined);
  if (composing === field) {
    // The end of the word asks again.
    spellingChecked.delete(field);
    return;
  }
  // Whoever typed on meanwhile has started another check.
  if (!answer?.corrections || !field.isConnected || spellingFieldText(field) !== text) return;
  let corrected = 0;
  for (const { word, suggestion } of answer.corrections) {
    if (!word || spellingKept.has(word)) continue;
    const count = correctSpelling(field, word, suggestion);
    if (count > 0) spellingKept.add(word);
    corrected += count;
  }
  if (corrected === 0) return;
  spellingChecked.set(field, spellingFieldText(field));
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertReplacementText' }));
}

/**
 * Mends where somebody writes as if by keys, all places in one step back, and tells nobody yet: where a script sets the text, undo leads
 * to its beginning, and redo writes it twice.
 */
function typeOver(field: PlainField, places: number[], word: string, suggestion: string): void {
  const { value, selectionStart, selectionEnd, scrollLeft, scrollTop } = field;
  const grown = suggestion.length - word.length;
  const moved = (caret: number): number => caret + grown * places.filter((start) => start + word.length <= caret).length;
  const before = [selectionStart!, selectionEnd!] as const;
  const after = [moved(before[0]), moved(before[1])] as const;
  const mended = places.reduce((text, start) => text.slice(0, start) + suggestion + text.slice(start + word.length), value);
  const [start, end] = [places.at(-1)!, places[0]! + word.length];
  const hush = (event: Event): void => event.stopImmediatePropagation();
  field.addEventListener('input', hush, { capture: true });
  field.setSelectionRange(start, end);
  carets.set(ledTo('historyUndo', field), before);
  document.execCommand('insertText', false, mended.slice(start, moved(end)));
  carets.set(ledTo('historyRedo', field), after);
  field.removeEventListener('input', hush, { capture: true });
  // A full field takes only some letters from keys.
  if (field.value !== mended) field.value = mended;
  field.setSelectionRange(...after);
  // By then every browser has led to the caret. Whoever reads elsewhere stays there.
  requestAnimationFrame(() => field.scrollTo(scrollLeft, scrollTop));
}

/** Answers how many places were mended. */
export function correctSpelling(field: Element, word: string, suggestion: string): number {
  if (isPlain(field)) {
    const caret = field.matches(':focus') ? (field.selectionStart ?? undefined) : undefined;
    const places = placesOf(field.value, word, caret);
    if (caret === undefined) for (const start of places) field.setRangeText(suggestion, start, start + word.length, 'preserve');
    else if (places.length > 0) typeOver(field, places, word, suggestion);
    return places.length;
  }
  const selection = getSelection();
  const caret = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  let count = 0;
  for (const node of spellingTextNodes(field)) {
    if (!node.data.includes(word)) continue;
    const places = placesOf(node.data, word, caret?.startContainer === node ? caret.startOffset : undefined);
    for (const start of places) node.replaceData(start, word.length, suggestion);
    count += places.length;
  }
  return count;
}
