// A 3D sticker turns in the place of its picture. One does at a time.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';

let putBack = (): void => {};

export function showSticker3d(button: HTMLElement, address: string): void {
  putBack();
  const close = h('button', { class: 'icon-button', type: 'button', title: 'Close', 'aria-label': 'Close' }, icon('i-x'));
  const frame = h('span', { class: 'chat-sticker-3d' }, h('iframe', { src: address, title: '3D sticker' }), close);
  putBack = () => {
    frame.replaceWith(button);
    putBack = () => {};
  };
  close.addEventListener('click', (event) => {
    // The message behind it is not chosen.
    event.stopPropagation();
    putBack();
    button.focus();
  });
  button.replaceWith(frame);
}
