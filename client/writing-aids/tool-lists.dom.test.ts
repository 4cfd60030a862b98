import { expect, onTestFinished, test, vi } from 'vitest';
import { h } from '#ui/h.ts';
import { bindToolList } from './tool-lists.ts';

test('a finger held on a word of a mail in its frame is the device’s; beside it, the list comes', async () => {
  const mail = '<html style="zoom: 0.5"><b>481920</b><p style="height: 80px"></p>';
  const frame = h('iframe', { class: 'message-frame', sandbox: 'allow-same-origin', srcdoc: mail, style: 'margin: 40px' });
  const opened = vi.fn();
  const file = h('button', { onclick: opened });
  const [area, list] = [h('main', {}, frame, file), h('div')];
  const loaded = new Promise((done) => frame.addEventListener('load', done));
  document.body.replaceChildren(area, list);
  await loaded;
  bindToolList({ area, list, writing: 'main', everywhere: true });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());

  const hold = (place: string) => {
    const around = frame.getBoundingClientRect();
    const { x, y, width, height } = frame.contentDocument!.querySelector(place)!.getBoundingClientRect();
    const at = { clientX: around.x + x + width / 2, clientY: around.y + y + height / 2, bubbles: true, cancelable: true };
    frame.dispatchEvent(new PointerEvent('pointerdown', { ...at, pointerType: 'touch' }));
    vi.advanceTimersByTime(600);
    return { selects: frame.dispatchEvent(new MouseEvent('contextmenu', at)), listed: list.classList.contains('is-listed') };
  };
  expect(hold('b')).toEqual({ selects: true, listed: false });
  expect(hold('p')).toEqual({ selects: false, listed: true });
  // A finger that is lifted leaves the keyboard there.
  frame.contentWindow!.focus();
  expect(list.classList.contains('is-listed')).toBe(true);

  // Nor does it open the file that was held.
  file.dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'touch', bubbles: true }));
  vi.advanceTimersByTime(600);
  file.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
  file.click();
  expect(opened).not.toHaveBeenCalled();
  vi.advanceTimersByTime(600);
  file.click();
  expect(opened).toHaveBeenCalledOnce();
});

test('what stands beside the tools in a bar is still there while they lie at the pointer', () => {
  const [area, list, beside] = [h('main', {}, 'Text'), h('div', { style: 'width: 200px; height: 40px' }), h('button', {}, 'PDF')];
  const bar = h('footer', { style: 'display: flex' }, list, beside);
  document.body.replaceChildren(h('style', {}, '.is-listed { position: fixed }'), area, bar);
  bindToolList({ area, list, writing: 'main' });
  const { left } = beside.getBoundingClientRect();
  area.dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'mouse', button: 2, bubbles: true }));
  area.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
  expect(list.classList.contains('is-listed')).toBe(true);
  expect(beside.getBoundingClientRect().left).toBe(left);
});

test('the tools that a chosen picture brings go with it', async () => {
  const pictureTools = h('span', { hidden: true });
  const [area, list] = [h('main', {}, h('span', { class: 'compose-inline-image is-selected' })), h('div', {}, pictureTools)];
  document.body.replaceChildren(area, list);
  bindToolList({ area, list, writing: 'main', pictureTools });
  for (const isChosen of [true, false]) {
    pictureTools.hidden = !isChosen;
    await expect.poll(() => list.classList.contains('is-listed')).toBe(isChosen);
  }
});
