import { expect, test } from 'vitest';
import { fill } from '#ui/fill.ts';
import { bank } from '../page.ts';
import { openForm } from './account-forms.ts';

test('a new account carries the name of whoever was chosen last, unless another was typed', () => {
  const users = ['Jonas', 'Marta'].map((name) => ({ name, email: `${name.toLowerCase()}@x.example` }));
  Object.assign(bank, { view: document.body, types: [], currencies: [], users });
  fill(document.body, openForm());
  const field = (name: string) => document.querySelector<HTMLInputElement>(`[name=${name}]`)!;
  const nameFor = (address: string): string => {
    field('holderEmail').value = address;
    field('holderEmail').dispatchEvent(new Event('input'));
    return field('holderName').value;
  };
  expect(['jonas@x.example', ' Marta@x.example', 'lena@elsewhere.example'].map(nameFor)).toEqual(['Jonas', 'Marta', '']);
  field('holderName').value = 'Marta Ltd';
  expect(nameFor('jonas@x.example')).toBe('Marta Ltd');
  // Who is named and not addressed is found as well.
  field('holderEmail').value = 'Marta';
  field('holderEmail').dispatchEvent(new Event('change'));
  expect(field('holderEmail').value).toBe('marta@x.example');
  field('holderEmail').value = 'Jonas';
  const isSent = field('holderEmail').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', cancelable: true }));
  expect([isSent, field('holderEmail').value]).toEqual([false, 'jonas@x.example']);
});
