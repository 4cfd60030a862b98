// The chat's writing box, its height, and what is written in it by others than the writer.

import { pause } from '#page/waiting/pause.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { chat } from './given.ts';
import { isTall, mostHeight } from './rules/sizes.ts';

export const field = (): HTMLTextAreaElement => chat.$('#teamMessageBody');

/**
 * Counts how often the messenger put other words into the box. Whoever waits for an answer about the words compares it, and writes nothing
 * when it has moved on.
 */
export let turn = 0;

const REST_MS = 800;
/** When a phone's keyboard last went on with a word that it still builds. */
let builtAt = -REST_MS;

/** Other words that come into the box then would make the keyboard write its own twice. Whoever rests has given it time to see them. */
export async function betweenWords(): Promise<void> {
  while (performance.now() - builtAt < REST_MS) await pause(50);
}

export function hearOthersWrite(changed: () => void): void {
  const growSoon = onceAFrame(grow);
  for (const kind of ['compositionupdate', 'compositionend'])
    field().addEventListener(kind, ({ type }) => {
      builtAt = type === 'compositionend' ? -REST_MS : performance.now();
    });
  chat.followPutWords(() => {
    fitted = 0;
    growSoon();
    turn += 1;
    changed();
  });
}

/** Writes for the writer, and says so like a key would. */
export function write(text: string): void {
  const box = field();
  const { selectionStart, selectionEnd, value } = box;
  const isWithin = document.activeElement === box && selectionEnd < value.length;
  box.value = text;
  // Whoever corrects a word further up goes on there, also behind words that others took the place of.
  const moved = text.length - value.length;
  if (isWithin && text.startsWith(value.slice(0, selectionEnd))) box.setSelectionRange(selectionStart, selectionEnd);
  else if (isWithin && text.endsWith(value.slice(selectionStart))) box.setSelectionRange(selectionStart + moved, selectionEnd + moved);
  field().dispatchEvent(new Event('input', { bubbles: true }));
}

/** How high the words were that the box was last fitted to. Other words than the writer's begin anew, and are shown at their end. */
let fitted = 0;

/** Fits the box to its words, up to its share of the conversation; from there on it scrolls. */
export function grow(): void {
  const box = field();
  const { scrollTop, scrollHeight, clientHeight } = box;
  const around = box.parentElement!;
  const row = around.parentElement!;
  // While somebody speaks, or looks at the chats on a phone, there is nothing to measure.
  if (!box.clientWidth) return;
  // Nothing around moves while it is measured, or the conversation would lose its place.
  row.style.height = `${row.offsetHeight}px`;
  around.classList.remove('is-tall');
  box.style.height = 'auto';
  box.style.maxHeight = 'none';
  const { lineHeight, paddingTop } = getComputedStyle(box);
  const sizes = { line: Number.parseFloat(lineHeight) || 24, padding: 2 * Number.parseFloat(paddingTop) || 22 };
  around.classList.toggle('is-tall', isTall(box.scrollHeight, sizes));
  const wanted = box.scrollHeight;
  const most = mostHeight(box.closest('.team-chat')?.clientHeight || innerHeight);
  box.style.height = `${Math.min(wanted, most)}px`;
  box.style.overflowY = wanted > most ? 'auto' : 'hidden';
  row.style.height = '';
  // Whoever sees where they write goes on seeing it, also above a phone's keyboard. Whoever has scrolled up to read stays there.
  const below = belowCaret(box);
  const wasSeen = Math.min(fitted, scrollHeight) - below - clientHeight - scrollTop < sizes.line;
  fitted = box.scrollHeight;
  box.scrollTop = wasSeen ? Math.max(scrollTop, fitted - below - box.clientHeight) : scrollTop;
}

/** How high the lines are that follow the one in which somebody writes. Only another box with the words before them can tell. */
function belowCaret(box: HTMLTextAreaElement): number {
  const { value, selectionEnd, clientWidth, scrollHeight } = box;
  const wordEnd = selectionEnd + value.slice(selectionEnd).search(/\s|$/);
  if (wordEnd === value.length) return 0;
  const before = box.cloneNode() as HTMLTextAreaElement;
  before.value = value.slice(0, wordEnd);
  before.style.cssText = `position:absolute;visibility:hidden;width:${clientWidth}px;height:0;overflow:hidden`;
  box.after(before);
  const below = scrollHeight - before.scrollHeight;
  before.remove();
  return below;
}
