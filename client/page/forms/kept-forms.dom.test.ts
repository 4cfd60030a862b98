import { expect, test, vi } from 'vitest';
import { h } from '#ui/h.ts';
import { keepForms } from './kept-forms.ts';

test('what was typed stands in the same form of the next page of this tab, with its added lines, and no password', async () => {
  const panel = h('div');
  document.body.append(panel);
  const open = (): HTMLFormElement => {
    const line = (): HTMLElement => h('input', { 'aria-label': 'Line' });
    const add = h('button', { type: 'button', 'data-kept-form-adds': '', onclick: () => add.before(line()) });
    const others = [
      h('input', { name: 'hours', value: '40' }),
      h('input', { type: 'password', name: 'secret' }),
      h('input', { type: 'checkbox', name: 'tick' }),
    ];
    const form = h('form', { 'aria-label': 'New', 'data-kept-form': '' }, ...others, line(), add);
    panel.replaceChildren(form);
    return form;
  };
  const valuesIn = (form: HTMLFormElement) =>
    [...form.querySelectorAll('input')].map((field) => (field.type === 'checkbox' ? field.checked : field.value));
  let person = 'anna';
  const { isKept } = keepForms(panel, () => `test ${person}`);
  const first = open();
  await vi.waitUntil(() => isKept(first));
  first.querySelector('button')!.click();
  const [, secret, tick, one, two] = first.querySelectorAll('input');
  for (const [field, text] of [
    [secret, 'x'],
    [one, 'Petra'],
    [two, 'Lead'],
  ] as const)
    field!.value = text;
  tick!.click();
  expect(isKept(first)).toBe(false);
  dispatchEvent(new Event('pagehide'));
  expect(isKept(first)).toBe(true);

  const next = open();
  await vi.waitUntil(() => valuesIn(next).includes('Petra'));
  expect(valuesIn(next)).toEqual(['40', '', true, 'Petra', 'Lead']);
  person = 'jonas';
  const others = open();
  await vi.waitUntil(() => isKept(others));
  expect(valuesIn(others)).toEqual(['40', '', false, '']);
});

test('a form belongs to where it is first seen, not to where it waited', async () => {
  let place = 'new company';
  const form = (): HTMLFormElement => h('form', { 'aria-label': 'Bond', 'data-kept-form': '' }, h('input', { name: 'amount' }));
  const panel = h('div', {}, h('section', { hidden: true }, form()));
  document.body.append(panel);
  const { isKept } = keepForms(panel, () => place);
  panel.append('drawn');
  await new Promise((resolve) => setTimeout(resolve));
  place = 'made company';
  const [section] = panel.children as unknown as [HTMLElement];
  section.hidden = false;
  await vi.waitUntil(() => isKept(section.querySelector('form')!));
  section.querySelector('input')!.value = '1000';
  dispatchEvent(new Event('pagehide'));

  place = 'new company';
  const next = form();
  panel.replaceChildren(next);
  await vi.waitUntil(() => isKept(next));
  expect(next.querySelector('input')!.value).toBe('');
});
