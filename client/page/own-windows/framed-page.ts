import { h } from '#ui/h.ts';

/** A page of the site for a window's body. */
export const siteFrame = (title: string, address: string): HTMLIFrameElement =>
  h('iframe', { title, src: address, allow: 'fullscreen', allowfullscreen: true });

/** Puts a frame in place of what a window showed; a spinner stands until it has loaded. */
export function showFramed(body: HTMLElement, frame: HTMLIFrameElement): void {
  body.classList.add('zunt-loading');
  frame.addEventListener('load', () => body.classList.remove('zunt-loading'), { once: true });
  body.replaceChildren(frame);
}
