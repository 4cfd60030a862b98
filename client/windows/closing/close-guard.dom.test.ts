import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { busy } from '#page/sending/busy.ts';
import { h } from '#ui/h.ts';
import { closeWindowOr } from '../back/close-window.ts';
import { installWindowClose } from './close-guard.ts';

installWindowClose();
const guard = window.zuntWindowClose!;
const warned = vi.spyOn(window, 'alert').mockImplementation(() => {});

beforeEach(() => void warned.mockClear());
afterEach(() => document.body.replaceChildren());

function dialog(...children: Node[]): HTMLDialogElement {
  const made = h('dialog', {}, h('button', { type: 'button', 'aria-label': 'Close' }), ...children);
  document.body.append(made);
  return made;
}

test('a save holds the close of its own dialog and of the page, until it ends either way', async () => {
  const [saving, beside] = [dialog(h('input')), dialog()];
  for (const each of [saving, beside]) {
    guard.bind(each);
    each.show();
  }
  saving.querySelector('input')!.focus();
  let fail = (_: Error): void => {};
  const saved = busy(() => new Promise((_, reject) => (fail = reject)));
  saving.querySelector('button')!.click();
  saving.dispatchEvent(new Event('cancel', { cancelable: true }));
  const close = vi.fn();
  expect([guard.request(close), guard.request(close, saving), saving.open]).toEqual([false, false, true]);
  expect(warned).toHaveBeenCalledWith('A save or upload is still running. Wait for it to finish before closing.');
  expect(guard.request(close, beside)).toBe(true);

  fail(new Error('The server did not answer.'));
  await expect(saved).rejects.toThrow('did not answer');
  expect([guard.request(close), close.mock.calls.length]).toEqual([true, 2]);
});

test('each save counts, and none is taken off twice', () => {
  const [first, second] = [guard.begin(document), guard.begin(document)];
  first();
  first();
  expect(guard.allow()).toBe(false);
  second();
  expect(guard.allow()).toBe(true);
});

test('the page waits for a save whose dialog has gone meanwhile', () => {
  const saving = dialog();
  const end = guard.begin(saving);
  saving.remove();
  expect(guard.allow()).toBe(false);
  end();
  expect(guard.allow()).toBe(true);
});

test('a file choice that is given up closes no dialog', () => {
  const file = h('input', { type: 'file' });
  const form = dialog(file);
  guard.bind(form);
  form.show();
  file.dispatchEvent(new Event('cancel', { bubbles: true }));
  expect(form.open).toBe(true);
  form.dispatchEvent(new Event('cancel', { cancelable: true }));
  expect(form.open).toBe(false);
});

test('page code may keep its window open', () => {
  const close = vi.fn();
  document.addEventListener('zunt:before-close', (event) => event.preventDefault(), { once: true });
  expect([guard.request(close), guard.request(close), close.mock.calls.length, warned.mock.calls.length]).toEqual([false, true, 1, 0]);
});

test('edits are known by their value, and hold no close', () => {
  const [name, tick] = [h('input', { value: 'Anna' }), h('input', { type: 'checkbox' })];
  const ignored = h('div', { 'data-unsaved-ignore': '' }, h('input'));
  const form = h('form', {}, name, tick, ignored);
  document.body.append(form);
  for (const field of form.querySelectorAll('input')) field.focus();
  ignored.querySelector('input')!.value = 'x';
  tick.click();
  expect(guard.dirty(form)).toBe(true);
  tick.click();
  expect(guard.dirty(form)).toBe(false);

  name.value = 'Anna Berg';
  const saved = guard.checkpoint(form);
  name.value = 'Anna Berger';
  saved();
  expect([guard.dirty(form), guard.allow()]).toEqual([true, true]);
  guard.markSaved();
  expect(guard.dirty()).toBe(false);
});

test('Escape closes the dialog in front alone', () => {
  const outer = dialog();
  const inner = h('dialog', {}, h('input'));
  outer.append(inner);
  for (const each of [outer, inner]) {
    guard.bind(each);
    each.show();
  }
  inner.querySelector('input')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  expect([inner.open, outer.open]).toEqual([false, true]);
});

test("a press on the page's own close waits for a save", () => {
  const pressed = vi.fn();
  const control = h('button', { type: 'button', 'data-page-close': '', onclick: pressed });
  document.body.append(control);
  const end = guard.begin(document);
  control.click();
  expect(pressed).not.toHaveBeenCalled();
  end();
  control.click();
  expect(pressed).toHaveBeenCalledTimes(1);
});

test('a window that stays because its person was asked goes no other way', () => {
  vi.useFakeTimers();
  const leave = vi.fn();
  const close = vi.spyOn(window, 'close').mockImplementation(() => void dispatchEvent(new Event('beforeunload')));
  closeWindowOr(leave, 300);
  vi.advanceTimersByTime(300);
  expect(leave).not.toHaveBeenCalled();
  close.mockImplementation(() => {});
  closeWindowOr(leave, 300);
  vi.advanceTimersByTime(300);
  expect(leave).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
