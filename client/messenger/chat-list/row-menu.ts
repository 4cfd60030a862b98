// The menu of a chat's row: by a right click, a finger held on it, or the keyboard.
import { arrowControls } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import type { ChatEntry } from '../rules/records.ts';
import type { Offer } from '../rules/row-actions.ts';
import { act } from './row-actions.ts';

const EDGE = 8;

let close = (): void => {};

/** Opens it at a point of the window, in place of the one that is open. `row` has the focus again afterwards, or the message that somebody writes. */
export function openMenu(row: HTMLElement, entry: ChatEntry, offers: readonly Offer[], x: number, y: number): void {
  close();
  const open = new AbortController();
  const { signal } = open;
  const field = fieldInUse();
  const item = (offer: Offer): HTMLElement =>
    h(
      'button',
      {
        class: `chat-phone-menu-item is-${offer.action}`,
        type: 'button',
        role: 'menuitem',
        onclick(event: Event) {
          event.stopPropagation();
          close();
          void act(entry, offer);
        },
      },
      offer.label,
    );
  const name = entry.nickname || entry.name;
  const menu = h('div', { class: 'menu glass chat-phone-menu chat-row-menu', role: 'menu', 'aria-label': name }, offers.map(item));
  close = (): void => {
    if (signal.aborted) return;
    const hadFocus = menu.contains(document.activeElement);
    open.abort();
    menu.remove();
    if (hadFocus) (field ?? document.querySelector<HTMLElement>(`[data-chat-key="${CSS.escape(row.dataset.chatKey!)}"]`))?.focus();
  };
  document.body.append(menu);
  const { offsetWidth, offsetHeight } = menu;
  menu.style.left = `${Math.max(EDGE, Math.min(x, innerWidth - offsetWidth - EDGE))}px`;
  menu.style.top = `${Math.max(EDGE, Math.min(y, innerHeight - offsetHeight - EDGE))}px`;
  arrowControls(menu, 'button')();
  menu.querySelector('button')!.focus({ preventScroll: true });

  addEventListener('pointerdown', ({ target }) => menu.contains(target as Node) || close(), { capture: true, signal });
  addEventListener('blur', () => close(), { signal });
  addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' && event.key !== 'Tab') return;
      event.preventDefault();
      event.stopPropagation();
      close();
    },
    { capture: true, signal },
  );
}
