// Pages of the site in a floating window of this page, where no window of their own opens for them.

import { showFramed, siteFrame } from '#page/own-windows/framed-page.ts';
import { openOwnWindow } from '#page/own-windows/open.ts';
import { headOf } from '#page/waiting/whole-answer.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { pageIn } from '#windows/frames.ts';
import { isSmallScreen } from '#windows/rules/device.ts';
import { $ } from '../dom.ts';
import { phoneLook } from '../phone-look.ts';
import { framedAddress, mayBeFramed, withWindow } from '../rules/land-frame.ts';
import { goToPage } from '../start/line-gone.ts';

const CITY = '/marketplace';

/** Opens a page of the site in a window, or goes there when it may not stand in a frame. */
export async function openIconLink(link: string, title: string): Promise<void> {
  if (await canBeFramed(link)) openLandFrame(link, title);
  else await goToPage(link);
}

async function canBeFramed(link: string): Promise<boolean> {
  const page = await headOf(withWindow(link));
  return !!page && mayBeFramed(page.headers);
}

/** Shows a page of the site in a window. A page that stands there already keeps its state. */
export function openLandFrame(path: string, title: string): unknown {
  if (window !== window.top && window.zuntDesktopWindow) {
    return window.zuntDesktopWindow(path, { name: `land-${path.replace(/[^a-z0-9-]/gi, '-')}`, title });
  }
  const dialog = $('#landWindow');
  const body = $('#landWindowBody');
  const shown = body.querySelector('iframe');
  const stays = shown?.dataset.path === path;
  openFloatingWindow(dialog);
  // The page that would make way may be saving.
  if (shown && !stays && pageIn(shown)?.zuntWindowClose?.allow() === false) return undefined;
  $('#landWindowTitle').textContent = title;
  fitLandWindow(dialog, path);
  if (stays) return undefined;
  const frame = siteFrame(title, framedAddress(path));
  frame.dataset.path = path;
  frame.addEventListener('load', leaveBarRoom);
  showFramed(body, frame);
  return undefined;
}

function fitLandWindow(dialog: HTMLDialogElement, path: string): void {
  const city = path === CITY;
  dialog.classList.toggle('land-city', city);
  if (city && isSmallScreen(screen)) {
    phoneLook('/land-phone', leaveBarRoom);
    if (!dialog.classList.contains('dialog-fullscreen')) dialog.querySelector<HTMLElement>('[data-window-full]')?.click();
  }
  if (!dialog.dataset.barWatched) {
    dialog.dataset.barWatched = '1';
    new MutationObserver(leaveBarRoom).observe(dialog, { attributeFilter: ['class'] });
    addEventListener('resize', leaveBarRoom);
  }
  leaveBarRoom();
}

/** On a phone the bar floats over the city, which leaves room for it. */
function leaveBarRoom(): void {
  const dialog = $('#landWindow');
  const bar = dialog.querySelector('.bank-window-head');
  const page = framedRoot($('#landWindowBody').querySelector('iframe'));
  if (!bar || !page) return;
  const floats = dialog.matches('.land-city.dialog-fullscreen') && isSmallScreen(screen);
  const room = floats ? Math.round(bar.getBoundingClientRect().height - Number.parseFloat(getComputedStyle(bar).paddingTop)) : 0;
  page.style.setProperty('--window-bar', `${room}px`);
}

function framedRoot(frame: HTMLIFrameElement | null): HTMLElement | undefined {
  try {
    return frame?.contentDocument?.documentElement;
  } catch {
    return undefined;
  }
}

export function openLandWindow(event?: Event): void {
  event?.preventDefault();
  if (!openOwnWindow('land')) openLandFrame(CITY, 'ZUNT Land');
}

export function openContractsWindow(): void {
  if (!openOwnWindow('contracts')) openLandFrame('/marketplace/contracts', 'Your contracts');
}
