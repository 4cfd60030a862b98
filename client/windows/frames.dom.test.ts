import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { fieldInUse, stillThere, untouched } from './frames.ts';

test('who writes somewhere else is no longer there, in whichever page they do', async () => {
  const [save, note] = [h('button', {}, 'Save'), h('input', {})];
  const frame = h('iframe', { srcdoc: '<input>' });
  document.body.append(save, note, frame);
  await new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));

  save.focus();
  const isThere = stillThere();
  const isUntouched = untouched();
  expect([isThere(), fieldInUse()]).toEqual([true, undefined]);
  save.disabled = true;
  expect(isThere()).toBe(true);
  const inner = frame.contentDocument!.querySelector('input')!;
  inner.focus();
  expect([isThere(), fieldInUse()]).toEqual([false, inner]);

  note.focus();
  const isStillInNote = stillThere();
  expect([isStillInNote(), isUntouched()]).toEqual([true, true]);
  await userEvent.keyboard('a');
  expect([isStillInNote(), isUntouched(), fieldInUse()]).toEqual([false, false, note]);
});
