// The tools of the mail, the composer and the letter as one list at the pointer: a right click brings it, or a finger that is held where
// the device has nothing of its own to offer.
import { caretAt } from '#ui/caret-at.ts';
import { h } from '#ui/h.ts';
import { keepPlaced } from '#ui/keep-placed.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { isPhone, replay } from './host.ts';
import { PICTURES } from './liquid.ts';
import { focusFirst, isAskedByKey } from './menu-key.ts';

/** Menus that open from a list. */
const OWN_MENUS = '.compose-font-list, .compose-attach-menu, #composeAttachMenu, .picture-layout-menu';
const HELD_MS = 520;
const SLACK = 10;
const QUIET_MS = 400;
const GAP = 28;
const MARGIN = 8;
const LEAST_HEIGHT = 120;
const LANDED_MS = 700;
const WORD_SLACK = 2;

interface Spot {
  x: number;
  y: number;
}

/** Whether the last press was a finger's. A mouse and a key get the same list at any width: an enlarged page is as narrow as a phone's. */
let isTouch = false;
addEventListener(
  'pointerdown',
  ({ pointerType }) => {
    isTouch = pointerType === 'touch';
  },
  { capture: true, passive: true },
);
const isByPhone = (): boolean => isTouch && isPhone();

/** The finger holds the signature to move it. */
const isPulling = (): boolean => !!document.querySelector('.liquid-pulled');
const spotOf = ({ clientX, clientY }: MouseEvent): Spot => ({ x: clientX, y: clientY });
const isIn = ({ left, right, top, bottom }: DOMRect, { x, y }: Spot, slack = 0): boolean =>
  x >= left - slack && x <= right + slack && y >= top - slack && y <= bottom + slack;

/** Also in a mail that has a frame of its own: a phone has no other way to copy words from there. */
function onWord({ x, y }: Spot): boolean {
  const under = document.elementFromPoint(x, y);
  const mail = under instanceof HTMLIFrameElement ? under.contentDocument : null;
  const { left, top } = mail ? under!.getBoundingClientRect() : { left: 0, top: 0 };
  const spot = { x: x - left, y: y - top };
  const caret = caretAt(spot.x, spot.y, mail ?? document);
  if (caret?.startContainer.nodeType !== Node.TEXT_NODE) return false;
  const node = caret.startContainer as Text;
  const range = document.createRange();
  return [caret.startOffset - 1, caret.startOffset].some((at) => {
    if (at < 0 || at >= node.length || !node.data[at]!.trim()) return false;
    range.setStart(node, at);
    range.setEnd(node, at + 1);
    return isIn(range.getBoundingClientRect(), spot, WORD_SLACK);
  });
}

function onHighlight(spot: Spot): boolean {
  const selection = getSelection();
  return !!selection && !selection.isCollapsed && [...selection.getRangeAt(0).getClientRects()].some((box) => isIn(box, spot));
}

/** Whether fixed places within an element count from it; others stand in the screen, and no element around clips them. */
const holdsFixed = ({
  transform,
  translate,
  scale,
  filter,
  backdropFilter,
  perspective,
  contain,
  willChange,
}: CSSStyleDeclaration): boolean =>
  [transform, translate, scale, filter, backdropFilter, perspective].some((value) => value && value !== 'none') ||
  /paint|layout|strict|content/.test(contain) ||
  /transform|filter/.test(willChange);

/** What of the screen a list has: a window that clips what goes past its edges keeps it inside. */
function roomFor(list: HTMLElement): { left: number; top: number; right: number; bottom: number } {
  const room = { left: 0, top: 0, right: innerWidth, bottom: innerHeight };
  let isHeld = false;
  for (let around = list.parentElement; around && around !== document.body; around = around.parentElement) {
    const look = getComputedStyle(around);
    isHeld ||= holdsFixed(look);
    const { overflowX, overflowY } = look;
    if (!isHeld || overflowX === 'visible' || overflowY === 'visible') continue;
    const box = around.getBoundingClientRect();
    room.left = Math.max(room.left, box.left);
    room.top = Math.max(room.top, box.top);
    room.right = Math.min(room.right, box.right);
    room.bottom = Math.min(room.bottom, box.bottom);
  }
  return { left: room.left + MARGIN, top: room.top + MARGIN, right: room.right - MARGIN, bottom: room.bottom - MARGIN };
}

