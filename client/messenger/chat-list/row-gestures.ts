// How somebody reaches what a chat offers from its row: a finger that slides it or stays on it, a right click, the keyboard.
import { $ } from '../dom.ts';
import { messenger } from '../given.ts';
import { isHandset } from '../phone.ts';
import type { ChatEntry } from '../rules/records.ts';
import { actionsOf } from '../rules/row-actions.ts';
import type { Arranged } from './arranged.ts';
import { openMenu } from './row-menu.ts';
import { installSlides } from './row-slide.ts';

const HELD_MS = 550;
const STRAYED = 10;
/** So long a finger takes to lift after it slid a row, and after it was held. */
const LIFT_MS = 400;
const LIFT_HELD_MS = 900;

/** Until then a lifted finger opens no chat, even when the list was drawn anew under it. */
let heldUntil = 0;
const hold = (milliseconds: number): void => {
  heldUntil = Date.now() + milliseconds;
};

export function installRowGestures({ arranged, drawAgain }: { arranged(): Arranged; drawAgain(): void }): void {
  const list = $('#chatContactList');
  const rowOf = ({ target }: Event): HTMLElement | null =>
    (target as Element).closest('li')?.querySelector<HTMLElement>('[data-chat-key]') ?? null;
  const open = (row: HTMLElement, x: number, y: number): void => {
    const entry = messenger.chatEntries().find(({ key }: ChatEntry) => key === row.dataset.chatKey);
    if (entry) openMenu(row, entry, actionsOf(entry, arranged()), x, y);
  };
  let isFinger = false;
  let press = { x: 0, y: 0 };
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isHeld = false;
  const stop = (): void => {
    clearTimeout(timer);
    // However long it stayed on the row, the finger that lifts opens nothing.
    if (isHeld) hold(LIFT_MS);
    isHeld = false;
  };

  list.addEventListener('pointerdown', (event) => {
    stop();
    isFinger = event.pointerType === 'touch';
    press = { x: event.clientX, y: event.clientY };
    const row = rowOf(event);
    if (!isFinger || !row || isHandset()) return;
    timer = setTimeout(() => {
      hold(LIFT_HELD_MS);
      isHeld = true;
      open(row, press.x, press.y);
    }, HELD_MS);
  });
  list.addEventListener('pointermove', ({ clientX, clientY }) => {
    if (Math.hypot(clientX - press.x, clientY - press.y) > STRAYED) clearTimeout(timer);
  });
  for (const event of ['pointerup', 'pointercancel'] as const) addEventListener(event, stop);
  list.addEventListener('contextmenu', (event) => {
    const row = rowOf(event);
    if (!row) return;
    event.preventDefault();
    if (!isFinger && !isHandset()) open(row, event.clientX, event.clientY);
  });
  // Not every keyboard has a key for menus.
  list.addEventListener('keydown', (event) => {
    const row = rowOf(event);
    if (!row || !(event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey))) return;
    event.preventDefault();
    const { left, bottom } = row.getBoundingClientRect();
    open(row, left + 56, bottom - 12);
  });
  list.addEventListener(
    'click',
    (event) => {
      if (Date.now() > heldUntil || (event.target as Element).closest('.chat-slide')) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true },
  );
  installSlides(list, { hold: () => hold(LIFT_MS), drawAgain });
}
