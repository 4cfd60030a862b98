import { expect, test } from 'vitest';
import { h } from '#ui/h.ts';
import { beginsAnew, emptySent, formAsSent } from './sent-form.ts';

const booking = () => {
  const form = h(
    'form',
    {},
    h('select', { name: 'way' }, h('option', { value: 'in' }), h('option', { value: 'out' })),
    h('input', { name: 'amount' }),
    h('input', { name: 'limit', value: '100' }),
    h('input', { name: 'urgent', type: 'checkbox', value: 'yes' }),
  );
  document.body.append(form);
  const [way, amount, limit, urgent] = form.elements as unknown as [
    HTMLSelectElement,
    HTMLInputElement,
    HTMLInputElement,
    HTMLInputElement,
  ];
  way.value = 'out';
  amount.value = '5000';
  limit.value = '250';
  urgent.checked = true;
  return { form, way, amount, limit, urgent, stands: () => [way.value, amount.value, limit.value, urgent.checked] };
};

test('an answer empties what was sent, and leaves what was written since with all that is chosen beside it', () => {
  const quiet = booking();
  expect([formAsSent(quiet.form)(), ...quiet.stands()]).toEqual([true, 'out', '', '100', false]);
  const record = booking();
  expect([formAsSent(record.form, { keepsLists: false })(), record.way.value]).toEqual([true, 'in']);

  // What is stored doesn't come back into a field that somebody has emptied for the next figure.
  const emptied = booking();
  const answer = formAsSent(emptied.form, { keepsLists: false });
  emptied.limit.value = '';
  emptied.limit.dispatchEvent(new Event('input', { bubbles: true }));
  expect([answer(), emptied.limit.value]).toEqual([false, '']);

  // Its person may look elsewhere by then, where the form doesn't stand.
  for (const isShown of [true, false]) {
    const busy = booking();
    const answered = formAsSent(busy.form);
    busy.limit.value = '1234567';
    if (!isShown) busy.form.remove();
    expect([answered(), ...busy.stands()]).toEqual([false, 'out', '', '1234567', true]);
    // What is stored by then shows in the emptied field, and the others belong to the form as before.
    busy.amount.setAttribute('value', '5,000.00');
    expect([...new FormData(busy.form).values()]).toEqual(['out', '5,000.00', '1234567', 'yes']);
  }
});

test('one of several choices stays as one of a list does, and takes no place in another group of its name', () => {
  const choices = (chosen: string) =>
    ['EUR', 'USD'].map((value) => h('input', { type: 'radio', name: 'currency', value, checked: value === chosen }));
  const beside = choices('EUR');
  const form = h('form', {}, choices('EUR'), h('input', { name: 'name', value: '' }));
  document.body.append(...beside, form);
  const [, dollars, name] = form.elements as unknown as HTMLInputElement[];
  dollars!.checked = true;
  name!.value = 'Otto';
  formAsSent(form)();
  expect([dollars!.checked, name!.value, beside[0]!.checked]).toEqual([true, '', true]);
});

test('what turns out to have arrived later is known by its fields', () => {
  const { form, stands, amount } = booking();
  amount.value = '7';
  expect([emptySent(form, { way: 'out', amount: '5000', limit: '250', urgent: 'yes' }), ...stands()]).toEqual([
    false,
    'out',
    '7',
    '100',
    true,
  ]);
  amount.value = '5000';
  expect([emptySent(form, { way: 'out', amount: '5000', limit: '100', urgent: 'yes' }), ...stands()]).toEqual([
    true,
    'out',
    '',
    '100',
    false,
  ]);
});

test('while the last amount is on its way a click begins the next one once, and an Enter is told that it waits', () => {
  const { form, amount } = booking();
  const button = h('button', { type: 'button' });
  form.append(button);
  beginsAnew(form);
  const selected = () => amount.value.slice(amount.selectionStart!, amount.selectionEnd!);
  const enter = () => amount.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  amount.focus();
  button.click();
  button.disabled = true;
  enter();
  expect([selected(), form.querySelector('.error')]).toEqual(['5000', null]);
  amount.setSelectionRange(4, 4);
  amount.click();
  expect(selected()).toBe('5000');
  document.execCommand('insertText', false, '20');
  amount.click();
  expect(selected()).toBe('');
  enter();
  expect(form.querySelector('.error')?.textContent).toContain('One at a time');
  button.disabled = false;
  button.click();
  expect(form.querySelector('.error')).toBe(null);
});