/** A finger on a picture brings its tools at once, perhaps under itself. */
const isOnPicture = (target: EventTarget | null): boolean => target instanceof Element && !!target.closest(PICTURES);

/** A list that a held finger brings comes up under it; lifting that finger chooses nothing there, and opens nothing below. */
function quietWhileHeld(part: HTMLElement): { arm(): void; release(): void } {
  let isQuiet = false;
  let ending = 0;
  part.addEventListener(
    'click',
    (event) => {
      if (!isQuiet) return;
      event.preventDefault();
      event.stopPropagation();
    },
    true,
  );
  return {
    arm() {
      clearTimeout(ending);
      isQuiet = true;
    },
    release() {
      if (!isQuiet) return;
      clearTimeout(ending);
      ending = window.setTimeout(() => {
        isQuiet = false;
      }, QUIET_MS);
    },
  };
}

const clearPlace = (list: HTMLElement): void => void Object.assign(list.style, { left: '', top: '', maxHeight: '' });

/** A window with a transform of its own makes fixed places count from itself, so it is measured where 0, 0 lands. */
function landing(list: HTMLElement): DOMRect {
  Object.assign(list.style, { left: '0px', top: '0px', maxHeight: 'none' });
  return list.getBoundingClientRect();
}

/** What keeps the place of a list that stands in a column or a bar, so that nothing below or beside it moves. */
let placeHolder: HTMLElement | undefined;
function keepPlace(list: HTMLElement): void {
  const { width, height } = list.getBoundingClientRect();
  if (placeHolder || !height || list.classList.contains('is-listed')) return;
  placeHolder = h('div', { 'aria-hidden': 'true', style: `flex: none; width: ${width}px; height: ${height}px` });
  list.before(placeHolder);
}

function placeList(list: HTMLElement, { x, y }: Spot, isFinger: boolean): void {
  keepPlace(list);
  list.classList.add('is-listed');
  const from = landing(list);
  const room = roomFor(list);
  const gap = isFinger ? GAP : 0;
  const [below, above, whole] = [room.bottom - y - gap, y - gap - room.top, room.bottom - room.top];
  const natural = Math.min(from.height, whole);
  const upwards = natural > below && (isFinger ? above > below : above >= natural);
  const most = isFinger ? (upwards ? above : below) : whole;
  list.style.maxHeight = `${Math.max(LEAST_HEIGHT, most)}px`;
  const { width, height } = list.getBoundingClientRect();
  const top = upwards ? y - gap - height : Math.min(y + gap, room.bottom - height);
  list.style.top = `${Math.max(room.top, top) - from.top}px`;
  list.style.left = `${Math.max(room.left, Math.min(x, room.right - width)) - from.left}px`;
  replay(list, 'liquid-landed', LANDED_MS);
}

/** On a phone the list never lies under the finger that asks for it. */
function floatList(list: HTMLElement, { x, y }: Spot): void {
  list.classList.add('is-floating');
  const from = landing(list);
  const [above, below] = [y - 32, innerHeight - y - 36];
  const upwards = above >= below;
  list.style.maxHeight = `${Math.max(LEAST_HEIGHT, upwards ? above : below)}px`;
  const { width, height } = list.getBoundingClientRect();
  const left = Math.max(MARGIN, Math.min(x - width / 2, innerWidth - width - MARGIN));
  list.style.left = `${left - from.left}px`;
  list.style.top = `${(upwards ? Math.max(MARGIN, y - 24 - height) : y + GAP) - from.top}px`;
  replay(list, 'liquid-landed', LANDED_MS);
}

interface ToolList {
  area: HTMLElement;
  list: HTMLElement;
  /** Where it can be asked for. */
  writing: string;
  /** Tools of a chosen picture: once there are any, the list comes by itself. */
  pictureTools?: HTMLElement | null;
  /** On phones as well; a choice puts it away. */
  everywhere?: boolean;
  /** Something to do before it shows, for what lies under the pointer. */
  asked?(target: Element): void;
}

const chosenPicture = (area: HTMLElement): Element | null =>
  area.querySelector('.compose-inline-image:is(:focus, :focus-within, .is-selected)') ?? area.querySelector('.liquid-held');

