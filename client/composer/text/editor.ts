// The text being written: filling it, the place where somebody writes, and what the tools do there.
import { withKeptMeaning } from '#mail/rules/kept-meaning.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { PICTURE_BOX, removeControls } from '../pictures/picture-box.ts';
import type { ComposeAttachment } from '../rules/records.ts';
import { sendPastedLooks } from './pasted-looks.ts';
import { readPlainText } from './plain-text.ts';
import { sendTableLines } from './tables.ts';

/** Where words can be written: the message, the signature and the quoted message. */
export const composeEditableContainers = (): HTMLElement[] => [$('#composeBodyEditor'), $('#composeSignature'), $('#composeForwarded')];
/** The one of them that something stands in. */
export const partAround = (place: Node | null): HTMLElement | undefined => composeEditableContainers().find((part) => part.contains(place));

/** The last selection that lay wholly within one of them. A press on a tool leaves it as it was. */
let composeSelection: Range | undefined;

export const forgetComposeSelection = (): void => {
  composeSelection = undefined;
};
export const rememberPlace = (place: Range): void => {
  composeSelection = place.cloneRange();
};
/** The remembered selection, and the part of the message that holds it. */
export function rememberedSelection(): { range: Range; part: HTMLElement } | undefined {
  const range = composeSelection;
  const part = range && partAround(range.commonAncestorContainer);
  return range && part && { range, part };
}

export function rememberComposeSelection(): void {
  const selection = getSelection();
  const { anchorNode, focusNode } = selection ?? {};
  if (!selection?.rangeCount || !anchorNode || !focusNode) return;
  if (partAround(anchorNode)?.contains(focusNode)) composeSelection = selection.getRangeAt(0).cloneRange();
}

export function selectRange(range: Range): void {
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
  rememberComposeSelection();
}

/** Brings the writer back to where they wrote last, else to the end of the message. */
export function returnToWriting(): void {
  // The browser tells of a moved caret a moment later.
  rememberComposeSelection();
  const { range, part = $('#composeBodyEditor') } = rememberedSelection() ?? {};
  part.focus({ preventScroll: true });
  // Selected anew, a caret would forget that bold, say, was switched off there.
  if (range && isSelected(range)) return;
  if (range) selectRange(range);
  else if (part.lastChild) putComposeCaret(part);
}

function isSelected({ startContainer, startOffset, endContainer, endOffset }: Range): boolean {
  const now = getSelection()?.rangeCount ? getSelection()!.getRangeAt(0) : undefined;
  return (
    now?.startContainer === startContainer &&
    now.startOffset === startOffset &&
    now.endContainer === endContainer &&
    now.endOffset === endOffset
  );
}

/** Tells everybody who follows the text that a tool changed it. */
export function changed(part: HTMLElement = $('#composeBodyEditor')): void {
  part.dispatchEvent(new Event('input', { bubbles: true }));
}

/** The same where a picture was changed, if it still stands in the text. */
export function changedAround(box: HTMLElement): void {
  const part = partAround(box);
  if (part) changed(part);
}

/** What can be switched on and off for the words to come, and the elements that carry it. */
const SWITCHES = { bold: 'b, strong', italic: 'i, em', underline: 'u' };
const switchedOn = (): string[] => Object.keys(SWITCHES).filter((name) => document.queryCommandState(name));

export function lettersBefore(part: HTMLElement, caret: Range): number {
  const before = document.createRange();
  before.setStart(part, 0);
  before.setEnd(caret.startContainer, caret.startOffset);
  return before.toString().length;
}

/** Makes a list, or ends one, and leaves the caret and the looks of the words to come as they are: Chromium begins at the line's start. */
function changeList(command: string): void {
  const { range, part } = rememberedSelection() ?? {};
  if (!range?.collapsed || !part) {
    document.execCommand(command);
    if (part) freeLists(part);
    return;
  }
  const letters = lettersBefore(part, range);
  const looks = switchedOn();
  document.execCommand(command);
  freeLists(part);
  if (lettersBefore(part, getSelection()!.getRangeAt(0)) !== letters) putCaretAfter(part, letters);
  const now = switchedOn();
  for (const name of Object.keys(SWITCHES)) if (looks.includes(name) !== now.includes(name)) document.execCommand(name);
}

/** Most browsers make a list within its paragraph, and whatever is written below would belong to that one line. */
function freeLists(part: HTMLElement): void {
  const selection = getSelection()!;
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  const around = [...part.querySelectorAll('p:has(> :is(ol, ul))')].filter(({ childNodes }) =>
    [...childNodes].every(({ nodeName }) => nodeName === 'OL' || nodeName === 'UL'),
  );
  for (const paragraph of around) paragraph.replaceWith(...paragraph.childNodes);
  if (around.length > 0 && anchorNode && focusNode) selection.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
}

