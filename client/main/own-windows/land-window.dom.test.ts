import { beforeEach, expect, test, vi } from 'vitest';
import { mainPage } from '#page/main-page.fixture.ts';
import { onCardMessage, openCardWindow } from './card-window.ts';
import { openLandFrame } from './land-window.ts';

beforeEach(() => {
  document.body.innerHTML = mainPage();
  delete window.zuntDesktopWindow;
});

const frame = (body: string): HTMLIFrameElement | null => document.querySelector(`${body} > iframe`);

test('the same page keeps its frame and what stands in it; another takes its place', () => {
  openLandFrame('/exchange#exTradingScreen', 'TRADING');
  const first = frame('#landWindowBody')!;
  expect(first.getAttribute('src')).toBe('/exchange?window=1#exTradingScreen');
  document.querySelector<HTMLDialogElement>('#landWindow')!.close();
  openLandFrame('/exchange#exTradingScreen', 'TRADING');
  expect(frame('#landWindowBody')).toBe(first);
  openLandFrame('/marketplace', 'ZUNT Land');
  expect(frame('#landWindowBody')).not.toBe(first);
  expect(document.querySelector('#landWindow')!.className).toContain('land-city');
});

test('a framed client asks the launcher, and leaves it there when that refuses', () => {
  const launch = vi.fn(() => null);
  window.zuntDesktopWindow = launch;
  expect(openLandFrame('/my-shop', 'Shop')).toBeNull();
  expect(launch).toHaveBeenCalledWith('/my-shop', { name: 'land--my-shop', title: 'Shop' });
  expect(document.querySelector<HTMLDialogElement>('#landWindow')!.open).toBe(false);
});

test('the card suite moves, enlarges and closes its window; nobody else does', () => {
  openCardWindow();
  const dialog = document.querySelector<HTMLDialogElement>('#cardWindow')!;
  const say = (data: object, source: MessageEventSource | null = frame('#cardWindowBody')!.contentWindow) =>
    onCardMessage(new MessageEvent('message', { origin: location.origin, source, data: { source: 'zunt-cards', ...data } }));
  say({ type: 'close' }, window);
  expect(dialog.open).toBe(true);
  say({ type: 'move', dx: 9000, dy: 'far' });
  expect(dialog.getBoundingClientRect().left).toBe(innerWidth - 80);
  say({ type: 'full' });
  say({ type: 'move', dx: -500, dy: 0 });
  expect(dialog.style.left).toBe(`${innerWidth - 80}px`);
  say({ type: 'close' });
  expect(dialog.open).toBe(false);
});
