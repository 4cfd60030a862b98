import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { h } from '#ui/h.ts';
import { fieldInUse } from './keyboard.ts';
import { stillThere, untouched } from './still-there.ts';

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

  const lifted = h('div', {});
  lifted.attachShadow({ mode: 'open' }).append(h('textarea', {}));
  document.body.append(lifted);
  const inLifted = lifted.shadowRoot!.querySelector('textarea')!;
  inLifted.focus();
  expect([isThere(), fieldInUse()]).toEqual([false, inLifted]);

  // Chromium goes on naming a frame that a script gave the focus.
  const other = h('iframe', { srcdoc: '<p>Another window' });
  document.body.append(other);
  await new Promise((resolve) => other.addEventListener('load', resolve, { once: true }));
  inner.focus();
  vi.spyOn(document, 'activeElement', 'get').mockReturnValue(other);
  expect(fieldInUse()).toBe(inner);
  // So it does while another window of the browser lies in front, when no page has the focus.
  const pages = [inner.ownerDocument, other.contentDocument!].map((page) => vi.spyOn(page, 'hasFocus').mockReturnValue(false));
  expect(fieldInUse()).toBe(inner);
  for (const page of pages) page.mockRestore();
  const card = h('iframe', { srcdoc: '<input>' });
  lifted.shadowRoot!.append(card);
  await new Promise((resolve) => card.addEventListener('load', resolve, { once: true }));
  const inCard = card.contentDocument!.querySelector('input')!;
  inCard.focus();
  expect(fieldInUse()).toBe(inCard);
  vi.restoreAllMocks();

  note.focus();
  const isStillInNote = stillThere();
  expect([isStillInNote(), isUntouched()]).toEqual([true, true]);
  await userEvent.keyboard('a');
  expect([isStillInNote(), isUntouched(), fieldInUse()]).toEqual([false, false, note]);
});
