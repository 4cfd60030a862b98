import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h } from '#ui/h.ts';
import type { CloseGuard, DeskMessage, Panel, PanelOptions } from '../bridges.ts';
import './desk.css';
import { bindFloatingWindowStack, openFloatingWindow } from '../floating/window-stack.ts';
import { installWindows } from '../install.ts';

// Tests run in a frame; the desk is that of an outermost page.
window.parent = window;
installWindows();
const desk = window.zuntWindows!;
/** Any page of the site. It has no close guard. */
const PAGE = '/client/mail/view.html';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] }));
afterEach(() => {
  vi.useRealTimers();
  desk.layer.replaceChildren();
  delete window.zuntWindowGoto;
});

const open = (key: string, options?: PanelOptions, link = `${PAGE}?${key}`) => desk.open(key, link, options) as Panel;
const press = (panel: Panel, act: string) => panel.querySelector<HTMLElement>(`[data-act="${act}"]`)!.click();
const frame = (panel: Panel) => panel.querySelector('iframe')!;
const soon = (check: () => void) => vi.waitFor(check, { timeout: 10_000 });
const loaded = (panel: Panel) => soon(() => expect(panel.className).not.toContain('zunt-loading'));
const box = ({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement) => [offsetLeft, offsetTop, offsetWidth, offsetHeight];

/** A message as the panel's page would send it. */
function hear(panel: Panel, data: DeskMessage, origin = location.origin): void {
  window.dispatchEvent(
    new MessageEvent('message', { data: { source: 'zunt-window', ...data }, origin, source: frame(panel).contentWindow }),
  );
}

test('a page below the bar of its panel keeps nothing free for it', async () => {
  const panel = open('a');
  await loaded(panel);
  const { style } = frame(panel).contentDocument!.documentElement;
  expect(['top', 'space'].map((name) => style.getPropertyValue(`--zunt-window-controls-${name}`))).toEqual(['0px', '0px']);
});

test('panels open one beside the other, the newest in front, each page once', () => {
  const panels = ['a', 'b', 'c', 'd', 'e', 'f'].map((key) => open(key));
  expect(panels.map(box)).toEqual([
    [260, 113, 920, 675],
    [300, 153, 920, 675],
    [340, 193, 920, 675],
    [380, 60, 920, 675],
    [420, 100, 920, 675],
    [460, 140, 920, 675],
  ]);
  const first = panels[0]!;
  const order = panels.map(({ style }) => +style.zIndex);
  expect(order).toEqual([...order].sort((a, b) => a - b));

  press(first, 'min');
  expect(open('a')).toBe(first);
  expect([first.className.includes('is-collapsed'), +first.style.zIndex]).toEqual([false, order.at(-1)! + 1]);
  expect(open('a', {}, `${PAGE}?other`).dataset.embed).toMatch(/^a-view-\d+$/);
});

test('a picture that floats over everything lies behind the panels that are asked for after it, until the last closes', async () => {
  const picture = document.body.appendChild(h('div', { style: 'z-index: 2147483001' }));
  open('login', { onTop: true });
  expect(picture.style.zIndex).toBe('2147483001');
  const [first, last] = [open('letter'), open('mail')];
  first.remove();
  await Promise.resolve();
  expect(picture.style.zIndex).toBe('69');
  last.remove();
  await soon(() => expect(picture.style.zIndex).toBe('2147483001'));
  picture.remove();
});

test('a docked panel holds the page beside it until it closes', () => {
  const panel = open('chat', { dock: true });
  expect(box(panel)).toEqual([1020, 0, 420, 900]);
  const root = document.documentElement;
  expect([root.className, root.style.getPropertyValue('--zunt-dock')]).toEqual(['zunt-docked', '420px']);
  hear(panel, { type: 'done' });
  expect([root.className, root.style.getPropertyValue('--zunt-dock')]).toEqual(['', '']);
});

test('windows come back whole to a browser window that became smaller meanwhile, also from full size', async () => {
  const [plain, full, beside] = [open('plain'), open('full'), open('beside', { dock: true })];
  for (const panel of [full, beside]) press(panel, 'max');
  await page.viewport(1000, 600);
  await soon(() => expect(box(plain)).toEqual([80, 0, 920, 600]));
  expect([full, beside].map(box)).toEqual(Array(2).fill([0, 0, 1000, 600]));
  for (const panel of [full, beside]) press(panel, 'max');
  expect([full, beside].map(box)).toEqual([
    [80, 0, 920, 600],
    [580, 0, 420, 600],
  ]);
  await page.viewport(1440, 900);
});

test('a phone that unfolds shows its windows where they stood', async () => {
  const panel = open('mail');
  press(panel, 'min');
  const phone = vi.spyOn(window, 'matchMedia').mockImplementation((query) => ({ matches: query.includes('coarse') }) as MediaQueryList);
  const small = vi.spyOn(Screen.prototype, 'width', 'get').mockReturnValue(390);
  window.dispatchEvent(new Event('resize'));
  await soon(() => expect(box(panel)).toEqual([0, 0, 1440, 900]));
  for (const control of ['min', 'max']) press(panel, control);
  expect(panel.className).not.toMatch(/is-(max|collapsed)/);
  for (const mock of [phone, small]) mock.mockRestore();
  window.dispatchEvent(new Event('resize'));
  await soon(() => expect(box(panel)).toEqual([260, 113, 920, 675]));
});

test('a press on a window, also inside its page, brings it to the front', async () => {
  const [first, second] = [open('first'), open('second')];
  await loaded(first);
  frame(first).contentDocument!.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(+first.style.zIndex).toBeGreaterThan(+second.style.zIndex);
  second.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(+second.style.zIndex).toBeGreaterThan(+first.style.zIndex);
});

test('a window that is to lie on top does so, whatever was lifted out of a panel and is used after it', () => {
  const panel = open('login', { onTop: true });
  const lifted = h('div', { style: 'position: fixed; inset: 0; z-index: 2147483500' });
  document.body.append(lifted);
  open('other');
  const [left, top, width, height] = box(panel) as [number, number, number, number];
  expect(panel.contains(document.elementFromPoint(left + width / 2, top + height / 2))).toBe(true);
  expect(document.elementFromPoint(left / 2, top)).toBe(lifted);
  lifted.remove();
});

test.each([
  ['/?embed=compose&profile=p1', 'New message', 'own-new-message', '/?embed=compose&profile=p1&window=1&desk=1'],
  ['/admin', 'My Window!', 'own-my-window-', '/admin?embed=1&desk=1'],
  ['/admin?window=product&product=new&draft=d1', 'x', 'own-product-new-d1', '/admin?window=product&product=new&draft=d1&embed=1&desk=1'],
])('the launcher shows %s', (path, name, key, shown) => {
  expect(window.zuntDesktopWindow!(path, { name })).toBe(true);
  const panel = desk.layer.lastElementChild as Panel;
  expect([panel.dataset.embed, frame(panel).src]).toEqual([key, location.origin + shown]);
  panel.remove();
});

test.each(['https://other.example/', 'javascript:alert(1)', `https://me@${location.host}/`])('the launcher refuses %s', (path) => {
  expect(window.zuntDesktopWindow!(path, {})).toBeNull();
  expect(desk.open('x', path)).toBeNull();
  expect(desk.layer.children).toHaveLength(0);
});

test('a page without a guard is hidden, asked to end, and gone when it says so or after its time', async () => {
  const [silent, quick] = [open('silent'), open('quick')];
  await Promise.all([loaded(silent), loaded(quick)]);
  const asked = vi.spyOn(frame(quick).contentWindow!, 'postMessage');
  for (const panel of [silent, quick]) panel.querySelector<HTMLElement>('[aria-label="Close"]')!.click();
  expect([silent.style.visibility, quick.style.visibility]).toEqual(['hidden', 'hidden']);
  expect(asked).toHaveBeenCalledWith({ source: 'zunt-room', type: 'close' }, location.origin);
  expect(open('silent')).not.toBe(silent);

  vi.advanceTimersByTime(300);
  hear(quick, { type: 'done' });
  expect(quick.isConnected).toBe(false);
  vi.advanceTimersByTime(1199);
  expect(silent.isConnected).toBe(true);
  vi.advanceTimersByTime(1);
  expect(silent.isConnected).toBe(false);
});

test('a page that still sends something is out of sight, comes back when it must, and does not stand in the way of a new window', async () => {
  const panel = open('writing');
  await loaded(panel);
  hear(panel, { type: 'aside', on: true });
  expect([panel.style.visibility, open('writing') === panel]).toEqual(['hidden', false]);
  hear(panel, { type: 'aside', on: false });
  expect(panel.style.visibility).toBe('');
});

test('a chat that has been sending for long is left: it ends out of sight, and comes back only to say that it failed', async () => {
  const playing = { isBusy: true, hasFailed: false };
  const guard = {
    request: vi.fn(),
    isBusy: () => playing.isBusy,
    isBusyForLong: () => playing.isBusy,
    hasFailed: () => playing.hasFailed,
  } as unknown as CloseGuard;
  for (const fails of [false, true]) {
    Object.assign(playing, { isBusy: true, hasFailed: fails });
    const panel = open(`chat ${fails}`);
    await loaded(panel);
    panel.dataset.zuntChatWindow = '1';
    frame(panel).contentWindow!.zuntWindowClose = guard;
    const told = vi.fn();
    frame(panel).contentDocument!.addEventListener('zunt:set-aside', told);
    panel.querySelector<HTMLElement>('[aria-label="Close"]')!.click();
    expect([panel.style.visibility, told.mock.calls.length, guard.request]).toEqual(['hidden', 1, expect.any(Function)]);
    vi.advanceTimersByTime(2000);
    expect(panel.isConnected).toBe(true);
    playing.isBusy = false;
    vi.advanceTimersByTime(2000);
    expect([panel.isConnected, panel.style.visibility]).toEqual([fails, fails ? '' : 'hidden']);
  }
  expect(guard.request).not.toHaveBeenCalled();
});

test('a guard that comes late decides about its window', async () => {
  const panel = open('late');
  await loaded(panel);
  panel.querySelector<HTMLElement>('[aria-label="Close"]')!.click();
  const request = vi.fn<CloseGuard['request']>(() => false);
  frame(panel).contentWindow!.zuntWindowClose = { request } as unknown as CloseGuard;
  vi.advanceTimersByTime(1500);
  expect([panel.isConnected, panel.style.visibility]).toEqual([true, '']);
  request.mock.calls[0]![0]();
  expect(panel.isConnected).toBe(false);
});

test("a page that closes itself gets the desk's bar while it has nothing to close it by", async () => {
  const panel = open('letter', {}, `${PAGE}?embed=letter`);
  const bar = panel.querySelector('.room-window-bar')!;
  const shown = (): boolean => {
    vi.advanceTimersByTime(1000);
    return bar.checkVisibility();
  };
  expect(bar.checkVisibility()).toBe(false);
  await loaded(panel);
  expect(shown()).toBe(true);
  const close = h('button', { 'aria-label': 'Close' }, 'x');
  frame(panel).contentDocument!.body.append(close);
  expect(shown()).toBe(false);
  close.remove();
  expect(shown()).toBe(true);
});

test('what a closed window had to say shows on pages that do not show it themselves', () => {
  const panel = open('compose', {});
  const notice = { source: 'zunt-window', type: 'notice', message: 'Message sent' };
  const shown = () => document.querySelectorAll('.toast').length;
  desk.relay(panel, notice);
  expect(document.querySelector('.toast')!.textContent).toBe('Message sent');
  window.zuntShowsNotices = true;
  desk.relay(panel, notice);
  expect(shown()).toBe(1);
  window.zuntShowsNotices = undefined;
  document.querySelector('.toast-region')!.remove();
});

test('on a touch screen a window pulled up from the foot of the screen keeps its foot there', async () => {
  const touch = vi.spyOn(Navigator.prototype, 'maxTouchPoints', 'get').mockReturnValue(5);
  const panel = open('low', { floating: true, width: 600, height: 500 });
  desk.relay(panel, { source: 'zunt-cards', type: 'move', dy: 900 });
  expect([box(panel), panel.style.maxHeight]).toEqual([[420, 400, 600, 500], '500px']);
  const edge = panel.querySelector('[data-edge="n"]')!;
  const pull = (type: string, clientY: number) =>
    edge.dispatchEvent(new PointerEvent(type, { isPrimary: true, buttons: 1, bubbles: true, clientX: 700, clientY }));
  pull('pointerdown', 402);
  pull('pointermove', 302);
  await soon(() => expect(box(panel)).toEqual([420, 300, 600, 600]));
  pull('pointerup', 302);
  expect(panel.style.maxHeight).toBe('600px');
  touch.mockRestore();
});

test("a letter's heading stays under the pointer in a browser that shows pages larger", async () => {
  const panel = open('letter', {}, `${PAGE}?embed=letter`);
  await loaded(panel);
  const heading = h('h1', { 'data-letter-drag-handle': '' });
  frame(panel).contentDocument!.body.append(h('div', { id: 'letterCreatorDialog' }, heading));
  const point = (type: string, x: number) =>
    heading.dispatchEvent(new PointerEvent(type, { isPrimary: true, buttons: 1, bubbles: true, clientX: x, screenX: 1.5 * x }));
  point('pointerdown', 200);
  point('pointermove', 100);
  point('pointerup', 100);
  expect(box(panel).slice(0, 2)).toEqual([160, 113]);
});

test.each([
  [200, true],
  [800, false],
])('a page that steps back after %i ms keeps its window: %s', async (answer, stays) => {
  const panel = open('back');
  await loaded(panel);
  press(panel, 'back');
  vi.advanceTimersByTime(answer);
  hear(panel, { type: 'stepped' });
  vi.advanceTimersByTime(2500);
  expect(panel.isConnected).toBe(stays);
});

test('Back leads one page back, however often it is pressed meanwhile', async () => {
  const panel = open('one');
  const shows = (loads: number) => soon(() => expect(panel.loads).toBe(loads));
  await shows(1);
  for (const [at, next] of ['two', 'three'].entries()) {
    frame(panel).contentWindow!.location.assign(`${PAGE}?${next}`);
    await shows(at + 2);
  }
  press(panel, 'back');
  press(panel, 'back');
  await shows(2);
  vi.advanceTimersByTime(2500);
  expect([panel.isConnected, frame(panel).contentWindow!.location.search]).toEqual([true, '?two']);
});

test('only a page whose panel has no bar steers it, and the chat may ask for places', async () => {
  const asked = vi.fn((_area: string, _asking: { remove(): void }) => true);
  window.zuntWindowGoto = asked;
  const [plain, bare] = [open('plain'), open('bare', { bare: true })];
  const [left, top] = box(bare) as [number, number];
  for (const panel of [plain, bare]) {
    hear(panel, { type: 'move', dx: 'abc', dy: 10 });
    hear(panel, { type: 'goto', area: 'shop' });
    hear(panel, { type: 'move', dx: 50, dy: 50 }, 'https://other.example');
  }
  expect([box(plain).slice(0, 2), box(bare).slice(0, 2)]).toEqual([
    [260, 113],
    [left, top + 10],
  ]);
  expect(asked).toHaveBeenCalledTimes(1);

  hear(plain, { source: 'zunt-cards', type: 'full' });
  hear(bare, { type: 'full' });
  expect([plain, bare].map(({ className }) => className.includes('is-max'))).toEqual([true, false]);

  // The main client opens the chat with the desk's bar, and its place buttons must lead somewhere all the same.
  plain.dataset.zuntChatWindow = '1';
  await loaded(plain);
  const request = vi.fn<CloseGuard['request']>(() => false);
  frame(plain).contentWindow!.zuntWindowClose = { request } as unknown as CloseGuard;
  hear(plain, { type: 'goto', area: 'mail' });
  const [area, asking] = asked.mock.lastCall!;
  // What the chat still sends is not lost with it.
  asking.remove();
  expect([area, request.mock.calls.length, plain.isConnected]).toEqual(['mail', 1, true]);
});

test('the chats have one window, whichever address leads there, and another mailbox its own', () => {
  const chats = open('own-chat', {}, '/app/chat?window=1');
  expect(open('own-place', {}, '/ixo/open/messages?window=1')).toBe(chats);
  expect(open('own-messages', {}, '/?embed=messages&window=1&desk=1&profile=another')).not.toBe(chats);
  expect(open('own-mail', {}, '/?embed=mail&window=1')).not.toBe(chats);
});

test('a page asks before it ends with encrypted words of a chat that was closed in it', () => {
  const mayEnd = (text: string): boolean => {
    window.zuntUnkeptWords = new Map([['jonas', { text }]]);
    return dispatchEvent(new Event('beforeunload', { cancelable: true }));
  };
  expect([mayEnd('The code is'), mayEnd('')]).toEqual([false, true]);
  delete window.zuntUnkeptWords;
});

test('a window that nobody asked for comes to the front and leaves the keyboard with whoever writes', async () => {
  const [note, save] = [h('input', {}), h('button', {}, 'Save')];
  document.body.append(note, save);
  note.focus();
  const login = open('login', { byItself: true });
  await loaded(login);
  expect([document.activeElement, login.className.includes('is-front')]).toEqual([note, true]);
  save.focus();
  expect(open('login', { byItself: true })).toBe(login);
  expect(login.contains(document.activeElement)).toBe(true);
  for (const part of [note, save]) part.remove();
});

test('whoever closes a window goes on in the one that they used before, wherever they opened it', async () => {
  const [letter, mail] = [open('letter'), open('mail')];
  await Promise.all([letter, mail].map(loaded));
  const use = (panel: Panel) => frame(panel).contentWindow!.focus();
  const field = h('input', {});
  frame(letter).contentDocument!.body.append(field);
  use(letter);
  field.focus();
  const bank = open('bank');
  await loaded(bank);
  use(mail);
  use(bank);
  hear(bank, { type: 'done' });
  expect([document.activeElement, mail.className.includes('is-front')]).toEqual([frame(mail), true]);

  // Where they wrote until they pressed into it has gone meanwhile.
  const start = h('button', {});
  document.body.append(start);
  start.focus();
  const shop = open('shop');
  await loaded(shop);
  use(letter);
  field.focus();
  shop.dispatchEvent(new PointerEvent('pointerdown'));
  hear(letter, { type: 'done' });
  hear(shop, { type: 'done' });
  expect(document.activeElement).toBe(start);
  start.remove();
});

test('panels and the page’s own windows lie as they were used last', () => {
  const dialog = h('dialog', { class: 'window floating-window' });
  document.body.append(dialog);
  bindFloatingWindowStack();
  openFloatingWindow(dialog);
  const isOver = () => +getComputedStyle(desk.layer).zIndex > +dialog.style.zIndex;
  open('a');
  expect(isOver()).toBe(true);
  dialog.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(isOver()).toBe(false);
  open('a');
  const article = h('section', { 'aria-modal': 'true' });
  dialog.after(article);
  article.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  article.remove();
  expect(isOver()).toBe(false);

  const pressEscape = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  const newest = open('b');
  pressEscape();
  expect([isOver(), dialog.open]).toEqual([true, true]);
  hear(newest, { type: 'done' });
  expect(isOver()).toBe(false);
  pressEscape();
  expect(dialog.open).toBe(false);
  dialog.remove();
});
