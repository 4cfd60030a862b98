import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { h } from '#ui/h.ts';
import type { Panel } from '../bridges.ts';
import '../desk/desk.css';

// The desktop app, the installed app's title bar and the small window above all others, none of which a test browser has.
window.parent = window;
const titleBar = Object.assign(new EventTarget(), { visible: false });
Object.defineProperty(navigator, 'windowControlsOverlay', { value: titleBar });
const { installWindows } = await import('../install.ts');
installWindows();
const desk = window.zuntWindows!;

beforeEach(() => document.head.querySelector('meta[name="theme-color"]')?.remove());
afterEach(() => {
  titleBar.visible = false;
  delete window.zuntDesktop;
  desk.layer.replaceChildren();
});

test('the desktop app opens windows of its own, and a refusal is passed on', () => {
  const openWindow = vi.fn<(address: string, options: object) => unknown>();
  window.zuntDesktop = { openWindow };
  const compose = '/?embed=compose&window=1&desk=1&profile=p1';
  expect(window.zuntDesktopWindow!(compose, { name: 'New', title: 'New message', width: 920, height: 860 })).toBe(true);
  expect(openWindow).toHaveBeenCalledWith(`${location.origin}/?embed=compose&profile=p1&own=1`, {
    name: 'new',
    title: '',
    width: 920,
    height: 860,
  });
  openWindow.mockReturnValue(false);
  expect([window.zuntDesktopWindow!('/office'), desk.open('office', '/office')]).toEqual([false, false]);
  expect(desk.layer.children).toHaveLength(0);
});

test('a panel that fills an installed app lends its colour to the title bar and takes it back', async () => {
  document.head.append(h('meta', { name: 'theme-color', content: '#f5f2f1' }));
  const shown = () => document.head.querySelector<HTMLMetaElement>('meta[name="theme-color"]')?.content;
  titleBar.visible = true;
  const panel = desk.open('mail', '/client/mail/view.html') as Panel;
  await vi.waitFor(() => expect(panel.className).not.toContain('zunt-loading'), { timeout: 10_000 });
  panel.querySelector('iframe')!.contentDocument!.head.append(h('meta', { name: 'theme-color', content: '#102030' }));
  expect(shown()).toBe('#f5f2f1');
  const full = panel.querySelector<HTMLElement>('[data-act="max"]')!;
  // The page's own title strip stands above the desk.
  desk.layer.style.top = '33px';
  full.click();
  expect(panel.getBoundingClientRect().bottom).toBe(innerHeight);
  await vi.waitFor(() => expect(shown()).toBe('#102030'));
  full.click();
  expect(shown()).toBe('#f5f2f1');
});

test('an element lifted out of the page comes back between its neighbours', async () => {
  const small = h('iframe');
  const chat = h('section', {}, 'Chat');
  const place = h('div', {}, h('i'), chat, h('b'));
  document.body.append(small, place);
  const requestWindow = vi.fn(async () => small.contentWindow);
  Object.defineProperty(window, 'documentPictureInPicture', { value: { window: null, requestWindow } });
  vi.spyOn(navigator, 'userActivation', 'get').mockReturnValue({ isActive: true, hasBeenActive: true });

  expect(await desk.detach('ixo-chat', chat, { styles: ['https://other.example/a.css'] })).toBeNull();
  const onRestore = vi.fn();
  const shown = await desk.detach('ixo-chat', chat, { width: 100, height: 5000, onRestore });
  expect(requestWindow).toHaveBeenCalledWith({ width: 240, height: 2000, disallowReturnToOpener: true });
  expect([shown, chat.ownerDocument]).toEqual([small.contentWindow, small.contentDocument]);
  expect(await desk.detach('other', place)).toBeNull();

  shown!.dispatchEvent(new Event('pagehide'));
  expect([...place.children].map(({ tagName }) => tagName)).toEqual(['I', 'SECTION', 'B']);
  expect(onRestore).toHaveBeenCalledTimes(1);
});
