import { expect, test } from 'vitest';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { tellOfCuts } from '#ui/say-at-field.ts';
import { ApiError } from '../asking/ask-server.ts';
import { sayRefusal } from './say-at-field.ts';

tellOfCuts();

test('a refusal stands at its field, also when the screen is drawn again, until something else stands there', () => {
  const screen = h('form', {});
  const draw = (label: string) =>
    fill(screen, h('p', {}, label), h('label', { class: 'field' }, 'Amount', h('input', { name: 'amount' }), h('b', {}, label)));
  draw('before');
  document.body.append(screen);
  const input = screen.querySelector('input')!;
  const refusal = new ApiError(400, { error: 'For 12,50 write 12.50.', field: 'amount' });

  expect(sayRefusal(screen, new ApiError(400, { error: 'No', field: 'other' }))).toBe(false);
  for (const time of ['once', 'twice']) {
    expect(sayRefusal(screen, refusal)).toBe(true);
    draw(time);
    expect(input.nextElementSibling!.textContent).toBe('For 12,50 write 12.50.');
    expect(screen.textContent).toBe(`${time}AmountFor 12,50 write 12.50.${time}`);
    expect(input.getAttribute('aria-describedby')).toBe(input.nextElementSibling!.id);
  }
  const isFilled = () => {
    input.value = '12.50';
    input.dispatchEvent(new Event('change'));
  };
  for (const end of [() => input.dispatchEvent(new Event('input')), isFilled, () => screen.reset()]) {
    sayRefusal(screen, refusal);
    // It is left as it was.
    input.dispatchEvent(new Event('change'));
    expect(input.getAttribute('aria-invalid')).toBe('true');
    end();
    expect([screen.textContent, input.getAttribute('aria-invalid')]).toEqual(['twiceAmounttwice', null]);
  }
});

test.each([
  ['<textarea maxlength="10">12345678</textarea>', 'one two', '5 letters found no room here.'],
  ['<textarea maxlength="10">12345678</textarea>', 'a', undefined],
  ['<input maxlength="6">', '123456 \r\n', undefined],
  ['<input type="email" maxlength="6">', '1234567', '1 letter found no room here.'],
  ['<input>', 'any length', undefined],
])('into %s %j is pasted: %s', async (markup, text, words) => {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  document.body.innerHTML = markup;
  const field = document.body.firstElementChild!;
  if (field instanceof HTMLTextAreaElement) field.setSelectionRange(8, 8);
  field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  await new Promise((later) => setTimeout(later));
  expect(field.nextElementSibling?.textContent).toBe(words);
});
