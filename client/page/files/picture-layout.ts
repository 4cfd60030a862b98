// The menu that says how a picture stands with the text, in a mail as in a letter. A right click, the menu key or a held finger opens it.
import './picture-layout.css';
import { h } from '#ui/h.ts';
import { keepPlaced } from '#ui/keep-placed.ts';

/** For each choice its words, and its drawing: lines of text, and the picture among them. A gap parts groups. */
const LAYOUTS = [
  ['inline', 'In line with text', 'M1 3h16M1 12h3M14 12h3', 'M6 7h6v7H6z'],
  [],
  ['square', 'Square', 'M1 2h16M11 6h6M11 10h6M1 14h16', 'M1 5h6v6H1z'],
  ['tight', 'Tight', 'M1 2h16M9 6h8M9 10h8M1 14h16', 'M1 11l3-6 3 6z'],
  ['through', 'Through', 'M1 2h16M6 6h11M8 10h9M1 14h16', 'M1 11l3-6 3 6z'],
  ['topbottom', 'Top and bottom', 'M1 2h16M1 14h16', 'M6 5h6v6H6z'],
  [],
  ['behind', 'Behind text', 'M1 2h16M1 6h16M1 10h16M1 14h16', 'M5 3h8v10H5z'],
  ['front', 'In front of text', 'M1 2h16M1 6h16M1 10h16M1 14h16', 'M5 3h8v10H5z'],
  [],
  ['text', 'Move with text'],
  ['page', 'Fix position on the page'],
] as const;
export type PictureLayout = NonNullable<(typeof LAYOUTS)[number][0]>;

export interface LayoutState {
  /** What is ticked. */
  wrap: PictureLayout;
  move?: PictureLayout;
  /** Shown, but not to be had here. */
  disabled?: readonly PictureLayout[];
  note?: string;
}

interface LayoutMenu extends LayoutState {
  /** The point of the screen where it opens. */
  x: number;
  y: number;
  host?: HTMLElement;
  pick(value: PictureLayout): void;
}

const EDGE = 8;
let closeOpen: (() => void) | undefined;
const closeLayoutMenu = (): void => closeOpen?.();
/** Whoever holds a picture down moves it no further once its menu has come. */
export const isLayoutMenuOpen = (): boolean => !!closeOpen;

function layoutMenu({ x, y, wrap, move, disabled = [], note, host = document.body, pick }: LayoutMenu): HTMLElement {
  closeLayoutMenu();
  const before = document.activeElement as HTMLElement | null;
  const entries = LAYOUTS.map(([value, label, lines, picture]) => {
    if (!value) return h('hr', { class: 'picture-layout-line' });
    const isTicked = value === wrap || value === move;
    const choose = (): void => {
      closeLayoutMenu();
      pick(value);
    };
    return h(
      'button',
      {
        type: 'button',
        role: lines ? 'menuitemradio' : 'menuitemcheckbox',
        'aria-checked': String(isTicked),
        disabled: disabled.includes(value),
        dataset: { layout: value },
        onclick: choose,
      },
      h('span', { class: 'picture-layout-tick', 'aria-hidden': 'true' }, isTicked ? '✓' : ''),
      lines && drawing(lines, picture),
      label,
    );
  });
  const menu = h(
    'div',
    {
      class: 'menu glass picture-layout-menu',
      role: 'menu',
      'aria-label': 'Layout options',
      tabindex: '-1',
      onkeydown: (event) => onKey(event, menu),
    },
    ...entries,
    note && h('small', { class: 'picture-layout-note' }, note),
  );
  menu.popover = 'manual';
  host.append(menu);
  menu.showPopover();
  place(menu, x, y);
  menu.focus({ preventScroll: true });
  const open = new AbortController();
  const { signal } = open;
  const close = (): void => {
    open.abort();
    const isHere = menu.contains(document.activeElement);
    menu.hidePopover();
    menu.remove();
    if (isHere) before?.focus({ preventScroll: true });
    if (closeOpen === close) closeOpen = undefined;
  };
  closeOpen = close;
  document.addEventListener('pointerdown', ({ target }) => !menu.contains(target as Node) && close(), { capture: true, signal });
  keepPlaced(() => place(menu, x, y), close, { signal });
  addEventListener('blur', close, { signal });
  return menu;
}

