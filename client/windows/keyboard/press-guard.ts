// What nobody has decided presses nothing: the second half of a double press, an Enter that is still held, and one that only sets a word.
//
// A double press does a thing once. The second half of it comes within half a second, before anybody can have read what the first one
// changed: where the control under the pointer was drawn, moved, woken or renamed since, that press is nobody's decision and goes. So
// does one that would close what the first one opened, and one that comes just after a slow answer has changed what was pressed.
// What stayed as it was (keypads, steppers, arrows) takes every press; where such a control is drawn anew at each press, `data-quick`
// on it or around it says so. Buttons that work therefore need nothing but `setLoading`, or `disabled`, while they do.
import { outermostPage } from '../frames.ts';
import { inUse, pageInUse } from './keyboard.ts';

const DOUBLE_PRESS_MS = 500;
/** No system waits longer before a key that is held goes on pressing. */
const FIRST_REPEAT_MS = 2000;
/** A thumb's second press lands so far from its first. */
const SAME_PLACE = 24;
const MOVED = 16;
const CONTROLS =
  'button, a[href], summary, label, input, select, [role="button"], [role="link"], [role="tab"], [role="switch"], [role="option"], [role^="menuitem"], [role="row"]';
/** Here a second press only moves the caret or chooses a word. */
const WRITTEN_IN =
  'textarea, [contenteditable], input:not([type="button"], [type="submit"], [type="reset"], [type="image"], [type="checkbox"], [type="radio"], [type="file"])';
/** What these open may still be on its way: a second press would take the first one back. */
const OPENS = '[aria-haspopup], [aria-expanded], [popovertarget], summary';
const SLEEPING = ['disabled', 'aria-disabled', 'inert'];
const ASLEEP = ':disabled, [aria-disabled="true"], [inert] *';
/** Nobody has read by then what an answer has changed. */
const UNREAD_MS = 350;

declare global {
  interface Window {
    /** True once this window drops the second half of a double press. */
    zuntPressGuard?: boolean;
    /** Of the outermost page: the last press on any page of this tab, in places of the screen. */
    zuntLastPress?: { at: number; x: number; y: number; page: Window };
  }
}

/** A control as it was when it was pressed. */
interface Pressed {
  control: Element;
  name: string;
  x: number;
  y: number;
}

const nameOf = (control: Element): string => {
  const { originalHtml, ...marks } = (control as HTMLElement).dataset ?? {};
  return JSON.stringify([control.textContent, control.getAttribute('aria-label'), control.getAttribute('href'), marks]);
};

function look(target: Element): Pressed {
  const control = target.closest(CONTROLS) ?? target;
  const { x, y } = control.getBoundingClientRect();
  return { control, name: nameOf(control), x, y };
}

let pressed: Pressed | undefined;
/** By an Enter, which may still be held. */
let held: Pressed | undefined;
/** Whether the touch was judged by its first click. A label passes that on to its field, as another one. */
let isJudged = false;
/** What had the keyboard until this press, such as the window that the first half opened: its person writes on there. */
let before: HTMLElement | Window | undefined;
/** What slept and woke since the last press. */
const woken = new Set<Node>();
/** What was pressed last sleeps. Its answer may come much later, under whoever presses on by then. */
let isAsleep = false;
let wokenAt = 0;
/** Ends the watch over what wakes. */
let resting: ReturnType<typeof setTimeout> | undefined;

function noteWoken(records: MutationRecord[]): void {
  for (const { target, attributeName, oldValue } of records)
    if (oldValue !== null && !(target as Element).hasAttribute(attributeName!)) woken.add(target);
}

const wakes = new MutationObserver((records) => {
  noteWoken(records);
  const sleeps = !!pressed?.control.isConnected && pressed.control.matches(ASLEEP);
  if (isAsleep && !sleeps) {
    wokenAt = performance.timeOrigin + performance.now();
    watchWakes();
  }
  isAsleep = sleeps;
});

function watchWakes(within = DOUBLE_PRESS_MS): void {
  clearTimeout(resting);
  resting = setTimeout(() => {
    if (!isAsleep) wakes.disconnect();
  }, within);
  // An answer wakes what was pressed, or takes it away.
  wakes.observe(document, { subtree: true, childList: true, attributeFilter: SLEEPING, attributeOldValue: true });
}

