// What a right click on a picture or document offers.
import { api } from '#page/asking/api.ts';
import { fetchFile } from '#page/asking/fetch-file.ts';
import { toast } from '#page/drawing/toast.ts';
import { fileBase64, saveToDevice } from '#page/files/file-data.ts';
import { drawScaled, sizeOf } from '#page/files/smaller-picture.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { showNotice } from '#ui/notice.ts';
import { state } from '../state.ts';
import { type Page, styled } from './outer-page.ts';

export interface FileAccess {
  blob(): Promise<Blob>;
  /** The name to save it under. */
  name(): string;
  /** The picture under the pointer. */
  image(event: MouseEvent): HTMLImageElement | HTMLCanvasElement | null;
}

/** The bytes of what a popup shows; its message may be gone by now. */
export async function fileAt(address: string, type: string): Promise<Blob> {
  const bytes = await fetchFile(address).catch(({ status }: { status?: number }) => {
    throw new Error(status ? 'This file is no longer there.' : 'This file could not be fetched. Check your connection and try again.');
  });
  return new Blob([bytes], { type });
}

const IN_FRONT = '2147483647';
let closeMenu = (): void => {};

export function menuLarge(page: Page, event: MouseEvent, file: FileAccess): void {
  closeMenu();
  const open = new AbortController();
  const menu = h('div', { class: 'chat-popup-menu', role: 'menu' });
  closeMenu = (): void => {
    open.abort();
    menu.remove();
  };
  const item = (label: string, action: () => Promise<unknown>): HTMLElement => {
    const button = h('button', { type: 'button', role: 'menuitem' }, label);
    button.addEventListener('click', async () => {
      closeMenu();
      try {
        await action();
      } catch (failure) {
        tell(page, (failure as Error).message, 'error');
      }
    });
    const look = { display: 'block', width: '100%', padding: '9px 12px', border: '0', borderRadius: '8px', background: 'none' };
    return styled(button, { ...look, color: 'inherit', font: 'inherit', textAlign: 'left', cursor: 'pointer' });
  };
  menu.append(
    item('Save to this device', async () => saveToDevice(await file.blob(), file.name() || 'ZUNT Land')),
    ...(services.files ? [item('Save to DOROVarez', () => saveToCloud(page, file))] : []),
    item('Copy', () => copyPicture(page, file.image(event))),
  );
  styled(menu, { position: 'fixed', zIndex: IN_FRONT, minWidth: '190px', padding: '6px', borderRadius: '12px', background: '#fff' });
  styled(menu, {
    color: '#201e20',
    font: '500 13px/1.4 "Inter Variable", system-ui, sans-serif',
    boxShadow: '0 6px 24px rgb(50 20 28 / 0.3)',
  });
  page.document.body.append(menu);
  const { width, height } = menu.getBoundingClientRect();
  const within = (at: number, size: number, room: number): string => `${Math.max(8, Math.min(at, room - size - 8))}px`;
  styled(menu, { left: within(event.clientX, width, page.innerWidth), top: within(event.clientY, height, page.innerHeight) });
  menu.querySelector('button')!.focus();

  const { signal } = open;
  page.addEventListener('pointerdown', ({ target }) => menu.contains(target as Node) || closeMenu(), { capture: true, signal });
  page.addEventListener(
    'keydown',
    (key) => {
      if (key.key !== 'Escape') return;
      key.preventDefault();
      key.stopPropagation();
      closeMenu();
    },
    { capture: true, signal },
  );
}

const filed = requestIds();

async function saveToCloud(page: Page, file: FileAccess): Promise<void> {
  const { profile } = state;
  const name = file.name();
  const blob = await file.blob();
  const region = navigator.language.split('-')[1] ?? '';
  const document = {
    profile,
    categoryCode: 'CA-100',
    country: /^[A-Z]{2}$/.test(region) ? region : 'US',
    projectCode: `CHAT-${new Date().toISOString().slice(2, 10).replaceAll('-', '')}`,
    projectName: name.replace(/\.[^.]*$/, '').slice(0, 120) || 'Chat IXO',
    reason: 'Saved from Chat IXO',
    version: 1,
    repository: 'private',
    fileName: name || 'Chat IXO',
    contentType: blob.type || 'application/octet-stream',
    contentBase64: await fileBase64(new File([blob], name)),
  };
  await sendOnce(filed, document, (requestId) =>
    api('/api/documents', { method: 'POST', body: JSON.stringify({ ...document, requestId }) }),
  );
  services.files?.documentFiled(profile);
  tell(page, 'Saved in your DOROVarez');
}

/** The popup covers the notices of the chat's own page. */
function tell(page: Page, words: string, type: '' | 'error' = ''): void {
  const region = page.document.querySelector<HTMLElement>('.toast-region');
  if (region) showNotice(styled(region, { zIndex: IN_FRONT }), words, type);
  else toast(words, type);
}

/** The page with the popup has the focus, so its own clipboard takes the picture. */
async function copyPicture({ navigator, ClipboardItem }: Page, picture: HTMLImageElement | HTMLCanvasElement | null): Promise<void> {
  if (!navigator.clipboard || !ClipboardItem) throw new Error('Pictures can’t be copied here. Save it to this device.');
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': pngOf(picture) })]);
}

async function pngOf(source: HTMLImageElement | HTMLCanvasElement | null): Promise<Blob> {
  const failed = new Error('This could not be copied');
  if (!source) throw failed;
  const surface = drawScaled(source, 'naturalWidth' in source ? sizeOf(source) : source, 1, { seeThrough: true });
  const png = await new Promise<Blob | null>((resolve) => surface.toBlob(resolve)).catch(() => null);
  if (!png) throw failed;
  return png;
}
