// Panels are moved by their bar and just inside their edges, and sized at the edges themselves.
import { follow } from '#ui/gesture.ts';
import type { Panel } from '../bridges.ts';
import { pageIn } from '../frames.ts';
import { type Edge, place, resizeCursor, resized, resizesAt, undocked } from '../rules/geometry.ts';
import { goOnIn } from './panel-focus.ts';
import { docked, fitSeen, front, moveTo, setFull } from './placing.ts';
import { boxOf, desk, frameOf, onPhone, put, view } from './state.ts';

const CONTROLS = 'button, input, textarea, select, a, [contenteditable="true"], [role="button"]';

/** Binds the bar, or the strip along one edge. */
export function bindHandle(panel: Panel, handle: HTMLElement, edge?: Edge): void {
  const resizes = (event: PointerEvent): boolean => {
    if (!edge || panel.classList.contains('is-collapsed')) return false;
    const coarse = event.pointerType === 'touch' || matchMedia('(pointer: coarse)').matches;
    return event.shiftKey || resizesAt(edge, boxOf(panel), event.clientX, event.clientY, coarse);
  };
  const cursor = (resizing: boolean, moving: string): string => (resizing && edge ? resizeCursor(edge) : moving);

  let touched = false;
  if (edge) {
    handle.addEventListener('click', (tap) => touched && tapPage(panel, tap));
    handle.addEventListener('pointermove', (event) => {
      if (!desk.moving) handle.style.cursor = cursor(resizes(event), 'grab');
    });
    handle.addEventListener('pointerleave', () => {
      if (!desk.moving) handle.style.cursor = '';
    });
  }
  handle.addEventListener('pointerdown', (press) => {
    touched = press.pointerType === 'touch';
    const still = onPhone() || panel.classList.contains('is-max');
    if (still || !press.isPrimary || press.button !== 0 || (press.target as Element).closest('button')) return;
    desk.moving?.end();
    press.preventDefault();
    front(panel);
    goOnIn(panel, press);
    // Decided at the press: crossing the band or letting go of Shift later changes nothing.
    const resizing = resizes(press);
    if (!(resizing && edge === 'w')) undock(panel, press.clientY, resizing);
    const start = boxOf(panel);
    const grown = (x: number, y: number) => {
      // Where a keyboard may cover the screen a panel has a limit, which went by its old top.
      panel.style.maxHeight = '';
      put(panel, resized(view(), start, edge!, x, y));
    };
    const moved = (x: number, y: number) => put(panel, place(view(), { ...start, left: start.left + x, top: start.top + y }));
    handle.style.cursor = cursor(resizing, 'grabbing');
    desk.layer?.classList.add('is-moving');
    panel.classList.add('is-held');
    desk.moving = {
      panel,
      end: follow(press, handle, {
        move: ({ x, y }) => (resizing ? grown(x, y) : moved(x, y)),
        end() {
          desk.layer?.classList.remove('is-moving');
          panel.classList.remove('is-held');
          desk.moving = undefined;
          handle.style.cursor = '';
          fitSeen(panel);
          docked();
        },
      }),
    };
  });
}

/** The strips lie over the page. A finger sees no cursor that says so: its tap was meant for what the page shows there. */
function tapPage(panel: Panel, { clientX, clientY }: MouseEvent): void {
  const frame = frameOf(panel);
  const { left, top } = frame.getBoundingClientRect();
  const target = pageIn(frame)?.document.elementFromPoint(clientX - left, clientY - top);
  target?.closest<HTMLElement>(CONTROLS)?.focus();
  target?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
}

function undock(panel: Panel, y: number, resizing: boolean): void {
  if (!panel.classList.contains('is-docked')) return;
  panel.classList.remove('is-docked');
  if (!resizing && !panel.classList.contains('is-collapsed')) put(panel, undocked(view(), boxOf(panel), y));
  docked();
}

const LETTER_HEADING = '#letterCreatorDialog [data-letter-drag-handle]';
/** While the desk's buttons stand in it. */
const CHAT_HEADING = '.zunt-chat-controls-embedded :is(#chatHead, .chat-list-head)';
/** Where the composer, a conference or the settings are all that the panel shows. */
const OWN_HEADING = ':is(.embed-compose > #composeDialog, .embed-conference > #conferenceDialog) header.bar, .embed-settings .window-bar';

/** Pages whose heading is the top of the panel move it by that. Bound anew for each document that loads. */
export function bindHeading(panel: Panel): void {
  const frame = frameOf(panel);
  const page = pageIn(frame);
  const root = page?.document.documentElement;
  if (!page || !root || root.dataset.zuntOuterLetterDrag) return;
  root.dataset.zuntOuterLetterDrag = '1';
  page.document.addEventListener(
    'pointerdown',
    (press) => {
      const target = press.target as Element;
      const handle = target.closest<HTMLElement>(`${LETTER_HEADING}, ${CHAT_HEADING}, ${OWN_HEADING}`);
      if (!handle || target.closest(CONTROLS) || !press.isPrimary || press.button !== 0 || onPhone() || !panel.isConnected) return;
      const before = frame.getBoundingClientRect();
      if (handle.matches(LETTER_HEADING)) setFull(panel, false);
      else if (panel.classList.contains('is-max')) return;
      undock(panel, press.clientY, false);
      front(panel);
      goOnIn(panel, press);
      press.preventDefault();
      press.stopImmediatePropagation();
      handle.classList.add('dragging');
      // The letter's page moves with the panel, so the pointer is to stay where it is in that page.
      const { left, top } = frame.getBoundingClientRect();
      const grip = { x: press.clientX + before.left - left, y: press.clientY + before.top - top };
      follow(press, handle, {
        move: ({ event }) => moveTo(panel, panel.offsetLeft + event.clientX - grip.x, panel.offsetTop + event.clientY - grip.y),
        end() {
          handle.classList.remove('dragging');
          if (panel.isConnected) fitSeen(panel);
        },
      });
    },
    { capture: true },
  );
}