export function bindToolList({ area, list, writing, pictureTools, everywhere = false, asked }: ToolList): void {
  const guard = quietWhileHeld(list);
  const below = quietWhileHeld(area);
  let waiting = 0;
  let from: Spot | undefined;
  let wasHighlight = false;
  const isHere = (): boolean => everywhere || !isByPhone();
  let written: Element | null = null;
  let caret: Range | undefined;
  const goOnWriting = (text: HTMLElement): void => {
    const selection = getSelection();
    // Safari forgets the caret with the focus, and would go on before all words.
    const isForgotten = selection?.rangeCount === 0;
    text.focus({ preventScroll: true });
    if (!isForgotten || !caret || !text.contains(caret.startContainer)) return;
    selection.removeAllRanges();
    selection.addRange(caret);
  };
  const hide = (): void => {
    if (!list.classList.contains('is-listed')) return;
    // What is typed next belongs to the text, unless another window was pressed.
    if (document.hasFocus() && list.contains(document.activeElement) && written instanceof HTMLElement) goOnWriting(written);
    list.classList.remove('is-listed');
    placeHolder?.remove();
    placeHolder = undefined;
    clearPlace(list);
    step(false);
  };
  const step = stepWhileOpen(hide);
  const isAskedFor = (target: EventTarget | null): target is Element =>
    target instanceof Element && !!target.closest(writing) && !target.closest('input, textarea, select') && !list.contains(target);
  const forget = (): void => {
    clearTimeout(waiting);
    from = undefined;
  };
  const show = (target: Element, spot: Spot, isFinger: boolean): void => {
    asked?.(target);
    // A mail's frame, or the text in another window, would take the next keys, and Escape would close that one.
    window.focus();
    if (!list.contains(document.activeElement)) {
      written = document.activeElement;
      caret = getSelection()?.rangeCount ? getSelection()!.getRangeAt(0).cloneRange() : undefined;
    }
    shown(spot, isFinger);
    step(true);
  };
  let place = (): void => {};
  const shown = (spot: Spot, isFinger: boolean): void => {
    place = () => placeList(list, spot, isFinger);
    place();
  };

  area.addEventListener(
    'pointerdown',
    (event) => {
      wasHighlight = (event.button === 2 || (event.button === 0 && event.ctrlKey)) && onHighlight(spotOf(event));
      forget();
      const { target } = event;
      const spot = spotOf(event);
      if (isTouch && isOnPicture(target)) guard.arm();
      if (!isTouch || !isHere() || !isAskedFor(target) || target.closest(PICTURES) || onWord(spot) || onHighlight(spot)) return;
      from = spot;
      waiting = window.setTimeout(() => {
        if (onHighlight(spot) || isPulling()) return;
        guard.arm();
        show(target, spot, true);
        below.arm();
      }, HELD_MS);
    },
    { capture: true, passive: true },
  );
  area.addEventListener('pointermove', (event) => from && Math.hypot(event.clientX - from.x, event.clientY - from.y) > SLACK && forget(), {
    passive: true,
  });
  for (const end of ['pointerup', 'pointercancel'] as const) {
    area.addEventListener(end, () => {
      forget();
      guard.release();
      below.release();
    });
  }
  // Whoever asks for a tool goes on where they wrote.
  area.addEventListener('mousedown', (event) => {
    if (event.button === 2 && !wasHighlight && isHere() && isAskedFor(event.target)) event.preventDefault();
  });
  area.addEventListener('contextmenu', (event) => {
    const { target } = event;
    if (isAskedByKey()) isTouch = false;
    if (event.defaultPrevented || !isHere() || !isAskedFor(target) || (wasHighlight && !isAskedByKey())) return;
    const spot = spotOf(event);
    if (isTouch) {
      if (!onWord(spot) && !onHighlight(spot)) event.preventDefault();
      return;
    }
    event.preventDefault();
    show(target, spot, false);
    if (isAskedByKey()) focusFirst(list);
  });
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (target instanceof Element && !list.contains(target) && !target.closest(OWN_MENUS)) hide();
    },
    { capture: true, passive: true },
  );
  document.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || !list.classList.contains('is-listed')) return;
      // A menu that opened from the list closes first.
      if (event.defaultPrevented || list.querySelector(':popover-open')) return;
      // The window below stays.
      event.preventDefault();
      event.stopPropagation();
      hide();
    },
    true,
  );
  keepPlaced(() => list.classList.contains('is-listed') && place(), hide);
  // What opens a window of its own is done with the list.
  list.addEventListener('click', ({ target }) => (target as Element).closest('[aria-haspopup="dialog"]') && hide());
  if (everywhere) {
    list.addEventListener('click', ({ target }) => (target as Element).closest('button, a') && hide());
    // Another window was pressed. A finger that is lifted from a mail leaves the keyboard in the mail's frame.
    addEventListener('blur', () => document.activeElement?.matches('.message-frame') || hide());
  }
  if (area instanceof HTMLDialogElement) new MutationObserver(() => area.open || hide()).observe(area, { attributeFilter: ['open'] });
  if (!pictureTools) return;
  const showBesidePicture = (): void => {
    const picture = !pictureTools.hidden && isHere() && chosenPicture(area);
    if (!picture) return;
    const { right, top } = picture.getBoundingClientRect();
    if (!list.contains(document.activeElement)) written = document.activeElement;
    shown({ x: right + MARGIN, y: top }, false);
  };
  // Once it is deleted, or left for the words, the list would cover what is written next.
  new MutationObserver(() => (pictureTools.hidden ? hide() : showBesidePicture())).observe(pictureTools, { attributeFilter: ['hidden'] });
  // A picture that was chosen already is pressed again for its tools.
  area.addEventListener('click', ({ target }) => {
    if (target instanceof Element && target.closest(PICTURES) && !list.classList.contains('is-listed')) showBesidePicture();
  });
}