/** Where it lands depends on the window it stands in, which can be moved and zoomed. */
function place(menu: HTMLElement, x: number, y: number): void {
  const within = (point: number, size: number, room: number): number => Math.max(EDGE, Math.min(point, room - size - EDGE));
  Object.assign(menu.style, { left: `${x}px`, top: `${y}px` });
  const { left, top, width, height } = menu.getBoundingClientRect();
  menu.style.left = `${x + within(x, width, innerWidth) - left}px`;
  menu.style.top = `${y + within(y, height, innerHeight) - top}px`;
}

function onKey(event: KeyboardEvent, menu: HTMLElement): void {
  const choices = [...menu.querySelectorAll<HTMLElement>('button:not(:disabled)')];
  const at = choices.indexOf(document.activeElement as HTMLElement);
  if (event.key === 'Escape' || event.key === 'Tab') closeLayoutMenu();
  else if (event.key === 'ArrowDown') choices[(at + 1) % choices.length]?.focus();
  else if (event.key === 'ArrowUp') choices.at(at < 0 ? -1 : at - 1)?.focus();
  else return;
  event.preventDefault();
  event.stopPropagation();
}

function drawing(lines: string, picture: string): SVGSVGElement {
  const make = <Tag extends 'svg' | 'path'>(tag: Tag, properties: Record<string, string>): SVGElementTagNameMap[Tag] => {
    const element = document.createElementNS('http://www.w3.org/2000/svg', tag);
    for (const [name, value] of Object.entries(properties)) element.setAttribute(name, value);
    return element;
  };
  const svg = make('svg', { viewBox: '0 0 18 16', 'aria-hidden': 'true' });
  svg.append(make('path', { d: lines }), make('path', { d: picture, class: 'picture' }));
  return svg;
}

interface LayoutBinding {
  selector: string;
  /** Pictures that lie behind the text answer for a press on it. */
  under?: string;
  /** Without an answer no menu opens. */
  state(picture: HTMLElement): LayoutState | undefined;
  pick(picture: HTMLElement, value: PictureLayout): void;
}

const HELD_MS = 520;
const SLACK = 10;
/** Some systems ask for the menu once more after a held finger. */
const SAME_PRESS_MS = 1200;

/** Gives every picture in `root` its menu, those that come later too. */
export function bindLayoutMenu(root: HTMLElement, { selector, under, state, pick }: LayoutBinding): void {
  const pictureAt = ({ target, clientX, clientY }: MouseEvent): HTMLElement | undefined => {
    const hit = (target as Element).closest<HTMLElement>(selector);
    if (hit || !under) return hit ?? undefined;
    return document
      .elementsFromPoint(clientX, clientY)
      .find((element): element is HTMLElement => element.matches(under) && root.contains(element));
  };
  const open = (picture: HTMLElement, x: number, y: number): void => {
    const shown = state(picture);
    const host = picture.closest<HTMLElement>('dialog:modal') ?? document.body;
    if (shown) layoutMenu({ ...shown, x, y, host, pick: (value) => pick(picture, value) });
  };
  let held: { picture: HTMLElement; at: number } | undefined;
  let pressed: { x: number; y: number; timer: number } | undefined;
  const release = (): void => {
    clearTimeout(pressed?.timer);
    pressed = undefined;
  };
  root.addEventListener('contextmenu', (event) => {
    const picture = pictureAt(event);
    if (!picture) return;
    event.preventDefault();
    const isRepeated = held?.picture === picture && event.timeStamp - held.at < SAME_PRESS_MS;
    held = undefined;
    if (isRepeated) return;
    const { left, top, width, height } = picture.getBoundingClientRect();
    const isByKey = event.clientX === 0 && event.clientY === 0;
    open(picture, isByKey ? left + width / 2 : event.clientX, isByKey ? top + height / 2 : event.clientY);
  });
  const early = { capture: true, passive: true };
  root.addEventListener(
    'pointerdown',
    (press) => {
      release();
      const picture = press.pointerType === 'mouse' ? undefined : pictureAt(press);
      if (!picture) return;
      const { clientX: x, clientY: y } = press;
      const timer = window.setTimeout(() => {
        held = { picture, at: performance.now() };
        open(picture, x, y);
      }, HELD_MS);
      pressed = { x, y, timer };
    },
    early,
  );
  root.addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      if (pressed && Math.hypot(clientX - pressed.x, clientY - pressed.y) > SLACK) release();
    },
    early,
  );
  root.addEventListener('pointerup', release, early);
  root.addEventListener('pointercancel', release, early);
}
