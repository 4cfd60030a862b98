import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { bringTypedAhead, holdWordsFor } from './typed-ahead.ts';

test('what is typed for a window on its way stands in the text with which it begins, and in no field that was chosen or asks for something else', async () => {
  bringTypedAhead();
  const button = h('button', {}, 'Reply');
  const written = async (
    keys: string,
    field: HTMLInputElement | HTMLTextAreaElement,
    press?: (win: Element) => Element,
    next?: HTMLInputElement,
  ): Promise<string> => {
    const win = h('section', { tabindex: -1, style: 'padding-bottom: 200px' }, field, next);
    document.body.replaceChildren(button, win);
    holdWordsFor(win);
    win.focus();
    await userEvent.keyboard(keys);
    if (press) await userEvent.click(press(win));
    field.focus();
    await userEvent.keyboard('.');
    return field.value;
  };
  expect(await written('{Enter} Hello Nn{Backspace}{Backspace}Marta{Enter}See you', h('textarea'))).toBe('Hello Marta\nSee you.');
  expect(await written('Marta{Enter}Berg', h('input'))).toBe('Marta Berg.');
  expect(await written('Marta', h('input'), (empty) => empty)).toBe('Marta.');
  expect(await written('Hello', h('input'), () => button)).toBe('.');
  const next = h('input', { value: 'Fwd: Friday' });
  expect(await written('Marta{Tab}{Tab}', h('input'), undefined, next)).toBe('Marta');
  expect(next.value).toBe('Fwd: Friday');
  expect(await written('Marta{Tab}Lunch', h('input'), undefined, next)).toBe('Marta');
  expect(next.value).toBe('Lunch.');
  expect(await written('Hello{Tab}{Tab}{Tab}', h('input'))).toBe('.');
  expect(await written('Hello', h('input', { type: 'password' }))).toBe('.');
  expect(await written('100', h('input', { inputmode: 'decimal' }))).toBe('.');

  // While a page makes a folder whose name it will ask for.
  const search = h('input');
  document.body.replaceChildren(search);
  holdWordsFor(document.body);
  await userEvent.keyboard('Spring');
  await userEvent.click(search);
  await userEvent.keyboard('.');
  expect(search.value).toBe('.');

  // In Safari a key may still come to this page when the field in the window's own has the keyboard.
  const frame = h('iframe');
  const win = h('section', { tabindex: -1 }, frame);
  document.body.replaceChildren(win);
  const inner = h('input');
  frame.contentDocument!.body.append(inner);
  holdWordsFor(win);
  win.focus();
  await userEvent.keyboard('Hell');
  addEventListener('keydown', () => inner.focus(), { capture: true, once: true });
  await userEvent.keyboard('o');
  frame.dispatchEvent(new Event('focusin', { bubbles: true }));
  await expect.poll(() => inner.value).toBe('Hello');
});
