// A step's fields lie in sheets: tiles that open in place, one at a time, and say what is filled in and whether something is missing.
import { h } from '#ui/h.ts';
import { holdPlace } from '#ui/hold-place.ts';
import { icon } from '#ui/icon.ts';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** Searches that help to fill a sheet are no part of it. */
const SEARCHES = '.xr-card-picker, .zunt-address-search, [type=search]';
const MOST_SHOWN = 3;
const LONGEST = 60;

/** What a control says in the summary. */
function shown(control: Control): string {
  if (control instanceof HTMLSelectElement) return control.value ? (control.selectedOptions[0]?.text ?? '') : '';
  if (control.type === 'checkbox') return (control as HTMLInputElement).checked ? (control.closest('label')?.textContent ?? '').trim() : '';
  if (control.type === 'file') return (control as HTMLInputElement).files?.[0]?.name ?? '';
  return control.type === 'hidden' ? '' : control.value.trim().slice(0, LONGEST);
}

const isEmpty = (control: Control): boolean =>
  control.type === 'checkbox' ? !(control as HTMLInputElement).checked : !control.value.trim();

const isToWrite = (control: Control): boolean =>
  control.matches(':is(textarea, [type=text], [type=email], [type=tel]):enabled') && isEmpty(control);

/** The first field that is missing, or that the sheet begins with, if somebody writes into it. */
function toWrite(fields: Element): Control | undefined {
  const controls = [...fields.querySelectorAll<Control>('input, select, textarea')];
  const missing = controls.find((control) => control.getAttribute('aria-required') === 'true' && isToWrite(control));
  return missing ?? controls.slice(0, 1).find(isToWrite);
}

export const sheets = (...cells: (HTMLElement | undefined)[]): HTMLElement => h('div', { class: 'xr-sheets' }, cells);

const closers = new WeakMap<Element, () => void>();

let made = 0;

export function sheet(title: string, ...body: (HTMLElement | undefined)[]): HTMLElement {
  made += 1;
  const id = `xr-sheet-${made}`;
  const fields = h('div', { class: 'xr-section-fields' }, ...body);
  const content = h('section', { id, class: 'xr-section-content', 'aria-label': title, hidden: true }, h('h3', {}, title), fields);
  const summary = h('small');
  const mark = h('span', { class: 'xr-mark' });
  const tile = h(
    'button',
    {
      class: 'xr-sheet',
      type: 'button',
      'aria-expanded': 'false',
      'aria-controls': id,
      'data-title': title,
      'data-reads': '',
      'data-collects': '',
    },
    h('strong', {}, title),
    summary,
    mark,
  );

  const sumUp = (): void => {
    const controls = [...fields.querySelectorAll<Control>('input, select, textarea')].filter((control) => !control.closest(SEARCHES));
    const said = controls.map(shown).filter(Boolean);
    const isMissing =
      controls.some((control) => control.getAttribute('aria-required') === 'true' && isEmpty(control)) ||
      [...fields.querySelectorAll('[data-one-of]')].some((group) => !group.querySelector(':checked'));
    const documents = [...fields.querySelectorAll('.xr-doc')].map(({ textContent }) => textContent);
    summary.textContent = [...said, ...documents].slice(0, MOST_SHOWN).join(' · ') || '—';
    const state = isMissing ? 'missing' : said.length > 0 ? 'done' : '';
    if (tile.dataset.state === state) return;
    tile.dataset.state = state;
    mark.replaceChildren(...(isMissing ? ['Missing'] : state ? [icon('i-circle-check')] : []));
  };

  const close = (): void => {
    if (content.hidden) return;
    content.hidden = true;
    tile.ariaExpanded = 'false';
    content.dispatchEvent(new Event('closed'));
  };
  closers.set(content, close);
  const press = (): void => {
    const wasClosed = content.hidden;
    for (const open of (tile.closest('.xr-sheets') ?? tile.parentElement!).querySelectorAll('.xr-section-content:not([hidden])')) {
      closers.get(open)?.();
    }
    if (wasClosed) open(tile);
  };
  tile.addEventListener('click', ({ detail }) => {
    holdPlace(tile, press);
    // Whoever writes on at once would close it by their first blank. Who has pressed a key goes through it from its beginning.
    if (detail && !content.hidden && matchMedia('(pointer: fine)').matches) toWrite(fields)?.focus({ preventScroll: true });
  });
  for (const type of ['input', 'change', 'closed', SHOWN]) content.addEventListener(type, sumUp);
  sumUp();
  return h('div', { class: 'xr-sheet-cell' }, tile, content);
}

const SHOWN = 'shown';
/** What a sheet holds was drawn by the page: its tile says so too. */
export const sumUpAround = (drawn: HTMLElement): void => void drawn.dispatchEvent(new Event(SHOWN, { bubbles: true }));

function open(tile: HTMLElement): void {
  tile.ariaExpanded = 'true';
  document.getElementById(tile.getAttribute('aria-controls')!)!.hidden = false;
}

/** Opens the sheet in which a control lies. */
export function showInSheet(control: Element): void {
  const isClosed = control.closest('.xr-section-content[hidden]');
  if (isClosed) control.closest('.xr-sheet-cell')!.querySelector<HTMLElement>('.xr-sheet')!.click();
}

const tilesIn = (pane: Element): HTMLElement[] => [...pane.querySelectorAll<HTMLElement>('.xr-sheet')];
/** A browser that translates the page shows other words. */
const titleOf = (tile: HTMLElement): string => tile.dataset.title!;

/** The sheets that are open, to be opened again in the next drawing of the same step; a tile that has the keyboard gets it back there. */
export function openSheets(pane: HTMLElement): () => void {
  const titles = [...pane.querySelectorAll<HTMLElement>('.xr-sheet[aria-expanded="true"]')].map(titleOf);
  const { activeElement } = document;
  const held = pane.contains(activeElement) && activeElement!.matches('.xr-sheet') && titleOf(activeElement as HTMLElement);
  return () => {
    const same = held && !pane.contains(activeElement) && tilesIn(pane).find((tile) => titleOf(tile) === held);
    if (same) same.focus({ preventScroll: true });
    for (const tile of pane.querySelectorAll<HTMLButtonElement>('.xr-sheet[aria-controls]'))
      if (titles.includes(titleOf(tile)) && !tile.disabled) open(tile);
  };
}
