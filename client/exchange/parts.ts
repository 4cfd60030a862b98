// What the member's part of the trading screen is made of.

import { ApiError } from '#page/asking/ask-server.ts';
import { isAwaitedIn, sayRefusal } from '#page/forms/say-at-field.ts';
import { drawInParts } from '#ui/draw-in-parts.ts';
import type { RowDrawing } from '#ui/draw-list.ts';
import { type Children, fill, lasting, type Part, working } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { config, state } from './state.ts';

export { fill, h };

export function write(node: Element, text: string): void {
  if (node.textContent !== text) node.textContent = text;
}

export function say(node: Element, text = '', isError = false): void {
  write(node, text);
  node.classList.toggle('is-error', isError);
  node.classList.remove('visually-hidden');
}

/** Says how it went to whoever pressed in this form and still waits there: on a phone the line may lie below the page's own bar. */
export function answer(node: Element, form: Element, text: string, isError = false): void {
  say(node, text, isError);
  if (isAwaitedIn(form)) node.scrollIntoView({ block: 'nearest' });
}

/** Says why a form was refused: at the field that the words name, else in its own line. That line is read aloud either way. */
export function sayFailure(node: Element, form: Element, failure: unknown): void {
  const { message } = failure as Error;
  const isAtField = sayRefusal(form, failure);
  if (isAtField) say(node, message, true);
  else answer(node, form, message, true);
  node.classList.toggle('visually-hidden', isAtField);
  // Whoever waited for it has read it, and it may no longer hold for what they write now.
  if (!isAtField && failure instanceof ApiError && isAwaitedIn(form))
    form.addEventListener('input', () => node.textContent === message && say(node), { once: true });
}

/** Where a form says what became of it; a redraw leaves the words there. */
export const messageLine = (): HTMLElement => h('p', { class: 'xc-message', role: 'status', 'data-kept': true });

export function mark(node: Element, direction: 'up' | 'down' | ''): void {
  node.classList.toggle('up', direction === 'up');
  node.classList.toggle('down', direction === 'down');
}

export type Head = readonly [label: string, isNumber?: boolean];
export interface Row {
  key: string;
  cells: Children;
}

const PHONE = 700;

const cell = (heads: readonly Head[], tag: 'th' | 'td', content: Children[number], index: number): HTMLElement =>
  fill(h(tag, { class: heads[index]![1] ? 'amount' : undefined }), content);
const headOf = (heads: readonly Head[]): HTMLElement =>
  h('thead', {}, h('tr', {}, ...heads.map(([label], index) => cell(heads, label ? 'th' : 'td', label, index))));
const rowOf = (heads: readonly Head[], { key, cells }: Row, old?: HTMLElement): HTMLElement =>
  fill(old ?? h('tr', { dataset: { key } }), ...cells.map((content, index) => cell(heads, 'td', content, index)));
/** On a phone it scrolls sideways, by keys too. */
const wide = (content: HTMLElement): HTMLElement =>
  h('div', { class: 'xc-wide-table', tabindex: innerWidth <= PHONE ? 0 : undefined }, content);
const nothing = (empty: string): HTMLElement => h('p', { class: 'quiet xc-empty' }, empty);

/** Without rows, the words that say so. */
export function table(heads: readonly Head[], rows: readonly Row[], empty: string): HTMLElement {
  if (!rows.length) return nothing(empty);
  const body = rows.map((row) => rowOf(heads, row));
  return wide(h('table', { class: 'table' }, headOf(heads), h('tbody', {}, body)));
}

interface LongRows<Item> {
  key(item: Item): string;
  cells(item: Item): Children;
}

