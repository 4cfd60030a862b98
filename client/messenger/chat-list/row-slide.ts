// On a handset a row slides aside under the finger and uncovers what its chat offers.
import { gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { shownName } from '../rules/new-chat.ts';
import type { ChatEntry } from '../rules/records.ts';
import { type Offer, restOf, type SlideRange, slideTo } from '../rules/row-actions.ts';
import { act } from './row-actions.ts';

/** Before a finger went so far it is a tap. */
const SLACK = 8;
/** So long after a finger has let go its click may still come, on a busy device. */
const CLICK_MS = 500;

interface Slide {
  row: HTMLElement;
  key: string;
  range: SlideRange;
  from: number;
  at: number;
  /** Nothing while the finger may still mean to scroll. */
  isSideways?: boolean;
}

let opened: { key: string; x: number } | undefined;
let sliding: Slide | undefined;
/** Runs while the click of a finger that has let go is on its way. */
let clicking: ReturnType<typeof setTimeout> | undefined;
let isOwed = false;

/** A row under a finger must stay until the click has found it. The drawing that asks is made up for afterwards. */
export function mustWait(): boolean {
  const waits = !!(sliding || clicking);
  isOwed ||= waits;
  return waits;
}

/** Puts what the chat offers beside the content of its row. */
export function slider(item: HTMLElement, entry: ChatEntry, [first, ...others]: readonly Offer[]): void {
  const box = (side: string, offers: readonly Offer[]): HTMLElement =>
    h(
      'div',
      { class: `chat-slide is-${side}`, 'data-own-look': true },
      offers.map((offer) => {
        const onclick = (event: Event): void => {
          event.stopPropagation();
          closeRow();
          void act(entry, offer);
        };
        const name = `${offer.label} ${shownName(entry)}`;
        return h('button', { class: `chat-slide-${offer.action}`, type: 'button', tabindex: -1, 'aria-label': name, onclick }, offer.label);
      }),
    );
  item.classList.add('chat-slides');
  item.prepend(box('start', [first!]), box('end', others));
  if (opened?.key === entry.key) move(item, opened.x);
}

function move(row: HTMLElement, x: number): void {
  row.style.setProperty('--slide', `${x}px`);
  row.classList.toggle('is-aside', x !== 0);
}

function closeRow(): void {
  opened = undefined;
  for (const row of document.querySelectorAll<HTMLElement>('.chat-slides')) if (row.style.getPropertyValue('--slide')) move(row, 0);
}

/** `hold` keeps a lifted finger from opening a chat; `drawAgain` draws the list that had to wait. */
export function installSlides(list: HTMLElement, { hold, drawAgain }: { hold(): void; drawAgain(): void }): void {
  addEventListener(
    'pointerdown',
    ({ target }) => {
      const row = (target as Element).closest?.<HTMLElement>('.chat-slides');
      if (!opened || (target as Element).closest?.('.chat-slide')) return;
      // The open row itself can be slid on, or closes with the tap.
      if (row && keyOf(row) === opened.key) return;
      closeRow();
      hold();
    },
    { capture: true },
  );
  list.addEventListener(
    'click',
    (event) => {
      if (!opened || (event.target as Element).closest('.chat-slide')) return;
      event.preventDefault();
      event.stopPropagation();
      closeRow();
    },
    { capture: true },
  );
  const letGo = (): void => {
    clearTimeout(clicking);
    clicking = undefined;
    if (!isOwed) return;
    isOwed = false;
    drawAgain();
  };
  // Not later: a chat that opens looks for its marked row, to bring it into sight.
  list.addEventListener('click', letGo, { capture: true });
  gesture(list, {
    slack: SLACK,
    start({ target, isPrimary, pointerType }) {
      // On a tablet rows don't slide, but stay under the finger as well.
      const row = (target as Element).closest<HTMLElement>('li:has([data-chat-key])');
      if (!row || !isPrimary || pointerType === 'mouse' || (target as Element).closest('.chat-slide')) return false;
      const widthOf = (side: string): number =>
        [...row.querySelectorAll<HTMLElement>(`.is-${side} > button`)].reduce((width, { offsetWidth }) => width + offsetWidth, 0);
      const key = keyOf(row);
      const from = opened?.key === key ? opened.x : 0;
      sliding = { row, key, range: { start: widthOf('start'), end: widthOf('end') }, from, at: from };
      return true;
    },
    move({ x, y }) {
      if (!sliding) return;
      sliding.isSideways ??= sliding.row.matches('.chat-slides') && Math.abs(x) > Math.abs(y);
      if (!sliding.isSideways) return;
      const { row, key, from, range } = sliding;
      if (opened && opened.key !== key) closeRow();
      row.classList.add('is-sliding');
      sliding.at = slideTo(from + x, range);
      move(row, sliding.at);
    },
    end(_, isTaken) {
      if (!sliding) return;
      const { row, key, at, range, isSideways } = sliding;
      sliding = undefined;
      if (isSideways) {
        hold();
        row.classList.remove('is-sliding');
        const x = restOf(at, range);
        opened = x ? { key, x } : undefined;
        move(row, x);
      }
      clearTimeout(clicking);
      clicking = setTimeout(letGo, isTaken ? 0 : CLICK_MS);
    },
  });
}

const keyOf = (row: HTMLElement): string => row.querySelector<HTMLElement>('[data-chat-key]')!.dataset.chatKey!;
