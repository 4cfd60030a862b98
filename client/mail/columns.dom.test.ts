import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { $ } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { closeOpenMessage } from './actions.ts';
import { mailColumnGrips } from './columns.ts';
import { bindMailHeaderActions } from './header-actions.ts';
import { showMail } from './mail.fixture.ts';
import { setReaderFullSize } from './reader-pane.ts';
import '../../pages/main/main.css';

beforeEach(async () => {
  localStorage.clear();
  await page.viewport(1440, 900);
  showMail('A');
});
afterEach(() => vi.restoreAllMocks());

const grip = (name: 'folders' | 'list') => document.querySelector<HTMLElement>(`.column-grip-${name}`)!;
const width = (selector: string) => Math.round(document.querySelector(selector)!.getBoundingClientRect().width);
const press = (target: HTMLElement, key: string) => target.dispatchEvent(new KeyboardEvent('keydown', { key }));
async function drag(target: HTMLElement, by: number): Promise<void> {
  const { x, y } = target.getBoundingClientRect();
  const at = (clientX: number) => ({ clientX, clientY: y + 40, pointerId: 1, buttons: 1, bubbles: true, isPrimary: true });
  target.setPointerCapture = () => {};
  target.dispatchEvent(new PointerEvent('pointerdown', at(x + 5)));
  target.dispatchEvent(new PointerEvent('pointermove', at(x + 5 + by)));
  target.dispatchEvent(new PointerEvent('pointerup', at(x + 5 + by)));
}

test('a grip widens its column, keeps the width on the device and gives it back on a double click', async () => {
  mailColumnGrips();
  const first = width('#mailNav');
  await drag(grip('folders'), 400);
  expect([width('#mailNav'), localStorage.getItem('zunt-mail-folders')]).toEqual([360, '360']);
  await drag(grip('folders'), -330);
  expect([width('#mailNav'), localStorage.getItem('zunt-mail-folders')]).toEqual([0, '0']);
  press(grip('folders'), 'ArrowRight');
  expect(width('#mailNav')).toBe(56);
  grip('folders').dispatchEvent(new MouseEvent('dblclick'));
  expect([width('#mailNav'), localStorage.getItem('zunt-mail-folders')]).toEqual([first, null]);
});

test('the open message keeps its room, and a closed list comes back with the next one, or once the message beside it has gone', async () => {
  localStorage.setItem('zunt-mail-list', '300');
  mailColumnGrips();
  expect(width('.message-list-panel')).toBe(300);
  await drag(grip('list'), 2000);
  expect(width('#readerPanel')).toBeGreaterThanOrEqual(279);
  for (const leave of [closeOpenMessage, () => services.mail!.loadMessages()]) {
    await drag(grip('list'), -2000);
    expect([width('.message-list-panel'), $('#mailView').dataset.list]).toEqual([0, 'closed']);
    await leave();
    expect(width('.message-list-panel')).toBeGreaterThan(270);
    expect(localStorage.getItem('zunt-mail-list')).toBeNull();
  }
});

test('the message’s buttons stand in the top bar where there is room, and in the reader otherwise', async () => {
  bindMailHeaderActions();
  const inTopBar = () => !!document.querySelector('#mailHeaderActions .reader-toolbar');
  $('#messageReader').hidden = false;
  $('#readerEmpty').hidden = true;
  await expect.poll(() => [inTopBar(), $('#mailHeaderActions').hidden]).toEqual([true, false]);
  setReaderFullSize(true);
  await expect.poll(inTopBar).toBe(false);
  setReaderFullSize(false);
  await expect.poll(inTopBar).toBe(true);
  await page.viewport(700, 900);
  await expect.poll(inTopBar).toBe(false);
});

test('the light follows the pointer over a button and goes with it', () => {
  bindMailHeaderActions();
  const button = $('#archiveButton');
  const point = (type: string, more = {}) =>
    button.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, pointerId: 1, clientX: 12, clientY: 9, ...more }));
  point('pointermove');
  expect(button.style.getPropertyValue('--mail-glass-x')).toMatch(/px$/);
  point('pointerdown');
  expect(button.dataset.mailGlassPressed).toBe('');
  point('pointerout', { relatedTarget: document.body });
  expect([button.dataset.mailGlassPressed, button.style.getPropertyValue('--mail-glass-x')]).toEqual([undefined, '']);
  button.disabled = true;
  point('pointermove');
  expect(button.style.getPropertyValue('--mail-glass-x')).toBe('');
});
