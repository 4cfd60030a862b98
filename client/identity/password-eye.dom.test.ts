import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { installPasswordEye } from './password-eye.ts';

installPasswordEye();
const eyes = () => document.querySelectorAll('[data-password-eye]');
const nextFrames = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

test('a field in a closed dialog gets its one eye when the dialog opens, and keeps its width', async () => {
  const field = h('input', { type: 'password', style: 'width: 300px; margin: 7px' });
  const dialog = h('dialog', {}, h('p', {}, field));
  document.body.append(dialog);
  await nextFrames();
  expect(eyes()).toHaveLength(0);
  dialog.showModal();
  field.focus();
  const before = field.getBoundingClientRect();
  await vi.waitFor(() => expect(eyes()).toHaveLength(1));
  expect(field.getBoundingClientRect().toJSON()).toEqual(before.toJSON());
  expect(document.activeElement).toBe(field);

  // Another script of the page brings the same tool.
  vi.resetModules();
  const again = await import('./password-eye.ts?again' as './password-eye.ts');
  again.installPasswordEye();
  window.zuntPasswordEye!.scan();
  await nextFrames();
  expect(eyes()).toHaveLength(1);

  const eye = eyes()[0] as HTMLButtonElement;
  field.value = 'lantern';
  field.setSelectionRange(2, 4);
  eye.click();
  expect([field.type, eye.ariaLabel, eye.ariaPressed, field.spellcheck, field.selectionStart]).toEqual([
    'text',
    'Hide password',
    'true',
    false,
    2,
  ]);
  window.zuntPasswordEye!.show(field, false);
  expect([field.type, eye.ariaLabel, eye.ariaPressed]).toEqual(['password', 'Show password', 'false']);
  dialog.remove();
});

test('a field that brings its own eye keeps that one; a text field that turns secret gets one', async () => {
  const own = h('input', { type: 'password' });
  const button = h('button', { 'aria-label': 'Show password' });
  const late = h('input', { type: 'text' });
  document.body.append(own, button, late);
  await nextFrames();
  expect(eyes()).toHaveLength(0);
  window.zuntPasswordEye!.show(own, true);
  expect([own.type, button.ariaLabel, button.ariaPressed]).toEqual(['text', 'Show password', null]);
  late.type = 'password';
  await vi.waitFor(() => expect(eyes()).toHaveLength(1));
  expect(late.parentElement?.contains(eyes()[0]!)).toBe(true);

  const given = h('input', { type: 'password' });
  document.body.append(given);
  window.zuntPasswordEye!.show(given, true);
  await nextFrames();
  expect(eyes()).toHaveLength(1);
  window.zuntPasswordEye!.show(given, false);
  expect(eyes()).toHaveLength(2);
});

test('whoever types a password, Tab, and the password again has it in both fields, also with blanks', async () => {
  const [first, again] = [h('input', { type: 'password' }), h('input', { type: 'password' })];
  document.body.append(h('form', {}, first, again));
  await vi.waitFor(() => expect(again.nextElementSibling).not.toBeNull());
  first.focus();
  await userEvent.keyboard('lantern harbour{Tab}lantern harbour');
  expect([first.value, again.value, first.type]).toEqual(['lantern harbour', 'lantern harbour', 'password']);
});
