import { h } from '#ui/h.ts';

const SHOWN_MS = 1000;

/** A ring under the finger on chats and messages. */
export function installRipple(): void {
  addEventListener(
    'pointerdown',
    ({ target, clientX, clientY }) => {
      const isFelt = (target as Element).closest?.('.chat-contact, #teamMessageList > article');
      if (!isFelt || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
      const drop = h('i', { class: 'liquid-drop', 'aria-hidden': 'true' });
      Object.assign(drop.style, { left: `${clientX}px`, top: `${clientY}px` });
      document.body.append(drop);
      setTimeout(() => drop.remove(), SHOWN_MS);
    },
    { capture: true, passive: true },
  );
}