export function putCaretAfter(part: HTMLElement, letters: number): void {
  const texts = document.createTreeWalker(part, NodeFilter.SHOW_TEXT);
  let left = letters;
  for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
    if (left <= text.length) {
      getSelection()!.collapse(text, left);
      return;
    }
    left -= text.length;
  }
}

/** A new line takes over bold from the one above even where it was just switched off, and it would come back with the next click. */
export function dropSwitchedOff({ inputType }: InputEvent): void {
  const { anchorNode, isCollapsed } = getSelection()!;
  const inner = anchorNode instanceof Element ? anchorNode : anchorNode?.parentElement;
  const line = inner?.closest('p, div, li');
  if (inputType !== 'insertParagraph' || !isCollapsed || !line || line.textContent || !$('#composeBodyEditor').contains(line)) return;
  const looks = switchedOn();
  const carried = Object.entries(SWITCHES).flatMap(([name, carriers]) =>
    looks.includes(name) ? [] : [...line.querySelectorAll(carriers)],
  );
  if (carried.length === 0) return;
  for (const carrier of carried) carrier.replaceWith(...carrier.childNodes);
  const end = line.querySelector('br');
  if (end) getSelection()!.collapse(end.parentNode, 0);
  const now = switchedOn();
  for (const name of looks) if (!now.includes(name)) document.execCommand(name);
}

/** Runs one of the browser's editing commands where somebody wrote last. */
export function formatCompose(command: string, value?: string): void {
  returnToWriting();
  if (command.endsWith('List')) changeList(command);
  else document.execCommand(command, false, value);
  applyComposeFont();
  rememberComposeSelection();
}

/** Links the selected words, else writes the address as a link, and the caret goes on behind it. */
export function linkWords(address: string): void {
  returnToWriting();
  const range = getSelection()!.getRangeAt(0);
  if (!range.collapsed) {
    formatCompose('createLink', address);
    const chosen = getSelection()!.getRangeAt(0);
    // Still chosen, they would go with the next letter. A line that was chosen by three presses ends where the next one begins.
    const link = [...document.querySelectorAll('a')].findLast((each) => chosen.intersectsNode(each));
    if (link) putCaretAfter(link, link.textContent.length);
    rememberComposeSelection();
    return;
  }
  const behind = new Text('\u00a0');
  range.insertNode(behind);
  behind.before(h('a', { href: address }, address));
  getSelection()!.collapse(behind, 1);
  rememberComposeSelection();
  changed(rememberedSelection()?.part);
}

/** An empty line to write on. */
export const writingLine = (): HTMLParagraphElement => h('p', {}, h('br'));

export function emptyComposeText(): void {
  $('#composeBodyEditor').replaceChildren();
  $('#composeBody').value = '';
  forgetComposeSelection();
}

/** Puts plain text below what somebody has written by now: paragraphs at empty lines. */
export function addComposeText(text: string): void {
  const paragraphs = text
    .replaceAll('\r\n', '\n')
    .split(/\n\s*\n/)
    .filter(Boolean);
  const editor = $('#composeBodyEditor');
  // An empty line waits there for the first word.
  if (!editor.textContent) editor.replaceChildren();
  editor.append(
    ...paragraphs.map((paragraph) => h('p', {}, ...paragraph.split('\n').flatMap((line, index) => (index ? [h('br'), line] : [line])))),
  );
  // A file that comes with it stands below it.
  forgetComposeSelection();
}

/** The message as plain text. */
export function composeText(): string {
  const text = readPlainText($('#composeBodyEditor'));
  $('#composeBody').value = text;
  return text;
}

/** Gives an empty message its first line, so that every line of it becomes a paragraph, whatever the browser. */
export function beginFirstLine(): void {
  const editor = $('#composeBodyEditor');
  const isEmpty = editor.childNodes.length === 0 || (editor.childNodes.length === 1 && editor.firstChild instanceof HTMLBRElement);
  if (!isEmpty) return;
  const line = writingLine();
  editor.replaceChildren(line);
  if (document.activeElement === editor) putComposeCaret(line);
}

const isBlank = (node: Node | null): boolean => node?.nodeType === Node.TEXT_NODE && !node.textContent?.trim();

/** What stands last in an element, blanks aside. */
function lastIn(element: Node): Node | null {
  let node = element.lastChild;
  while (isBlank(node)) node = node!.previousSibling;
  return node;
}

/** Keeps a line to write on below a picture or a table that ends the message. */
export function ensureComposeWritingLine(editor: HTMLElement = $('#composeBodyEditor')): HTMLElement | null {
  let last = lastIn(editor);
  while (last instanceof Element && !last.matches(PICTURE_BOX) && last.childNodes.length > 0) last = lastIn(last);
  const ending = last instanceof Element ? last : last?.parentElement;
  if (!ending?.closest(`${PICTURE_BOX}, table`)) return null;
  const line = writingLine();
  editor.append(line);
  return line;
}