const isOther = (now: Pressed, before: Pressed): boolean => now.control !== before.control || now.name !== before.name;

function isAnother(now: Pressed, before: Pressed): boolean {
  if (isOther(now, before) || now.control.matches(OPENS)) return true;
  if (Math.hypot(now.x - before.x, now.y - before.y) > MOVED) return true;
  noteWoken(wakes.takeRecords());
  return [...woken].some((part) => part.contains(now.control));
}

function guard(press: MouseEvent): void {
  // Keys and scripts press what they name.
  if (
    isJudged ||
    !press.isTrusted ||
    !(press.target instanceof Element) ||
    (press.screenX === 0 && press.screenY === 0 && press.detail === 0)
  )
    return;
  isJudged = true;
  const last = outermostPage().zuntLastPress;
  // The time at the mouse, however late a busy page hears of it.
  const at = performance.timeOrigin + press.timeStamp;
  const isSamePlace = !!last && Math.hypot(press.screenX - last.x, press.screenY - last.y) < SAME_PLACE;
  const isDouble = isSamePlace && at - last.at < DOUBLE_PRESS_MS;
  const isUnread = isSamePlace && last.page === window && at - wokenAt < UNREAD_MS;
  outermostPage().zuntLastPress = { at, x: press.screenX, y: press.screenY, page: window };
  const now = look(press.target);
  const isHasty =
    (isUnread && !!pressed && isOther(now, pressed)) || (isDouble && (last.page !== window || !pressed || isAnother(now, pressed)));
  if (isHasty && !press.target.closest(`[data-quick], ${WRITTEN_IN}`)) {
    // Who goes on pressing goes on not having looked: what was first pressed stays the measure.
    press.preventDefault();
    press.stopImmediatePropagation();
    before?.focus({ preventScroll: true });
    watchWakes();
    return;
  }
  pressed = now;
  woken.clear();
  wakes.disconnect();
  watchWakes();
  isAsleep = false;
  wokenAt = 0;
}

/**
 * Enter that is held goes on pressing: also the question or the field that its first press has brought, and what sends once it has sent.
 * It goes on for lines that are written, and for steps.
 */
function guardHeld(press: KeyboardEvent): void {
  const { target } = press;
  if (press.key !== 'Enter' || !(target instanceof Element)) return;
  if (!press.repeat) woken.clear();
  watchWakes(FIRST_REPEAT_MS);
  const now = look(target);
  const goesOn =
    target.closest('[data-quick]') ||
    (held &&
      // Fields in `data-pages` are the pages of one text.
      (target.closest('[data-pages]') ?? now.control).contains(held.control) &&
      (target.matches('textarea, [contenteditable]') || !(target.matches('input') || isAnother(now, held))));
  if (press.repeat && !goesOn) {
    press.preventDefault();
    press.stopImmediatePropagation();
  } else held = now;
}

function forget(): void {
  outermostPage().zuntLastPress = undefined;
}

/** Whoever writes with a keyboard that builds words sets a word by Enter, and chooses it by arrows: no list and no form means these. */
const CHOOSES_WORDS = /^(?:Enter|Escape|Tab|Arrow)/;
const FOR_WORDS = 229;
function leaveToKeyboard(press: KeyboardEvent): void {
  // Safari has ended the word by then, and names its key alone.
  if (!press.isComposing && press.keyCode !== FOR_WORDS) return;
  // Held for a moment, an Enter that sets a word would send it.
  held = undefined;
  if (CHOOSES_WORDS.test(press.key)) press.stopImmediatePropagation();
}

/** Installed before anything else listens, and once in a window. */
export function guardPresses(): void {
  if (window.zuntPressGuard) return;
  window.zuntPressGuard = true;
  addEventListener('keydown', leaveToKeyboard, { capture: true });
  addEventListener('keydown', guardHeld, { capture: true });
  // An Enter that is still held when the keyboard comes back was pressed in another page.
  addEventListener('blur', () => (held = undefined));
  addEventListener('click', guard, { capture: true });
  addEventListener(
    'pointerdown',
    () => {
      isJudged = false;
      before = inUse() ?? pageInUse();
    },
    { capture: true },
  );
  // Who has written something since presses for its sake.
  for (const writing of ['keydown', 'beforeinput']) addEventListener(writing, forget, { capture: true });
}
