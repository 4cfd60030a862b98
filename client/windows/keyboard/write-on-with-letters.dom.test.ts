import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { writeOnWithLetters } from './write-on-with-letters.ts';

test('whoever writes on after a press does so in the text; a blank alone presses again, and who came by Tab stays', async () => {
  let pressed = 0;
  const press = (): void => {
    pressed += 1;
  };
  const [button, text] = [h('button', { onclick: press }, 'Call'), h('textarea')];
  const panel = h('div', { popover: 'auto', style: 'display: block; position: static' }, button);
  const form = h('form', { onsubmit: (event) => event.preventDefault() }, text, panel);
  document.body.replaceChildren(form);
  const pressedAt: Element[] = [];
  writeOnWithLetters(form, 'select', (from) => {
    pressedAt.push(from);
    text.focus();
  });
  await userEvent.click(button);
  await userEvent.keyboard(' ');
  expect([pressed, text.value]).toEqual([2, '']);
  await userEvent.keyboard('Sorry Jonas, ');
  expect([pressed, text.value]).toEqual([2, 'Sorry Jonas, ']);
  await userEvent.keyboard('{Tab}no ');
  expect([pressed, text.value, document.activeElement]).toEqual([3, 'Sorry Jonas, ', button]);

  // One that falls asleep leaves the keyboard to the page.
  button.addEventListener('click', () => Object.assign(button, { disabled: true }));
  await userEvent.click(button);
  await userEvent.keyboard('a mistake');
  expect([text.value, pressedAt]).toEqual(['Sorry Jonas, a mistake', [button, button]]);
  const beside = h('button', {}, 'Elsewhere');
  document.body.append(beside);
  await userEvent.click(beside);
  await userEvent.keyboard('x');
  expect([text.value, document.activeElement]).toEqual(['Sorry Jonas, a mistake', beside]);
});

test('words after a press in a mail that lies over a letter go into that mail', async () => {
  const [letter, mail] = ['Save', 'Send'].map((name) => {
    const text = h('textarea');
    const button = h('button', { onclick: () => Object.assign(button, { disabled: true }) }, name);
    const dialog = h('dialog', { open: true }, text, button);
    return { dialog, text, button };
  });
  document.body.replaceChildren(letter!.dialog, mail!.dialog);
  mail!.dialog.style.top = '200px';
  for (const { dialog, text } of [letter!, mail!]) writeOnWithLetters(dialog, 'select', () => text.focus());
  for (const { button } of [letter!, mail!]) await userEvent.click(button);
  await userEvent.keyboard('Wait');
  expect([letter!.text.value, mail!.text.value]).toEqual(['', 'Wait']);
});

test('in Safari, too, words after a tick in an open panel go nowhere below it, and into the text once it is closed', async () => {
  const tick = h('input', { type: 'checkbox', onmousedown: (event) => event.preventDefault() });
  const [panel, text] = [h('div', { role: 'dialog' }, tick), h('textarea')];
  const chat = h('form', {}, text, panel);
  document.body.replaceChildren(chat);
  writeOnWithLetters(chat, '[role="dialog"]', () => text.focus());
  await userEvent.click(tick);
  await userEvent.keyboard('What is');
  panel.hidden = true;
  await userEvent.keyboard('Hello');
  expect(text.value).toBe('Hello');
});

test('on a Mac, Option writes in the text after a press, and its blank alone is the button’s as any other', async () => {
  const platform = vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel');
  const [button, text] = [h('button', { type: 'button' }, 'Call'), h('textarea')];
  const form = h('form', {}, text, button);
  document.body.replaceChildren(form);
  writeOnWithLetters(form, 'select', () => text.focus());
  await userEvent.click(button);
  button.dispatchEvent(new KeyboardEvent('keydown', { key: '\u00a0', altKey: true, bubbles: true }));
  expect(document.activeElement).toBe(button);
  await userEvent.keyboard('{Alt>}@{/Alt}');
  expect(document.activeElement).toBe(text);
  platform.mockRestore();
});
