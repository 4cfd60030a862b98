import { afterEach, expect, test, vi } from 'vitest';
import { jpegCanvasesPdf } from '#page/files/jpeg-canvases-pdf.ts';
import { h } from '#ui/h.ts';
import './install.ts';

const bridge = window.ZuntPdfWindow!;
const part = (win: HTMLElement, name: string): HTMLElement | null => win.querySelector(`.zunt-attachment-${name}`);

afterEach(() => document.querySelectorAll('dialog').forEach((win) => void win.close()));

test('a PDF of the page can be saved and sent, and what is none can neither be drawn nor sent', async () => {
  const pages = [h('canvas', { width: 119, height: 168 }), h('canvas', { width: 119, height: 168 })];
  const win = await bridge.open({ file: await jpegCanvasesPdf(pages, 0.9), title: 'Statement March' });
  expect(part(win, 'meta')!.textContent).toBe('PDF · 2 pages');
  expect((part(win, 'download') as HTMLAnchorElement).download).toBe('Statement March.pdf');
  expect(win.querySelector<HTMLButtonElement>('[data-send="email"]')!.disabled).toBe(false);

  const broken = await bridge.open({ file: new Blob(['<html>']), downloadable: true });
  expect(broken.querySelector('.zunt-pdf-pages > p')!.getAttribute('title')).toBe('This file is not a PDF');
  expect(broken.querySelector<HTMLButtonElement>('[data-send="email"]')!.disabled).toBe(true);
  expect(part(await bridge.open({ file: new Blob(['']), downloadable: false }), 'footer')).toBeNull();
});

test('pages are seen in an element of the page around, too, where the window of a panel stands', async () => {
  const around = h('iframe', {});
  document.body.replaceChildren(around);
  const pages = around.contentDocument!.createElement('div');
  around.contentDocument!.body.append(pages);
  await bridge.pages(URL.createObjectURL(await jpegCanvasesPdf([h('canvas', { width: 119, height: 168 })], 0.9)), pages);
  const picture = () => pages.querySelector('img');
  await vi.waitFor(() => expect(picture()?.complete).toBe(true));
  await new Promise((painted) => around.contentWindow!.requestAnimationFrame(painted));
  expect(picture()!.naturalWidth).toBeGreaterThan(0);
});

test('a picture that this browser cannot show is told as one', async () => {
  const win = bridge.picture({ pictures: ['data:image/heic;base64,AAAA'] });
  const note = win.querySelector('[role="status"]')!;
  await vi.waitFor(() => expect(note.checkVisibility()).toBe(true));
  expect([note.textContent, win.querySelector('.zunt-picture-large')!.checkVisibility()]).toEqual([
    'This browser can’t show this picture.',
    false,
  ]);
});

test('a picture that is lost on the line is loaded again once the server answers', async () => {
  let answer = (_: Response): void => {};
  const asked = vi.spyOn(window, 'fetch').mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const win = bridge.picture({ pictures: ['/none.png'] });
  const shown = win.querySelector('img')!;
  await vi.waitFor(() => expect(asked).toHaveBeenCalledOnce());
  expect(win.querySelector<HTMLElement>('[role="status"]')!.hidden).toBe(true);
  const again = new Promise((loaded) => new MutationObserver(loaded).observe(shown, { attributeFilter: ['src'] }));
  answer(new Response());
  await again;
  // Whatever it says now, counts.
  await vi.waitFor(() => expect(win.querySelector<HTMLElement>('[role="status"]')!.hidden).toBe(false));
  asked.mockRestore();
});

test('pictures follow each other in a ring, each in the size that the window needs', () => {
  const note = h('input', {});
  const win = bridge.picture({ pictures: ['/a', '/b', '/c?x=1'], ravav: 2, titles: ['Passport', 'Bill', 'Face'], actions: note });
  const shown = win.querySelector('img')!;
  note.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft', bubbles: true }));
  expect(shown.srcset).toContain('/c?x=1&w=640 640w');
  win.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight' }));
  expect([part(win, 'name')!.textContent, part(win, 'meta')!.textContent]).toEqual(['Passport', 'Picture 1 of 3']);
  expect(shown.srcset).toMatch(/^\/a\?w=640 640w/);
  win.querySelector<HTMLElement>('[data-step="-1"]')!.click();
  expect(part(win, 'meta')!.textContent).toBe('Picture 3 of 3');
  expect(bridge.picture({ pictures: ['/a'] }).querySelector('[data-step]')).toBeNull();
});

test('the keys for printing print every page, also those that nobody has come to; a paper that stays here is not printed', async () => {
  const pages = Array.from({ length: 12 }, () => h('canvas', { width: 119, height: 168 }));
  const file = await jpegCanvasesPdf(pages, 0.9);
  const drawn: number[] = [];
  const print = vi.spyOn(window, 'print').mockImplementation(() => {
    const shown = [...document.querySelectorAll('.zunt-pdf-page > :is(img, canvas)')] as HTMLCanvasElement[];
    drawn.push(shown.filter(({ width }) => width > 0).length);
  });
  const press = () =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'p', ctrlKey: true, bubbles: true, cancelable: true }));
  const win = await bridge.open({ file, title: 'Book' });
  expect(press()).toBe(false);
  await vi.waitFor(() => expect(drawn).toEqual([12]));
  win.close();
  await bridge.open({ file, title: 'Passport', downloadable: false });
  expect(press()).toBe(true);
  print.mockRestore();
});
