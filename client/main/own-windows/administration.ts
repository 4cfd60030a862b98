// The administration: in a window of its own, else in a dialog that fills the page.

import { openOwnWindow } from '#page/own-windows/open.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { pageIn } from '#windows/frames.ts';
import { $ } from '../dom.ts';

/** What the header last learned of this person's rights. */
export const administration: { administrationState: 'open' | 'blocked'; businessCommandSignIn: boolean } = {
  administrationState: 'blocked',
  businessCommandSignIn: false,
};

export let tellRightsKnown: () => void;
/** Until the header has its first answer nobody knows which bank is theirs. */
export const rightsKnown: Promise<void> = new Promise((resolve) => {
  tellRightsKnown = resolve;
});

export function openAdmin(page = ''): void {
  const key = page === 'bond' ? 'bond' : page ? 'products' : 'admin';
  if (!openOwnWindow(key, { page })) showInPage(page);
}

function showInPage(page: string): void {
  const dialog = $('#adminEmbedDialog');
  const frame = $('#adminEmbedFrame');
  const wanted = `?embed=1${page && `&page=${encodeURIComponent(page)}`}`;
  const shown = pageIn(frame)?.location;
  // Opened without a page it keeps whatever it shows.
  if (!shown || shown.href === 'about:blank' || (page && shown.search !== wanted)) frame.src = `/admin${wanted}`;
  dialog.classList.remove('admin-embed-collapsed');
  openFloatingWindow(dialog);
  addEventListener('message', foldWhenAsked);
}

function foldWhenAsked({ origin, data }: MessageEvent<{ source?: string; minimized?: boolean } | null>): void {
  if (origin !== location.origin || data?.source !== 'zunt-admin-embed') return;
  $('#adminEmbedDialog').classList.toggle('admin-embed-collapsed', !!data.minimized);
}

export function openAdministration(): void {
  if (administration.administrationState === 'open') openAdmin();
}

export function openProductAdministration(): void {
  openAdmin('products');
}

export function openBusinessCommand(): void {
  if (administration.businessCommandSignIn || !openOwnWindow('business', { own: '1' })) openAdmin('vendors');
}
