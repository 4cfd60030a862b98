// The polish bubble: a pause in the writing brings it beside the words, with three things that it can do for them.
import { fetchAsOwner } from '#page/asking/page-owner.ts';
import { recall, remember } from '#page/device/device-storage.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { hostOf, placeIn } from './host.ts';
import { applyAnswer, type CutParagraph, joinPieces, keepsItsLook, linesOf, paragraphsOf, textOf, wordsIn } from './polish-lines.ts';
import type { PolishAnswer, PolishTask } from './rules/records.ts';

const FIELDS = '#composeBodyEditor, .letter-page-body';
const PAUSE_MS = 1400;
const LEAST_SIGNS = 3;
const CHOICE_MS = 7000;
const RESULT_MS = 10_000;
const FADING_MS = 260;
const LANGUAGE = 'zunt.polish.language';
const LANGUAGES = [
  ['English', 'English'],
  ['German', 'Deutsch'],
  ['French', 'Français'],
  ['Spanish', 'Español'],
  ['Italian', 'Italiano'],
  ['Portuguese', 'Português'],
  ['Russian', 'Русский'],
  ['Turkish', 'Türkçe'],
  ['Arabic', 'العربية'],
  ['Chinese', '中文'],
] as const;
const ANSWERED_MS = 60_000;
const NO_ANSWER = 'Z.U.N.T could not answer; your text is unchanged';
const DURING: Record<PolishTask, string> = { improve: 'improving', rewrite: 'rewriting', translate: 'translating into ' };
const DONE: Record<PolishTask, string> = { improve: 'Improved', rewrite: 'Rewritten', translate: 'Translated into ' };

const bubble = h('div', { class: 'liquid-bubble', role: 'group', 'aria-label': 'Z.U.N.T', hidden: true });
let pause = 0;
let fade = 0;
let field: HTMLElement | undefined;
let busy = false;
/** A finger that stays down brings the tools in a moment. */
let isHeld = false;
/** Brings the words back; false when something else was changed since. */
let undo: (() => boolean) | undefined;

const button = (act: string, label: string, more: Parameters<typeof h<'button'>>[1] = {}): HTMLElement =>
  h('button', { type: 'button', 'data-act': act, ...more }, label);

function showChoice(): void {
  bubble.replaceChildren(button('improve', 'Improve'), button('rewrite', 'Rewrite'), button('translate', 'Translate'));
}
function showLanguages(): void {
  const last = recall(LANGUAGE);
  bubble.replaceChildren(
    ...LANGUAGES.map(([name, own]) => button(`into:${name}`, own, { title: name, 'aria-pressed': name === last ? 'true' : null })),
  );
}
function showNote(note: string, canUndo = false): void {
  bubble.replaceChildren(h('span', { class: 'liquid-bubble-note', role: 'status' }, note), ...(canUndo ? [button('undo', 'Undo')] : []));
}

function hideBubble(): void {
  clearTimeout(fade);
  bubble.classList.remove('is-shown');
  setTimeout(() => {
    if (!bubble.classList.contains('is-shown')) bubble.hidden = true;
  }, FADING_MS);
}

function fadeLater(milliseconds = CHOICE_MS): void {
  clearTimeout(fade);
  fade = window.setTimeout(() => {
    if (!busy && !bubble.matches(':hover, :focus-within')) hideBubble();
    else fadeLater(milliseconds);
  }, milliseconds);
}

/** A text that is on its way, or whose window has gone, is not written on. */
const isWritten = (text: HTMLElement): boolean => text.isConnected && text.checkVisibility() && !text.closest('[inert]');

/** Where somebody writes, else the beginning of the text. */
function markIn(written: HTMLElement): { left: number; top: number; bottom: number } {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  if (range && written.contains(range.startContainer)) {
    const box = range.getBoundingClientRect();
    if (box.width || box.height || box.top) return box;
  }
  const { left, top, bottom } = written.getBoundingClientRect();
  const line = Math.min(bottom, top + 40);
  return { left: left + 16, top: line, bottom: line };
}

/** The words in sight. */
function wordBoxes(written: HTMLElement): DOMRect[] {
  const texts = document.createTreeWalker(written, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  const boxes: DOMRect[] = [];
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    if (!text.textContent?.trim()) continue;
    range.selectNodeContents(text);
    boxes.push(...range.getClientRects());
  }
  return boxes.filter(({ top, bottom }) => bottom > 0 && top < innerHeight);
}

