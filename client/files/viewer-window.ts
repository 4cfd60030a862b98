// The floating window for one file. Each file gets a window of its own, so that several can be read side by side.
import { $$ } from '#page/dom.ts';
import { whenBroken } from '#page/files/second-try.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { bindDialogDrag, ensureWindowResizeHandles, stayOnScreen } from '#windows/floating/floating-window.ts';
import { DRESSED } from '#windows/floating/lifted-dialog.ts';
import { viewOf } from '#windows/floating/view-of.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { spot, stagger, type ViewerParts, viewerParts } from './viewer-parts.ts';
import './attachments.css';
import './pdf.css';

export interface ViewerWindow extends Pick<ViewerParts, 'window' | 'name' | 'meta' | 'stage' | 'download'> {
  editSign: HTMLButtonElement;
}

export function ensureAttachmentViewer(): ViewerWindow {
  const {
    window: win,
    header,
    full,
    footer,
    ...parts
  } = viewerParts({
    title: 'Attachment',
    stage: 'File',
    close: 'Close attachment',
    full: icon('i-maximize-2'),
  });
  const editSign = h('button', { class: 'button zunt-attachment-edit-sign', type: 'button', hidden: true }, 'Edit & Sign');
  footer.prepend(editSign);
  win.addEventListener('close', () => {
    for (const frame of win.querySelectorAll('iframe')) frame.src = 'about:blank';
  });
  // No key closes it: what was filled in would be lost.
  win.addEventListener('cancel', (event) => event.preventDefault());
  document.body.append(win);
  ensureWindowResizeHandles(win);
  bindDialogDrag(win, { handle: header, fullscreenButton: full });
  return { window: win, editSign, ...parts };
}

/** Shows the window in the middle, a step down and right of the one before. */
export function placeAttachmentViewer({ window: win, name }: ViewerWindow): void {
  win.setAttribute('aria-label', name.textContent ?? '');
  openFloatingWindow(win);
  // There the sheet lays it over the screen.
  if (window.zuntWindowFrame?.phone()) return;
  const step = stagger($$('.zunt-attachment-viewer').length);
  const place = (): void => {
    const { offsetWidth: width, offsetHeight: height } = win;
    const screen = viewOf(win);
    const [left, top] = [spot(screen.width, width, step), spot(screen.height, height, step)];
    Object.assign(win.style, { inset: 'auto', margin: '0', left: `${left}px`, top: `${top}px` });
  };
  place();
  win.addEventListener(DRESSED, () => win.dataset.userPlaced || place(), { once: true });
  stayOnScreen(win);
}

/** Says whose file the window shows, what it is, and where it can be had. */
export function nameFile(viewer: ViewerWindow, name: string | undefined, about: string, address: string): void {
  viewer.name.textContent = name || 'Attachment';
  viewer.meta.textContent = about;
  viewer.download.href = address;
  viewer.download.download = name || 'attachment';
}

/** A picture, film or sound that fills the window. What the browser cannot show gives way to a note. */
export function mediaElement(kind: 'image' | 'video' | 'audio', src: string, name: string | undefined): HTMLElement {
  const look = `zunt-attachment-${kind}`;
  const label = name || 'Attachment';
  const onload = ({ currentTarget }: Event): void => (currentTarget as Element).classList.remove('skeleton');
  const media =
    kind === 'image'
      ? h('img', { class: `${look} skeleton`, src, alt: label, onload })
      : h(kind, { class: look, src, controls: true, playsinline: true, preload: 'metadata', 'aria-label': label });
  whenBroken(media, () => media.replaceWith(previewNotAvailable()));
  return media;
}

export function previewNotAvailable(): HTMLElement {
  return h(
    'div',
    { class: 'state zunt-attachment-unavailable' },
    icon('i-file'),
    h('strong', {}, 'Preview not available'),
    h('p', {}, 'This file is preserved in its original quality and can be downloaded securely.'),
  );
}
