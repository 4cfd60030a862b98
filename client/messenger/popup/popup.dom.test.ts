import { beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { AlbumEntry } from '../conversation/album.ts';
import { message } from '../rules/message.fixture.ts';
import { showDocument } from './document-popup.ts';
import { showPictures } from './picture-viewer.ts';
import { showVideo } from './video-popup.ts';

// The tests' own page stands around this one.
vi.mock(import('./outer-page.ts'), async (original) => ({ ...(await original()), outerPage: () => window }));

const svg = (width: number, height: number): string =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="9" height="9"/></svg>`)}`;
const pictures = (...names: string[]): AlbumEntry[] =>
  names.map((name, index) => ({
    message: message('m'),
    attachment: { name, contentType: 'image/png' },
    index,
    address: svg(4000, 3000),
  }));
const popups = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>('.chat-popup')];
const key = (name: string): void =>
  void document.body.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }));
function drag(target: Element, x: number, y: number): void {
  const { left, top, width, height } = target.getBoundingClientRect();
  const [clientX, clientY] = [left + width / 2, top + height / 2];
  const at = (type: string, moved: number, buttons = 1): void =>
    void target.dispatchEvent(
      new PointerEvent(type, {
        pointerId: 1,
        buttons,
        bubbles: true,
        cancelable: true,
        clientX: clientX + moved * x,
        clientY: clientY + moved * y,
      }),
    );
  at('pointerdown', 0);
  at('pointermove', 1);
  at('pointerup', 1, 0);
}

beforeAll(() => page.viewport(1280, 800));

test('a picture opens as large as the window allows, is moved and sized by hand, and keeps the corner across', async () => {
  showPictures(pictures('a'), 0);
  const [popup] = popups();
  const box = () => popup!.getBoundingClientRect();
  await vi.waitFor(() => expect([box().width, box().height]).toEqual([917, 688]));
  const { right, bottom } = box();
  drag(popup!.querySelector('[data-edge="nw"]')!, 517, 0);
  expect([box().width, box().height]).toEqual([400, 300]);
  expect([box().right, box().bottom]).toEqual([expect.closeTo(right, -0.5), expect.closeTo(bottom, -0.5)]);
  const before = box().left;
  drag(popup!.querySelector('img')!, -50, 20);
  expect(box().left).toBe(before - 50);
  popup!.querySelector<HTMLElement>('[aria-label="Close"]')!.click();
  expect(popups()).toEqual([]);
});

test('on a phone that is turned a picture fits again; where a hand has put it, it stays while its close button is in sight', async () => {
  showPictures(pictures('a'), 0);
  const box = () => popups()[0]!.getBoundingClientRect();
  await vi.waitFor(() => expect(box().width).toBe(917));
  await page.viewport(844, 390);
  await vi.waitFor(() => expect(box().bottom).toBeLessThan(390));
  drag(popups()[0]!.querySelector('img')!, 30, 10);
  const { left } = box();
  await page.viewport(860, 390);
  expect(box().left).toBe(left);
  await page.viewport(390, 844);
  await vi.waitFor(() => expect(box().right).toBeLessThan(390));
  key('Escape');
  await page.viewport(1280, 800);
});

test('a popup takes the keyboard, and gives it back to what opened it', () => {
  const opener = document.body.appendChild(document.createElement('button'));
  opener.focus();
  showPictures(pictures('a'), 0);
  expect(popups()[0]!.contains(document.activeElement)).toBe(true);
  key('Escape');
  expect(document.activeElement).toBe(opener);
  opener.remove();
  showVideo('/film.webm', 'Film');
  // Its own keys stop it and go on.
  expect(document.activeElement?.localName).toBe('video');
  key('Escape');
});

test('arrows turn to the next picture, round and round', () => {
  showPictures(pictures('a', 'b', 'c'), 0);
  const shown = () => popups()[0]!.querySelector('img')!.alt;
  popups()[0]!.querySelector<HTMLElement>('[aria-label="Previous picture"]')!.click();
  expect(shown()).toBe('c');
  key('ArrowRight');
  expect(shown()).toBe('a');
  key('Escape');
});

test('Escape closes the popup touched last, one at a time', () => {
  showPictures(pictures('a'), 0);
  showPictures(pictures('b'), 0);
  drag(popups()[0]!, 1, 0);
  key('Escape');
  expect(popups().map((popup) => popup.querySelector('img')!.alt)).toEqual(['b']);
  key('Escape');
  expect(popups()).toEqual([]);
});

test('Escape closes a page in a popup also from within', async () => {
  const address = URL.createObjectURL(new Blob(['<input>'], { type: 'text/html' }));
  showDocument(address, 'Letter', { isPage: true });
  const field = await vi.waitUntil(() => popups()[0]!.querySelector('iframe')!.contentDocument?.querySelector('input'));
  await vi.waitUntil(() => {
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    return popups().length === 0;
  });
});

test('what became of a picture that was to be copied is said over it', async () => {
  const region = document.body.appendChild(Object.assign(document.createElement('div'), { className: 'toast-region' }));
  vi.stubGlobal('ClipboardItem', undefined);
  showPictures(pictures('a'), 0);
  const [popup] = popups();
  popup!.querySelector('img')!.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }));
  [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')].at(-1)!.click();
  await vi.waitFor(() => expect(region.textContent).toContain('can’t be copied here'));
  expect(+region.style.zIndex).toBeGreaterThan(+popup!.style.zIndex);
  region.remove();
  vi.unstubAllGlobals();
  key('Escape');
});

test('two fingers zoom, up to five times and never below the whole', () => {
  showPictures(pictures('a'), 0);
  const picture = popups()[0]!.querySelector('img')!;
  const finger = (type: string, pointerId: number, clientX: number): void =>
    void picture.dispatchEvent(
      new PointerEvent(type, { pointerId, pointerType: 'touch', buttons: 1, bubbles: true, clientX, clientY: 400 }),
    );
  finger('pointerdown', 1, 600);
  finger('pointerdown', 2, 700);
  finger('pointermove', 2, 900);
  expect(picture.style.transform).toContain('scale(3)');
  finger('pointermove', 2, 1275);
  expect(picture.style.transform).toContain('scale(5)');
  finger('pointermove', 2, 610);
  expect(picture.style.transform).toBe('');
  finger('pointerup', 1, 600);
  finger('pointerup', 2, 610);
  key('Escape');
});

test('a double tap zooms in, and the next one out again', () => {
  showPictures(pictures('a'), 0);
  const node = popups()[0]!.querySelector('.chat-viewer')!;
  const twice = () => {
    for (const _ of [1, 2]) drag(node.querySelector('img')!, 0, 0);
  };
  twice();
  expect(node.querySelector('img')!.style.transform).toContain('scale(2.5)');
  twice();
  expect(node.classList.contains('is-zoomed')).toBe(false);
  key('Escape');
});