const AWAY = 10;
/** A place near the caret where the bubble covers no words: under the line, over it, beside it, or below the whole text. */
function freeSpot(written: HTMLElement, mark: { top: number; bottom: number }, left: number): { x: number; y: number } | undefined {
  const { offsetWidth: width, offsetHeight: height } = bubble;
  const boxes = wordBoxes(written);
  const covers = (x: number, y: number): boolean =>
    boxes.some((box) => box.left < x + width && box.right > x && box.top < y + height && box.bottom > y);
  const beside = (mark.top + mark.bottom - height) / 2;
  const ends = boxes.filter(({ top, bottom }) => top < beside + height && bottom > beside).map(({ right }) => right);
  const spots = [
    { x: left, y: mark.bottom + AWAY },
    { x: left, y: mark.top - height - AWAY },
    { x: Math.max(left, ...ends) + 2 * AWAY, y: beside },
    { x: left, y: Math.max(mark.bottom, ...boxes.map(({ bottom }) => bottom)) + AWAY },
  ];
  const most = { x: Math.min(innerWidth, written.getBoundingClientRect().right) - width - 8, y: innerHeight - height - 8 };
  return spots.find(({ x, y }) => x <= most.x && y >= 8 && y <= most.y && !covers(x, y));
}

function placeBubble(): void {
  if (!field || !isWritten(field)) {
    hideBubble();
    return;
  }
  const host = hostOf(field);
  if (bubble.parentElement !== host) host.append(bubble);
  const mark = markIn(field);
  const text = field.getBoundingClientRect();
  bubble.hidden = false;
  placeIn(host, bubble, 0, 0);
  const { offsetWidth: width, offsetHeight: height } = bubble;
  const inText = Math.max(Math.min(mark.left - 12, text.right - width - 8), text.left);
  const left = Math.max(8, Math.min(inText, innerWidth - width - 8));
  const below = mark.bottom + 10;
  const fits = below + height < Math.min(innerHeight, text.bottom + height) - 8;
  const { x, y } = freeSpot(field, mark, left) ?? { x: left, y: fits ? below : Math.max(8, mark.top - height - 10) };
  placeIn(host, bubble, x, y);
  bubble.classList.add('is-shown');
}

function say(note: string, milliseconds: number, canUndo = false): void {
  showNote(note, canUndo);
  placeBubble();
  fadeLater(milliseconds);
}

/** A letter is one text, however many pages it has. */
const rootsOf = (written: HTMLElement): HTMLElement[] =>
  written.matches('.letter-page-body') ? [...document.querySelectorAll<HTMLElement>('.letter-page-body')] : [written];
const tellOwners = (roots: readonly HTMLElement[]): void => {
  for (const root of roots) root.dispatchEvent(new Event('input', { bubbles: true }));
};

async function ask(task: PolishTask, language: string, blocks: readonly string[]): Promise<PolishAnswer> {
  const answer = await fetchAsOwner('/api/zunt/polish', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ task, language, blocks }),
    signal: AbortSignal.timeout(ANSWERED_MS),
  });
  const said = ((await answer.json().catch(() => null)) ?? {}) as Partial<PolishAnswer> & { detail?: string; error?: string };
  if (!answer.ok) throw new Error(said.detail || said.error || NO_ANSWER);
  if (!Array.isArray(said.blocks) || said.blocks.length !== blocks.length || said.blocks.some((block) => typeof block !== 'string')) {
    throw new Error("Z.U.N.T's answer did not match your text; it is unchanged");
  }
  return said as PolishAnswer;
}

