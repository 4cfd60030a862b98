// What each window for one file is made of: a head that says what it shows, a stage for it, and a foot with the ways to take it along.
import { h } from '#ui/h.ts';

export interface ViewerParts {
  window: HTMLDialogElement;
  header: HTMLElement;
  name: HTMLElement;
  meta: HTMLElement;
  /** Fills the screen with the window. What it does is the caller's, as how the window moves. */
  full: HTMLButtonElement;
  stage: HTMLElement;
  footer: HTMLElement;
  download: HTMLAnchorElement;
  /** Closes the window, unless its event `leave` is prevented. */
  leave(): void;
}

interface ViewerWords {
  title: string;
  about?: string;
  /** What the stage and the × are called for those who hear the page. */
  stage: string;
  close: string;
  /** The sign on the button that fills the screen. */
  full: Element | string;
}

/** Not yet on the page. It leaves the page when it closes. */
export function viewerParts({ title, about = '', stage: stageLabel, close: closeLabel, full: sign }: ViewerWords): ViewerParts {
  const name = h('div', { class: 'zunt-attachment-name' }, title);
  const meta = h('div', { class: 'zunt-attachment-meta' }, about);
  const full = h(
    'button',
    {
      class: 'icon-button',
      type: 'button',
      dataset: { attachmentFullscreen: '' },
      'aria-label': 'Toggle full-screen',
      title: 'Toggle full-screen',
      'aria-pressed': 'false',
    },
    sign,
  );
  const leave = (): void => {
    if (win.dispatchEvent(new Event('leave', { cancelable: true }))) win.close();
  };
  const close = h('button', { class: 'icon-button zunt-attachment-close', type: 'button', 'aria-label': closeLabel, onclick: leave }, '×');
  const header = h(
    'div',
    { class: 'bar zunt-attachment-header', dataset: { attachmentDragHandle: '' }, title: 'Drag to move' },
    h('div', { class: 'zunt-attachment-title' }, name, meta),
    full,
    close,
  );
  const stage = h('div', { class: 'zunt-attachment-stage', tabindex: 0, role: 'region', 'aria-label': stageLabel });
  const download = h('a', { class: 'button zunt-attachment-download', href: '#' }, 'Download');
  const footer = h('div', { class: 'zunt-attachment-footer' }, download);
  const win = h('dialog', { class: 'window zunt-attachment-viewer', 'aria-label': title }, header, stage, footer);
  win.addEventListener('close', () => win.remove());
  return { window: win, header, name, meta, full, stage, footer, download, leave };
}

const STAGGER = 28;

/** How far a window stands from the middle of the screen, so that several can be told apart. */
export const stagger = (standing: number): number => STAGGER * ((standing - 1) % 8);

/** In the middle, moved on by `step`, and within the room. */
export const spot = (room: number, size: number, step: number): number => Math.max(8, Math.min(room - size - 8, (room - size) / 2 + step));
