// The bank's status line: how things went, said beside what was pressed as well.
import { notes } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { bank } from './page.ts';

/** The same words beside the button that was pressed, where its person looks. */
let beside: HTMLElement | undefined;

/** The status line says that something could not be read. */
let isUnread = false;

/** An answer came while its person was writing on. */
let isMissed = false;

/** Says in the status line alone how things went. Without words it is emptied. */
export function say(text = '', isBad = false): void {
  isUnread = false;
  isMissed = false;
  bank.status.textContent = text;
  bank.status.classList.toggle('bad', isBad);
  unsayBeside();
}

/** Says it in the status line and in a form, beside its button. Whoever still `looks` there is led to it. */
export function sayBeside(form: Element | undefined, how: 'waits' | 'done' | 'bad', text: string, looks = how !== 'waits'): void {
  say(text, how === 'bad');
  isMissed = !looks;
  const button = form?.isConnected && text ? [...form.children].findLast((part) => part.matches('button, :has(> button)')) : undefined;
  if (!button) return;
  beside = h('p', { class: `bk-said ${how}`, 'aria-hidden': 'true' }, how === 'done' && icon('i-circle-check'), text);
  notes.add(beside);
  button.after(beside);
  if (looks) beside.scrollIntoView({ block: 'nearest' });
}

/** Whoever writes on has read how their last press went. What came meanwhile stays until the next press. */
export function unsayRead(): void {
  if (!isMissed) say();
}

/** It may no longer hold for what is written now. */
export function unsayRefusal(form: Element): void {
  if (beside?.matches('.bad') && form.contains(beside)) unsayRead();
}

/** Leaves it to the status line, and to whatever says it elsewhere. */
export function unsayBeside(): void {
  beside?.remove();
  beside = undefined;
}

/** Says that something could not be read, until the bank is read again. */
export function sayUnread({ message }: Error): void {
  say(message, true);
  isUnread = true;
}

/** The bank was read. */
export function unsayUnread(): void {
  if (isUnread) say();
}
