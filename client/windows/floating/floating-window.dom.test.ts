import { beforeEach, expect, test, vi } from 'vitest';
import { bindFloatingPanelDrag } from './floating-window.ts';
import { installWindowFrame } from './window-frame.ts';
import { openFloatingWindow } from './window-stack.ts';

installWindowFrame();
const frame = window.zuntWindowFrame!;

const find = <Found extends HTMLElement = HTMLElement>(selector: string): Found => document.querySelector<Found>(selector)!;
const floating = (id: string): string =>
  `<dialog id="${id}" class="floating-window" style="position:fixed;box-sizing:border-box;width:300px;height:200px">
    <header><h2>${id}</h2><button class="icon-button" aria-label="Close">x</button></header><input></dialog>`;

/** A press on an element that the pointer then carries through the page in which the element stands. */
function drag(element: Element, x: number, y: number): void {
  const view = element.ownerDocument.defaultView!;
  const at = (type: string, clientX: number, clientY: number) =>
    new PointerEvent(type, { bubbles: true, cancelable: true, pointerId: 7, pointerType: 'mouse', buttons: 1, clientX, clientY });
  element.dispatchEvent(at('pointerdown', 400, 300));
  view.dispatchEvent(at('pointermove', 400 + x, 300 + y));
  view.dispatchEvent(at('pointerup', 400 + x, 300 + y));
}

const place = (win: Element): number[] => {
  const { left, top, width, height } = win.getBoundingClientRect();
  return [left, top, width, height];
};

beforeEach(() => {
  document.body.innerHTML = `<button id="opener">Open</button>${floating('plain')}${floating('letterQrDialog')}`;
});

test.each([
  ['nw', [100, 100, 220, 130], 40, 40, [120, 110, 200, 120]],
  ['e', [innerWidth - 100, 50, 300, 200], 40, 0, [innerWidth - 100, 50, 200, 200]],
  ['w', [0, 50, 300, 200], -50, 0, [0, 50, 300, 200]],
] as const)('pulled at %s, a window keeps its other side and its least size', (edge, [left, top, width, height], x, y, expected) => {
  const win = find('#plain');
  win.setAttribute('open', '');
  expect(frame.sized(win)).toBe(false);
  frame.place(win, width, height, left, top);
  frame.step(win, frame.begin(win, edge, { clientX: 0, clientY: 0 }), x, y);
  expect(place(win)).toEqual(expected);
  expect(frame.sized(win)).toBe(true);
});

test('a window goes by its header as far as the screen, by its corner to any size, and back from full size to both', () => {
  const win = find<HTMLDialogElement>('#plain');
  openFloatingWindow(win);
  const [left, top] = place(win) as [number, number];
  find('#opener').focus();
  drag(find('#plain header'), 50, 40);
  expect(place(win)).toEqual([left + 50, top + 40, 300, 200]);
  // Escape would else go to another one.
  expect(document.activeElement).toBe(win);
  drag(find('#plain .icon-button'), 50, 40);
  expect(place(win)).toEqual([left + 50, top + 40, 300, 200]);
  drag(find('#plain header'), -5000, -5000);
  drag(find('#plain [data-dialog-resize="se"]'), 60, 70);
  expect(place(win)).toEqual([0, 0, 360, 270]);

  const full = find('#plain [data-window-full]');
  full.click();
  expect([...place(win), full.ariaLabel]).toEqual([0, 0, innerWidth, innerHeight, 'Back to window']);
  drag(find('#plain header'), 50, 40);
  win.close();
  return vi.waitFor(() => {
    expect(full.ariaLabel).toBe('Full size');
    openFloatingWindow(win);
    expect(place(win)).toEqual([0, 0, 360, 270]);
  });
});

test('a panel that was moved opens again where it stood', async () => {
  const panel = find('#plain');
  bindFloatingPanelDrag(panel, find('#plain header'));
  panel.setAttribute('open', '');
  drag(find('#plain header'), 50, 40);
  const stood = place(panel);
  panel.style.display = 'none';
  for (let frames = 0; frames < 2; frames += 1) await new Promise(requestAnimationFrame);
  panel.style.display = '';
  expect(place(panel)).toEqual(stood);
});

test('a window that was widened by hand is whole on a narrower screen, and as wide as before on the old one', async () => {
  const win = find<HTMLDialogElement>('#plain');
  openFloatingWindow(win);
  drag(find('#plain header'), -5000, -5000);
  drag(find('#plain [data-dialog-resize="se"]'), 900, 0);
  const [, , wide] = place(win) as number[];
  const screen = window.frameElement as HTMLElement;
  const { width } = screen.style;
  screen.style.width = '700px';
  await vi.waitFor(() => expect(place(win).slice(0, 3)).toEqual([0, 0, innerWidth]));
  expect(innerWidth).toBeLessThan(wide!);
  screen.style.width = width;
  await vi.waitFor(() => expect(place(win)[2]).toBe(wide));
});

test('a dialog of a page in a frame floats in the page around, and comes back with the focus where it was', async () => {
  const outer = window.top!;
  expect(outer).not.toBe(window);
  const win = find<HTMLDialogElement>('#letterQrDialog');
  find('#opener').focus();
  openFloatingWindow(win);
  expect([win.ownerDocument === outer.document, win.open]).toEqual([true, true]);
  const [left, top] = place(win) as [number, number];
  drag(win.querySelector('header')!, 30, 20);
  expect(place(win).slice(0, 2)).toEqual([left + 30, top + 20]);

  const pressEscape = (): boolean =>
    win.querySelector('input')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, composed: true }));
  const heard = vi.fn();
  outer.document.addEventListener('keydown', heard);
  win.addEventListener('cancel', (event) => event.preventDefault(), { once: true });
  pressEscape();
  expect([win.open, heard.mock.calls.length]).toEqual([true, 0]);
  pressEscape();
  await vi.waitFor(() => expect(win.ownerDocument).toBe(document));
  expect([win.nextSibling, document.activeElement?.id]).toEqual([null, 'opener']);
  outer.document.removeEventListener('keydown', heard);

  openFloatingWindow(win);
  find('#opener').hidden = true;
  expect(document.hasFocus()).toBe(false);
  win.close();
  await vi.waitFor(() => expect(document.hasFocus()).toBe(true));
});
