// On a handset a row slides aside under the finger and uncovers what its chat offers.
import { gesture } from '#ui/gesture.ts';
import { h } from '#ui/h.ts';
import { shownName } from '../rules/new-chat.ts';
import type { ChatEntry } from '../rules/records.ts';
import { type Offer, restOf, type SlideRange, slideTo } from '../rules/row-actions.ts';
import { act } from './row-actions.ts';

/** Before a finger went so far it is a tap. */
const SLACK = 8;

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
let isOwed = false;

/** A row under a finger must stay. The drawing that asks is made up for once the finger lets go. */
export function mustWait(): boolean {
  isOwed ||= !!sliding;
  return !!sliding;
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
  gesture(list, {
    slack: SLACK,
    start({ target, isPrimary, pointerType }) {
      const row = (target as Element).closest<HTMLElement>('.chat-slides');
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
      sliding.isSideways ??= Math.abs(x) > Math.abs(y);
      if (!sliding.isSideways) return;
      const { row, key, from, range } = sliding;
      if (opened && opened.key !== key) closeRow();
      row.classList.add('is-sliding');
      sliding.at = slideTo(from + x, range);
      move(row, sliding.at);
    },
    end() {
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
      if (isOwed) drawAgain();
      isOwed = false;
    },
  });
}

const keyOf = (row: HTMLElement): string => row.querySelector<HTMLElement>('[data-chat-key]')!.dataset.chatKey!;
