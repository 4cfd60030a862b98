import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { afterChoice } from './after-choice.ts';
import { h } from './h.ts';

afterEach(() => vi.restoreAllMocks());

test('on a Mac, Option writes on in the text after a press on a list, and leaves whoever goes through it by keys', async () => {
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel');
  const [text, list] = [h('textarea'), h('select', {}, h('option', {}, 'One'))];
  document.body.replaceChildren(text, list);
  afterChoice(list, () => text.focus());
  text.focus();
  await userEvent.keyboard('{Tab}{Alt>}@{/Alt}');
  expect(document.activeElement).toBe(list);
  list.dispatchEvent(new PointerEvent('pointerdown'));
  await userEvent.keyboard('{Alt>}@{/Alt}');
  expect(document.activeElement).toBe(text);
});

test('after a press on a list, a capital is written in the text as any letter is, and makes no other choice', async () => {
  const [text, list] = [h('textarea'), h('select', {}, h('option', {}, 'Anna'), h('option', {}, 'Doro'))];
  document.body.replaceChildren(text, list);
  afterChoice(list, () => text.focus());
  list.dispatchEvent(new PointerEvent('pointerdown'));
  list.focus();
  await userEvent.keyboard('{Shift>}D{/Shift}');
  expect([text.value, list.value]).toEqual(['D', 'Anna']);
});

test('whoever types the name of a choice stays in the list to its end, also after a blank', async () => {
  const [text, list] = [h('textarea'), h('select', {}, h('option', {}, 'One'), h('option', {}, 'Two'), h('option', {}, 'Two by two'))];
  document.body.replaceChildren(text, list);
  list.addEventListener(
    'change',
    afterChoice(list, () => text.focus()),
  );
  text.focus();
  await userEvent.keyboard('{Tab}two by two');
  expect([text.value, list.value, document.activeElement]).toEqual(['', 'Two by two', list]);
});

test('a choice counts once its name is typed to its end, though it takes the keyboard for a moment', async () => {
  const [text, list] = [h('textarea'), h('select', {}, ...['11', '8', '14', '18'].map((size) => h('option', {}, size)))];
  document.body.replaceChildren(text, list);
  const goOn = afterChoice(list, () => text.focus());
  const chosen: string[] = [];
  list.addEventListener('change', () => {
    chosen.push(list.value);
    text.focus();
    goOn();
  });
  text.focus();
  await userEvent.keyboard('{Tab}18{Tab}');
  expect([chosen, document.activeElement]).toEqual([['18'], document.body]);
  text.focus();
  await userEvent.keyboard('{Tab}14');
  document.addEventListener('keydown', (event) => event.stopPropagation(), { capture: true, once: true });
  await userEvent.keyboard('{Escape}');
  expect(chosen).toEqual(['18', '14']);
  // An arrow is no more of the name.
  text.focus();
  await userEvent.keyboard('{Tab}1{ArrowUp}');
  expect(chosen).toEqual(['18', '14', '18', '14']);
});
