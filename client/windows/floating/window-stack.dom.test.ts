import { beforeEach, expect, test, vi } from 'vitest';
import { pagesAround } from '../frames.ts';
import { deskDialogRoots } from './lifted-dialog.ts';
import { bindFloatingWindowStack, bringDialogToFront, openFloatingWindow, topFloatingDialog } from './window-stack.ts';

bindFloatingWindowStack();

const dialogs = (): HTMLDialogElement[] => [...document.querySelectorAll('dialog')];
const heights = (): Record<string, string> => Object.fromEntries(dialogs().map(({ id, style }) => [id, style.zIndex]));
const pressEscape = (): boolean =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));

beforeEach(() => {
  for (const dialog of dialogs()) dialog.remove();
  document.body.innerHTML = ['a', 'b', 'c']
    .map((id) => `<dialog id="${id}" class="floating-window"><button>${id}</button></dialog>`)
    .join('');
  for (const dialog of dialogs()) openFloatingWindow(dialog);
});

test('windows lie over each other as they were used last', () => {
  expect(heights()).toEqual({ a: '96', b: '97', c: '98' });
  expect(document.activeElement?.id).toBe('c');
  document.querySelector<HTMLElement>('#a button')!.focus();
  expect(heights()).toEqual({ a: '98', b: '96', c: '97' });
  expect(topFloatingDialog()?.id).toBe('a');
});

test('a press in the page that a window holds brings the window forward', async () => {
  const [a] = dialogs() as [HTMLDialogElement];
  const frame = document.createElement('iframe');
  a.append(frame);
  await vi.waitFor(() => {
    frame.contentDocument!.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    expect(topFloatingDialog()).toBe(a);
  });
});

test('Escape closes the one in front, unless that refuses or a field used the key', () => {
  const [, b, c] = dialogs() as [HTMLDialogElement, HTMLDialogElement, HTMLDialogElement];
  // The browser itself closes a menu by that key.
  const menu = document.createElement('div');
  menu.popover = 'auto';
  c.append(menu);
  menu.showPopover();
  pressEscape();
  expect(c.open).toBe(true);
  menu.hidePopover();
  pressEscape();
  expect([b.open, c.open]).toEqual([true, false]);
  const refuse = vi.fn((event: Event) => event.preventDefault());
  b.addEventListener('cancel', refuse);
  pressEscape();
  expect(refuse).toHaveBeenCalledOnce();
  expect(b.open).toBe(true);
  b.addEventListener('keydown', (event) => event.preventDefault());
  b.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  expect(refuse).toHaveBeenCalledOnce();
});

test('a window that nobody asked for leaves the keyboard with whoever writes, and a sign-in stays above all', () => {
  const note = document.createElement('input');
  const signIn = Object.assign(document.createElement('dialog'), { className: 'sign-in-window', open: true });
  signIn.append(document.createElement('input'));
  document.body.append(note, signIn);
  note.focus();
  const [a] = dialogs() as [HTMLDialogElement];
  a.close();
  openFloatingWindow(a, { byItself: true });
  expect([document.activeElement, topFloatingDialog()]).toEqual([note, a]);
  signIn.querySelector('input')!.focus();
  expect([signIn.style.zIndex, topFloatingDialog()]).toEqual(['', a]);
});

test('a window that opens late in its panel takes no keyboard from whoever went on elsewhere on the desk', () => {
  const around = pagesAround().at(-1)!.document;
  const search = around.createElement('input');
  around.body.append(search);
  const [a] = dialogs() as [HTMLDialogElement];
  a.close();
  search.focus();
  openFloatingWindow(a);
  expect([a.open, around.activeElement]).toEqual([true, search]);
  search.remove();
  a.close();
  openFloatingWindow(a);
  expect(document.activeElement).toBe(a);
});

test('a press brings a lifted window in front of those that other panels lifted, and never of a sign-in', () => {
  const lift = (level: number): HTMLElement => {
    const host = document.createElement('div');
    host.style.cssText = `position:fixed;z-index:${level}`;
    host.attachShadow({ mode: 'open' }).append(document.createElement('dialog'));
    document.body.append(host);
    return host;
  };
  const [own, others, signIn] = [lift(2147483500), lift(2147483503), lift(2147483600)] as const;
  const dialog = own.shadowRoot!.querySelector('dialog')!;
  deskDialogRoots.set(dialog, own.shadowRoot!);
  bringDialogToFront(dialog);
  deskDialogRoots.delete(dialog);
  const levels = [others, own, signIn].map(({ style }) => Number(style.zIndex));
  expect(levels).toEqual([2147483500, 2147483501, 2147483600]);
});