export function putComposeCaret(line: Node): void {
  const range = document.createRange();
  range.selectNodeContents(line);
  // An empty line's break only holds it open. Behind it, a word that a keyboard builds before it sets it would be written twice.
  range.collapse(line.childNodes.length === 1 && line.firstChild instanceof HTMLBRElement);
  selectRange(range);
}

/** For whoever was writing in a text that was put anew: browsers begin at its first letter. */
export function goOnAtEnd(): void {
  const editor = $('#composeBodyEditor');
  editor.focus({ preventScroll: true });
  putComposeCaret(ensureComposeWritingLine() ?? editor.lastElementChild ?? editor);
}

/** A click beside or below the text writes on in the nearest line under it. */
export function onComposeBodyClick(event: Event): void {
  const editor = $('#composeBodyEditor');
  if (event.target !== editor || !getSelection()?.isCollapsed) return;
  const lines = [...editor.children].filter((child) => !child.matches(PICTURE_BOX) && !child.querySelector(PICTURE_BOX));
  const { clientY } = event as MouseEvent;
  const line = lines.find((one) => one.getBoundingClientRect().bottom >= clientY) ?? ensureComposeWritingLine() ?? lines.at(-1);
  if (line) putComposeCaret(line);
}

const SIZE_STEPS: Record<string, number> = { 2: 10, 3: 12, 4: 14, 5: 18, 6: 24 };

/** The message's size. Small figures are steps, as the browsers' own size command counts them. */
export function composeFontSize(value: string = $('#composeFontSize').value): string {
  const size = Number(value);
  return `${size > 7 ? size : (SIZE_STEPS[value] ?? 12)}px`;
}

/** Phones zoom into text below 16 px, and then their keyboard lies over the page: to them the usual 15 px are shown as 16. */
const ON_PHONES = '(pointer: coarse) and (max-width: 960px)';

/** Shows the message in its own font, in the reader's text size. What is sent carries the plain size. */
export function applyComposeFont(): void {
  const textSize = Number(getComputedStyle(document.documentElement).getPropertyValue('--zunt-text')) || 1;
  const { style } = $('#composeBodyEditor');
  style.fontFamily = $('#composeFont').selectedOptions[0]?.dataset.stack ?? 'Arial, sans-serif';
  const size = Number.parseFloat(composeFontSize()) * textSize;
  style.fontSize = `${matchMedia(ON_PHONES).matches ? (size * 16) / 15 : size}px`;
  style.lineHeight = $('#composeLineHeight').value;
}

export const hasPicture = (): boolean => !!$('#composeBodyEditor').querySelector('img');

/** A picture that stands for a file says so by the file's name, as long as the file travels with it. */
function nameFile(picture: HTMLElement, files: readonly ComposeAttachment[], id: string | undefined): void {
  const { name } = files.find(({ embedded }) => embedded && embedded === id) ?? { name: picture.dataset.zuntAttachment };
  if (name && files.some((file) => file.name === name)) picture.dataset.zuntAttachment = name;
  else delete picture.dataset.zuntAttachment;
}

/** The message as it is sent: pictures without their boxes, and no empty lines around it. */
export function composeFormattedHtml(files: readonly ComposeAttachment[]): string {
  const editor = $('#composeBodyEditor');
  applyComposeFont();
  const { fontFamily, lineHeight } = editor.style;
  const sent = editor.cloneNode(true) as HTMLElement;
  sendPastedLooks(editor, sent);
  sendTableLines(editor, sent);
  removeControls(sent);
  for (const box of sent.querySelectorAll<HTMLElement>(PICTURE_BOX)) {
    const picture = box.querySelector('img');
    if (picture) nameFile(picture, files, box.dataset.attachmentId);
    box.replaceWith(...box.childNodes);
  }
  // Browsers make lists within paragraphs, where no document can have them.
  for (const paragraph of sent.querySelectorAll('p:has(> :is(ol, ul))')) paragraph.replaceWith(h('div', {}, ...paragraph.childNodes));
  const isEmpty = (node: ChildNode | null): boolean =>
    !!node && !node.textContent?.trim() && !(node instanceof Element && (node.matches('img') || node.querySelector('img')));
  while (isEmpty(sent.firstChild)) sent.firstChild!.remove();
  while (isEmpty(sent.lastChild)) sent.lastChild!.remove();
  if (sent.lastChild instanceof HTMLParagraphElement) {
    const { style } = sent.lastChild;
    style.margin ||= '0';
    style.marginBottom = '0';
  }
  const whole = h('div', {}, ...sent.childNodes);
  Object.assign(whole.style, { fontFamily, fontSize: composeFontSize(), lineHeight });
  return withKeptMeaning(whole.outerHTML);
}
