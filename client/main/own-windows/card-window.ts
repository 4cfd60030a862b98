// The card design suite in a floating window of this page, which it moves, enlarges and closes by messages.

import { showFramed, siteFrame } from '#page/own-windows/framed-page.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { speakingAs } from '#page/people/person.ts';
import { moveWindow } from '#windows/floating/floating-window.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { $ } from '../dom.ts';

const SUITE = '/marketplace/hall/holvant/card-suite';
/** How much of the window stays on the screen at least. */
const IN_SIGHT = { width: 80, height: 40 };

export function openCardWindow(): void {
  const dialog = $('#cardWindow');
  if (openOwnWindow('cards', { from: 'window', own: '1', profile: speakingAs() })) {
    if (dialog.open) dialog.close();
    return;
  }
  openFloatingWindow(dialog);
  const body = $('#cardWindowBody');
  if (body.querySelector('iframe')) return;
  const profile = speakingAs() ? `&profile=${encodeURIComponent(speakingAs())}` : '';
  showFramed(body, siteFrame('Cardwright', `${SUITE}?from=window${profile}`));
}

interface CardMessage {
  source?: string;
  type?: string;
  on?: boolean;
  dx?: unknown;
  dy?: unknown;
}

/** Takes the suite's messages; any other window's are left alone. */
export function onCardMessage({ origin, source, data }: MessageEvent<CardMessage | null>): void {
  const frame = $('#cardWindowBody').querySelector('iframe');
  if (!frame || origin !== location.origin || source !== frame.contentWindow || data?.source !== 'zunt-cards') return;
  const dialog = $('#cardWindow');
  if (data.type === 'close') dialog.close();
  else if (data.type === 'full') dialog.classList.toggle('dialog-fullscreen', data.on !== false);
  else if (data.type === 'move' && !dialog.classList.contains('dialog-fullscreen')) moveBy(dialog, pixels(data.dx), pixels(data.dy));
}

const pixels = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0);

function moveBy(dialog: HTMLElement, dx: number, dy: number): void {
  const { left, top } = dialog.getBoundingClientRect();
  moveWindow(dialog, { left: left + dx, top: top + dy, ...IN_SIGHT });
}