/** The composer's tools on a phone: one block above or below the finger, which stays while somebody writes. */
export function bindPhoneTools(dialog: HTMLDialogElement, list: HTMLElement, pictureTools: HTMLElement | null): void {
  const guard = quietWhileHeld(list);
  const away = document.createElement('button');
  Object.assign(away, { type: 'button', className: 'liquid-tools-away', textContent: '×', ariaLabel: 'Put the writing tools away' });
  list.append(away);
  let waiting = 0;
  let from: Spot | undefined;
  const hide = (): void => {
    list.classList.remove('is-floating');
    clearPlace(list);
    step(false);
  };
  const step = stepWhileOpen(hide);
  const show = (spot: Spot): void => {
    floatList(list, spot);
    step(true);
  };
  const forget = (): void => {
    clearTimeout(waiting);
    from = undefined;
  };
  away.addEventListener('click', hide);
  // What opens a window of its own is done with them.
  list.addEventListener('click', ({ target }) => (target as Element).closest('[aria-haspopup="dialog"]') && hide());
  dialog.addEventListener(
    'pointerdown',
    (event) => {
      forget();
      const { target } = event;
      if (!(target instanceof Element)) return;
      // The free page below the words too.
      const isWritten = isByPhone() && !!target.closest('.compose-document');
      if (list.classList.contains('is-floating') && !list.contains(target) && !isWritten && !target.closest(OWN_MENUS)) hide();
      if (!isByPhone()) return;
      const spot = spotOf(event);
      if (isOnPicture(target)) guard.arm();
      if (!isWritten || target.closest(PICTURES) || onWord(spot) || onHighlight(spot)) return;
      from = spot;
      waiting = window.setTimeout(() => {
        if (onHighlight(spot) || isPulling()) return;
        guard.arm();
        show(spot);
      }, HELD_MS);
    },
    { passive: true },
  );
  dialog.addEventListener(
    'pointermove',
    (event) => from && Math.hypot(event.clientX - from.x, event.clientY - from.y) > SLACK && forget(),
    { passive: true },
  );
  for (const end of ['pointerup', 'pointercancel'] as const) {
    dialog.addEventListener(end, () => {
      forget();
      guard.release();
    });
  }
  new MutationObserver(() => dialog.open || hide()).observe(dialog, { attributeFilter: ['open'] });
  if (!pictureTools) return;
  new MutationObserver(() => {
    const picture = !pictureTools.hidden && isByPhone() && chosenPicture(dialog);
    if (!picture) return;
    const { left, top, width } = picture.getBoundingClientRect();
    show({ x: left + width / 2, y: top });
  }).observe(pictureTools, { attributeFilter: ['hidden'] });
}
