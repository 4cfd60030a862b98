// Where the panels of the desk stand: in front, docked, full size, folded, and always on the part of the screen that is seen.
import type { Panel } from '../bridges.ts';
import { SIGN_IN_LEVEL } from '../floating/lifted-dialog.ts';
import { pageIn } from '../frames.ts';
import { type Box, dockedWidth, keptWhole, place } from '../rules/geometry.ts';
import { markManagedPage } from './managed-page.ts';
import { barOf, boxOf, button, desk, frameOf, levelOf, onPhone, openPanels, panels, put, view } from './state.ts';
import { syncWindowTheme } from './theme.ts';

const USED_LAST = 'is-used-last';

export function front(panel: Panel): void {
  const { classList } = desk.layer!;
  if (!classList.contains(USED_LAST)) desk.usedBefore = desk.stack;
  panel.style.zIndex = String(++desk.stack);
  classList.add(USED_LAST);
  markFront();
  syncWindowTheme();
}

/** The window in use is seen at once among the others. */
function markFront(): void {
  const open = openPanels();
  const highest = Math.max(...open.map(levelOf));
  for (const panel of open) panel.classList.toggle('is-front', levelOf(panel) === highest);
}

const isOneUsedAfter = (level: number): boolean => openPanels().some((panel) => levelOf(panel) > level);

/** The page's own windows lie over the panels again once one of them is used, or no panel is left that was used after them. */
export function letWindowsForward(): void {
  desk.layer?.classList.remove(USED_LAST);
}

/** From here up to a sign-in the pictures of chats float, and the dialogs that pages in panels lift into this one. */
const FLOATING = 2147483000;
/** Under the desk's own step. */
const BEHIND = '69';
let covered: { style: CSSStyleDeclaration; level: string; usedBefore: number }[] = [];

/** These lie behind a panel that is asked for after them, until they are used or no panel is left that was used since. */
export function coverFloating(): void {
  for (const { style } of document.body.children as HTMLCollectionOf<HTMLElement>) {
    const level = style.zIndex;
    if (+level < FLOATING || +level >= SIGN_IN_LEVEL) continue;
    covered.push({ style, level, usedBefore: desk.stack });
    style.zIndex = BEHIND;
  }
}

export function uncoverFloating(): void {
  covered = covered.filter(({ style, level, usedBefore }) => {
    if (style.zIndex !== BEHIND) return false;
    if (isOneUsedAfter(usedBefore)) return true;
    style.zIndex = level;
    return false;
  });
}

export function moveTo(panel: Panel, left: number, top: number): void {
  put(panel, place(view(), { ...boxOf(panel), left, top }));
}

const alone = new WeakMap<Panel, Box>();
/** A window of the panel's page stands beside it. Without a width it has gone, and the panel stands as before. */
export function standBeside(panel: Panel, left: number, width: number): void {
  if (width && !alone.has(panel)) alone.set(panel, boxOf(panel));
  const before = alone.get(panel);
  if (width) put(panel, { left, width: Math.min(width, before!.width) });
  else if (before) put(panel, { left: before.left, width: before.width });
  if (!width) alone.delete(panel);
  keepWhole([panel]);
}

function dockAt(panel: Panel, wanted: number): void {
  const width = dockedWidth(view(), wanted);
  put(panel, { width, height: innerHeight, left: innerWidth - width, top: 0 });
  docked();
}

/** Lets the page hold its own content beside a docked panel instead of under it. */
export function docked(): void {
  syncWindowTheme();
  markFront();
  if (!isOneUsedAfter(desk.usedBefore)) letWindowsForward();
  const panel = openPanels().find((each) => each.classList.contains('is-docked'));
  const root = document.documentElement;
  root.classList.toggle('zunt-docked', !!panel);
  if (panel) root.style.setProperty('--zunt-dock', panel.style.width);
  else root.style.removeProperty('--zunt-dock');
}

export function setFull(panel: Panel, full: boolean): void {
  if (panel.classList.contains('is-max') === full) return;
  if (full) setFolded(panel, false);
  panel.classList.toggle('is-max', full);
  showState(button(panel, 'max'), full, full ? 'Back to window' : 'Full size');
  keepWhole([panel]);
}

export function setFolded(panel: Panel, folded: boolean): void {
  if (panel.classList.contains('is-collapsed') === folded) return;
  if (folded) setFull(panel, false);
  panel.classList.toggle('is-collapsed', folded);
  showState(button(panel, 'min'), folded, folded ? 'Open again' : 'Minimise');
  keepWhole([panel]);
}

function showState(control: HTMLButtonElement, pressed: boolean, label: string): void {
  control.ariaPressed = String(pressed);
  control.ariaLabel = label;
  control.title = label;
}

/** Fits a panel, or all, to the device and to what an on-screen keyboard leaves of the screen. */
export function fitSeen(panel?: Panel): void {
  if (!desk.layer) return;
  const fitted = panel ? [panel] : panels();
  if (markPhone()) for (const each of fitted) setFolded(each, false);
  for (const each of fitted) {
    // A page that is still to come is told when it has loaded; to ask its empty frame now would cost as much as making it.
    if (each.classList.contains('zunt-loading')) continue;
    const page = pageIn(frameOf(each));
    if (page?.document.documentElement) markManagedPage(page, barOf(each));
  }
  const seen = seenHeight();
  const heights = fitted.map((each) => (seen === undefined ? '' : `${Math.max(0, Math.floor(seen - each.offsetTop))}px`));
  for (const [index, each] of fitted.entries()) each.style.maxHeight = heights[index]!;
}

/** A phone that unfolds, or gets a mouse, stops being one. */
function markPhone(): boolean {
  const phone = onPhone();
  desk.layer!.classList.toggle('is-phone', phone);
  if (phone) desk.moving?.end();
  return phone;
}

/** How far down the page is seen; undefined on devices that never cover it with a keyboard. */
function seenHeight(): number | undefined {
  const visible = window.visualViewport;
  if (!visible || (matchMedia('(pointer: fine)').matches && navigator.maxTouchPoints <= 1)) return undefined;
  const zoomed = Math.abs(visible.scale - 1) > 0.01;
  const heights = [innerHeight, desk.layer!.getBoundingClientRect().bottom];
  return Math.min(...heights, ...(zoomed ? [] : [visible.offsetTop + visible.height]));
}

/** Where panels were put when the browser window became too small for where they had stood. */
const pushed = new WeakMap<Panel, { from: Box; to: Box }>();
const isSame = (one: Box, other: Box): boolean => (['left', 'top', 'width', 'height'] as const).every((side) => one[side] === other[side]);

/**
 * Brings panels back into a browser window that changed its size, those that fill it once they no longer do. With room again they stand as
 * before, unless somebody has moved them meanwhile.
 */
export function keepWhole(changed: Panel[] = panels()): void {
  if (markPhone()) return;
  const measured = changed.map((panel) => [panel, boxOf(panel)] as const);
  for (const [panel, box] of measured) {
    if (panel.classList.contains('is-docked')) dockAt(panel, Number.parseFloat(panel.style.width));
    else if (!panel.classList.contains('is-max')) {
      const last = pushed.get(panel);
      const from = last && isSame(last.to, box) ? last.from : box;
      const to = keptWhole(view(), from);
      pushed.set(panel, { from, to });
      const { left, top, width, height } = to;
      put(panel, { left, top });
      if (width !== box.width) put(panel, { width });
      if (height !== box.height && !panel.classList.contains('is-collapsed')) put(panel, { height });
    }
  }
}
