import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { bringTypedAhead, holdWordsFor } from './typed-ahead.ts';

bringTypedAhead();

type Field = HTMLInputElement | HTMLTextAreaElement;
const button = h('button', {}, 'Reply');

/** Opens a window after a press on “Reply”, types while its page is on its way, and a full stop once it begins in this field. */
async function typeAhead(keys: string, field: Field, { next, press }: { next?: Field; press?: (win: Element) => Element } = {}) {
  const win = h('section', { tabindex: -1, style: 'padding-bottom: 200px' }, field, next);
  document.body.replaceChildren(button, win);
  holdWordsFor(win);
  win.focus();
  await userEvent.keyboard(keys);
  if (press) await userEvent.click(press(win));
  field.focus();
  await userEvent.keyboard('.');
}

test.each<[string, keys: string, Field, written: string]>([
  [
    'stand in its text, from the first letter on',
    '{Enter} Hello Nn{Backspace}{Backspace}Marta{Enter}See you',
    h('textarea'),
    'Hello Marta\nSee you.',
  ],
  ['stand in one line where it has no more', 'Marta{Enter}Berg', h('input'), 'Marta Berg.'],
  ['are several names where it takes these', 'Marta{Enter}Jonas', h('input', { 'data-between': '; ' }), 'Marta; Jonas.'],
  ['are no password', 'Hello', h('input', { type: 'password' }), '.'],
  ['are no amount', '100', h('input', { inputmode: 'decimal' }), '.'],
  ['are gone with whoever leaves the window by Tab', 'Hello{Tab}{Tab}{Tab}', h('input'), '.'],
])('words that are typed for a window on its way %s', async (_, keys, field, written) => {
  await typeAhead(keys, field);
  expect(field.value).toBe(written);
});

test.each([
  ['Marta{Tab}Lunch', ['Marta', 'Lunch.']],
  ['Marta{Tab}{Tab}', ['Marta', 'Fwd: Friday']],
])('Tab leads on to the next field, whose words the next ones replace: %s', async (keys, written) => {
  const [to, subject] = [h('input'), h('input', { value: 'Fwd: Friday' })];
  await typeAhead(keys, to, { next: subject });
  expect([to.value, subject.value]).toEqual(written);
});

test('a press on the window while it is empty keeps them, and one elsewhere drops them', async () => {
  const [kept, dropped] = [h('input'), h('input')];
  await typeAhead('Marta', kept, { press: (empty) => empty });
  await typeAhead('Hello', dropped, { press: () => button });
  expect([kept.value, dropped.value]).toEqual(['Marta.', '.']);
});

test('words that begin before their window opens stand in it whole', async () => {
  const asleep = h('button');
  document.body.replaceChildren(asleep);
  // Safari leaves the keyboard with a button that fell asleep until it has drawn it.
  asleep.focus();
  Object.assign(asleep, { matches: (selector: string) => selector === ':disabled' });
  holdWordsFor(document.body);
  await userEvent.keyboard('Mar');
  const field = h('input');
  await typeAhead('ta', field);
  expect(field.value).toBe('Marta.');
});

test('what is typed for the name of a folder that is being made stays out of the search', async () => {
  const search = h('input');
  document.body.replaceChildren(search);
  holdWordsFor(document.body);
  await userEvent.keyboard('Spring');
  await userEvent.click(search);
  await userEvent.keyboard('.');
  expect(search.value).toBe('.');
});

test('a key that Safari hands to this page while the field in the window’s own takes the keyboard loses no words', async () => {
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
