// Small parts that the register's tabs are made of.
import type { ApiError } from '#page/asking/ask-server.ts';
import { sayAtField } from '#page/forms/say-at-field.ts';
import { busy } from '#page/sending/busy.ts';
import { mayRetry } from '#page/waiting/retry.ts';
import { lasting, working } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { learnOutcome } from './api.ts';
import { catchingUp } from './coming-back.ts';
import { render } from './page.ts';
import { showInSheet } from './sheets.ts';

/** Where the actions of a box say what happens. */
export const message = (): HTMLElement => h('p', { class: 'xr-msg', role: 'status', 'data-key': 'said' });

const lines = new Map<string, HTMLElement>();
/** One for every drawing of a box: what went wrong is still said there once it is drawn anew, or opened again. */
export function lineOf(box: string): HTMLElement {
  const line = lines.get(box) ?? message();
  lines.set(box, line);
  return line;
}

const said = new WeakMap<HTMLElement, string>();
/** Whether these are its last words. A browser that translates the page shows others. */
export const stillSays = (line: HTMLElement, text: string | undefined): boolean => said.get(line) === text;

export function say(line: HTMLElement, text: string, isError = false): void {
  said.set(line, text);
  if (line.textContent !== text) line.textContent = text;
  line.classList.toggle('is-error', isError);
  line.removeAttribute(PASSING);
}

/** Says what was done, until somebody writes on: then it is no longer true. */
export function sayDone(line: HTMLElement, text: string): void {
  say(line, text);
  // The box may be drawn anew by then.
  document.addEventListener('input', () => stillSays(line, text) && say(line, ''), { once: true });
}
export const SAVED = 'Saved.';

const PASSING = 'data-passing';
/** Says what is under way; the words go when it is done. */
export function sayMeanwhile(line: HTMLElement, text: string): void {
  say(line, text);
  line.setAttribute(PASSING, '');
}

export const note = (...text: (string | Node)[]): HTMLElement => h('p', { class: 'xr-note' }, ...text);
const empty = (text: string): HTMLElement => h('p', { class: 'xr-empty quiet' }, text);

/** Something could not be read. */
export const failed = (words: string, again: () => void): HTMLElement =>
  h(
    'p',
    { class: 'xr-failed', role: 'status' },
    h('span', {}, words),
    h('button', { class: 'button', type: 'button', 'data-reads': '', onclick: again }, 'Try again'),
  );

/** A step that is drawn anew only when it would look another: what is typed in it, or open in it, stays. */
export const steady = (key: string, node: HTMLElement | false | undefined): HTMLElement | false | undefined =>
  node && lasting(key, [node.outerHTML], () => ({ node }));

/** What a step shows while its fields are still to come. It is not taken for the whole step. */
export const loading = (): HTMLElement => h('p', { class: 'xr-note', 'data-unfinished': '' }, 'Loading…');

/**
 * Says a refusal at the field that it names, though its sheet be closed. The words go once something else stands there. Whoever has gone on
 * meanwhile is led nowhere.
 */
function leadTo({ message = '', payload }: Partial<ApiError>, line: HTMLElement, isAwaited: boolean): void {
  const field = payload?.field;
  if (typeof field !== 'string' || !field) return;
  const control = line.closest('.xr-box')?.querySelector<HTMLInputElement>(`[name="${CSS.escape(field)}"]`);
  if (!control) return;
  if (isAwaited) showInSheet(control);
  sayAtField(control, message, isAwaited);
  if (isAwaited) control.closest('.field')?.scrollIntoView({ block: 'nearest' });
  for (const type of ['input', 'change']) control.addEventListener(type, () => say(line, ''), { once: true });
}

/**
 * A button whose work runs once at a time; what goes wrong stands in the line. `about` names whose words these are, once the line stands
 * in another record's box. After a lost answer the words go once something has changed and `isDone`.
 */
export function act(
  label: string,
  look: string,
  line: HTMLElement,
  work: () => Promise<unknown> | undefined,
  about = (): string => '',
  isDone = (): boolean => true,
): HTMLButtonElement {
  const press = async (): Promise<void> => {
    const isThere = stillThere();
    button.disabled = true;
    working.add(button);
    say(line, '');
    // What another step was refused stands in sight at the foot of the box, and would seem to be the answer.
    const foot = line.closest('.xr-box')?.querySelector<HTMLElement>(`:scope > .xr-msg:not([${PASSING}])`);
    if (foot) say(foot, '');
    try {
      await busy(async () => {
        // Whoever only reads, prints or shares changes nothing, and a share sheet opens only right after the press.
        const late = button.dataset.reads === undefined && catchingUp();
        await late;
        if (late && !button.isConnected) throw new Error('This was changed on another device meanwhile. Look at it, and press again.');
        return work();
      });
      if (line.hasAttribute(PASSING)) say(line, '');
    } catch (failure) {
      const other = about();
      const words = other + (failure as Error).message;
      say(line, words, true);
      if (!other) leadTo(failure as Partial<ApiError>, line, isThere());
      if (mayRetry(failure)) void learnOutcome().then((isOther) => isOther && isDone() && stillSays(line, words) && say(line, ''));
    } finally {
      working.delete(button);
      button.disabled = false;
    }
  };
  const button = h('button', { class: `button ${look}`.trim(), type: 'button', onclick: press }, label);
  return button;
}

/** The same for a box that is drawn anew with its record, also when only the first part of the work was done. */
export const actAndDraw = (
  label: string,
  look: string,
  line: HTMLElement,
  work: () => Promise<unknown>,
  about?: () => string,
  isDone?: () => boolean,
): HTMLButtonElement => act(label, look, line, () => work().finally(render), about, isDone);

export const chip = (status: string, labels: Readonly<Record<string, string>> = {}): HTMLElement =>
  h('span', { class: 'chip xr-status', dataset: { status } }, labels[status] ?? status);

/** The day of a time. */
export const day = (time: string | undefined): string => (time ?? '').slice(0, 10);

type Cell = string | Node | (string | Node)[];

const FIGURES = new Set(['Qty.', 'Nominal value', 'Market price', 'Account value', 'Balance', 'Free', 'Shares', 'Ownership']);
const lookOf = (label = ''): string | undefined => (FIGURES.has(label) ? 'number' : undefined);

/** A table whose rows become cards of named values on narrow screens. */
export function table(
  columns: readonly string[],
  rows: readonly { cells: Cell[]; current?: boolean }[],
  none: string,
  look = '',
): HTMLElement {
  if (rows.length === 0) return empty(none);
  return h(
    'div',
    { class: 'xr-scroll' },
    h(
      'table',
      { class: `table xr-table ${look}`.trim() },
      h(
        'thead',
        {},
        h(
          'tr',
          {},
          columns.map((label) => (label ? h('th', { scope: 'col', class: lookOf(label) }, label) : h('td'))),
        ),
      ),
      h(
        'tbody',
        {},
        rows.map(({ cells, current }) =>
          h(
            'tr',
            { 'aria-current': current && 'true' },
            cells.map((cell, place) => h('td', { class: lookOf(columns[place]), 'data-label': columns[place] }, ...[cell].flat())),
          ),
        ),
      ),
    ),
  );
}

/** Values with their names; those without a value are left out. */
export const facts = (entries: readonly (readonly [label: string, value: string | undefined])[]): HTMLElement =>
  h(
    'dl',
    { class: 'xr-facts' },
    entries.filter(([, value]) => value).map(([label, value]) => h('div', {}, h('dt', {}, label), h('dd', {}, value))),
  );