/** The same for any number of rows: those that nobody sees are not drawn. */
export function longTable<Item>(
  heads: readonly Head[],
  items: readonly Item[],
  { key, cells }: LongRows<Item>,
  empty: string,
): HTMLElement {
  if (!items.length) return nothing(empty);
  const build = (): Part<readonly Item[]> => {
    const place = h('table', { class: 'table' }, headOf(heads));
    const row: RowDrawing<Item> = {
      key,
      mark: (item) => JSON.stringify(item),
      draw: (item, old) => rowOf(heads, { key: key(item), cells: cells(item) }, old),
    };
    return { node: wide(place), show: (rows) => drawInParts(place, { count: rows.length, from: 0, rows }, row) };
  };
  return lasting(`table ${heads.join()}`, [], build, items);
}

const NEWEST = 100;

/** What is long past needs no room until somebody looks for it. */
export function pastTable<Item>(heads: readonly Head[], items: readonly Item[], row: LongRows<Item>, empty: string): HTMLElement[] {
  const build = (): Part<readonly Item[]> => {
    const node = h('details', { class: 'xc-older' });
    return { node, show: (older) => fill(node, h('summary', {}, `Older · ${older.length}`), longTable(heads, older, row, '')) };
  };
  const newest = longTable(heads, items.slice(0, NEWEST), row, empty);
  return items.length > NEWEST ? [newest, lasting(`older ${heads.join()}`, [], build, items.slice(NEWEST))] : [newest];
}

/** A button that names what it does and with what; the area around it has the work (`onPress`). */
export const does = (
  work: string,
  label: string,
  { of = '', look = 'text-button', title }: { of?: string; look?: string; title?: string } = {},
): HTMLButtonElement =>
  h('button', { type: 'button', class: look, 'aria-label': title, dataset: { key: `${work} ${of}`, do: work, of } }, label);

type Press = (of: string, button: HTMLButtonElement) => unknown;

/** Hears the buttons of an area, also those that are drawn later. */
export function onPress(area: Element, works: Record<string, Press>): void {
  area.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('button[data-do]');
    const work = button && works[button.dataset.do!];
    if (work) void work(button.dataset.of ?? '', button);
  });
}

/** Nobody presses a button twice while its work runs. */
export async function whileBusy<Answer>(button: HTMLButtonElement, work: () => Promise<Answer>): Promise<Answer> {
  button.disabled = true;
  working.add(button);
  try {
    return await work();
  } finally {
    working.delete(button);
    button.disabled = false;
  }
}

/** In place of what is still to come, or could not be read. */
export const unread = (failure: string | undefined, again: () => unknown): HTMLElement =>
  h(
    'p',
    { class: 'quiet xc-empty', role: 'status' },
    failure ?? 'Loading…',
    failure !== undefined && [' ', h('button', { type: 'button', class: 'text-button', onclick: () => void again() }, 'Try again')],
  );

/** For a visitor the way to sign in, for anybody else who may not trade the reason. */
export const signInPrompt = (): HTMLElement =>
  state.isSignedIn
    ? h('p', { class: 'quiet xc-empty' }, 'Only a registered user trades here.')
    : does('sign-in', 'Login', { look: 'button xc-login' });

export function signIn(): void {
  if (state.isSignedIn) return;
  location.assign(`/register?next=${encodeURIComponent(location.pathname + location.search)}#login`);
}

const ALERT_MS = 5000;
const alerts = new WeakMap<Element, HTMLElement>();

/** Says on top of a pane what went wrong, and for so long no redraw takes it away. */
export function alertIn(pane: Element, text: string, milliseconds = ALERT_MS): void {
  alerts.get(pane)?.remove();
  const line = h('p', { class: 'xc-message is-error', role: 'alert', dataset: { key: 'alert' } }, text);
  alerts.set(pane, line);
  pane.prepend(line);
  setTimeout(() => {
    line.remove();
    if (alerts.get(pane) === line) alerts.delete(pane);
  }, milliseconds);
}

export const fillPane = (pane: Element, ...children: Children): Element => fill(pane, alerts.get(pane), ...children);

const labelOfStatus = (status: string): string => config.listing.statuses.find(([key]) => key === status)?.[1] ?? status;
export const statusChip = (status: string): HTMLElement => h('span', { class: 'xc-status', dataset: { status } }, labelOfStatus(status));