async function polish(task: PolishTask, language = ''): Promise<void> {
  if (busy || !field) return;
  const roots = rootsOf(field);
  const letter = field.matches('.letter-page-body') ? services.letter : undefined;
  const paragraphs = paragraphsOf(roots.flatMap(linesOf));
  if (paragraphs.length === 0) return say('Write your text first.', 3000);
  busy = true;
  const cut: CutParagraph[] = [];
  const written: Element[] = [];
  for (const pieces of paragraphs) {
    const whole = pieces.length > 1 ? await letter?.wholeParagraph(pieces) : undefined;
    if (whole) cut.push({ pieces, whole, words: pieces.map(({ textContent }) => textContent).join('') });
    written.push(whole ?? pieces[0]!);
  }
  const blocks = written.filter(keepsItsLook);
  if (blocks.length === 0) {
    busy = false;
    return say('Lines with links or mixed styles stay as you wrote them.', 4000);
  }
  const sent = blocks.map(textOf);
  showNote(`Z.U.N.T is ${DURING[task]}${language}…`);
  bubble.classList.add('is-busy');
  placeBubble();
  try {
    const answer = await ask(task, language, sent);
    // The message was sent meanwhile, or another one has taken its place.
    if (!isWritten(field) || !paragraphs.some(([first]) => first!.isConnected)) return hideBubble();
    // A letter takes it back as it does everything else.
    const step = await letter?.letterStep();
    cut.forEach(joinPieces);
    const applied = applyAnswer(blocks, sent, answer.blocks);
    tellOwners(roots);
    step?.reworded();
    undo = () => {
      if (step) return step.takeBack();
      applied.undo();
      if (field) tellOwners(rootsOf(field));
      return true;
    };
    const some = applied.changed < written.length ? ' Some lines stay as you wrote them.' : '';
    showNote(`${DONE[task]}${language && (answer.language || language)}.${some}`, applied.changed > 0);
    placeBubble();
  } catch (failure) {
    showNote((failure instanceof TypeError || failure instanceof DOMException ? '' : (failure as Error).message) || NO_ANSWER);
    placeBubble();
  } finally {
    busy = false;
    bubble.classList.remove('is-busy');
    fadeLater(RESULT_MS);
  }
}

function choose(act: string): void {
  if (act === 'translate') {
    showLanguages();
    placeBubble();
    fadeLater();
  } else if (act === 'undo') {
    const isBack = undo?.();
    undo = undefined;
    say(isBack ? 'Your text is back.' : 'Something else was changed since. Undo takes it back step by step.', 3000);
  } else if (act.startsWith('into:')) {
    const language = act.slice('into:'.length);
    remember(LANGUAGE, language);
    void polish('translate', language);
  } else void polish(act as PolishTask);
}

function onInput({ isTrusted, target }: Event): void {
  const written = isTrusted && !busy && target instanceof Element ? target.closest<HTMLElement>(FIELDS) : null;
  if (!written) return;
  clearTimeout(pause);
  if (!bubble.hidden) hideBubble();
  field = written;
  pause = window.setTimeout(() => {
    if (!isWritten(written) || wordsIn(written).trim().length < LEAST_SIGNS || !hostOf(written).contains(document.activeElement)) return;
    // Whoever has the tools open is busy with the text already.
    if (isHeld || document.querySelector('.is-listed, .is-floating')) return;
    // What was typed may have gone on overleaf.
    field = document.activeElement?.closest<HTMLElement>(FIELDS) ?? written;
    showChoice();
    placeBubble();
    fadeLater();
  }, PAUSE_MS);
}

/** Called once. */
export function installPolish(): void {
  document.body.append(bubble);
  document.addEventListener('input', onInput, true);
  document.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented || !bubble.classList.contains('is-shown')) return;
      // The message below stays.
      event.preventDefault();
      event.stopPropagation();
      hideBubble();
    },
    true,
  );
  const noteHeld = ({ type }: Event): void => {
    isHeld = type === 'pointerdown';
  };
  for (const sign of ['pointerdown', 'pointerup', 'pointercancel'])
    document.addEventListener(sign, noteHeld, { capture: true, passive: true });
  // The menu key asks for the tools as a press does.
  for (const asked of ['pointerdown', 'contextmenu']) {
    document.addEventListener(
      asked,
      ({ target }) => {
        if (!busy && !bubble.hidden && !bubble.contains(target as Node)) hideBubble();
      },
      { capture: true, passive: true },
    );
  }
  // A press leaves the caret where somebody writes.
  bubble.addEventListener('pointerdown', (event) => event.preventDefault());
  bubble.addEventListener('mousedown', (event) => event.preventDefault());
  bubble.addEventListener('click', ({ target }) => {
    const act = (target as Element).closest<HTMLElement>('[data-act]')?.dataset.act;
    if (act) choose(act);
  });
}
