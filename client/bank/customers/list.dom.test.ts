import { expect, test } from 'vitest';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { bank, drawWith, render } from '../page.ts';
import type { BankAccount, Customer } from '../rules/records.ts';
import '#ui/look.css';
import '../bank.css';
import '../identity/identity.css';
import { customerList } from './list.ts';

test('whoever has scrolled to "Block" on a phone still sees whom it blocks, and writes on why', () => {
  const view = document.body.appendChild(h('div', { style: 'width: 300px' }));
  const root = h('div', {}, h('input', { type: 'checkbox', checked: true, dataset: { type: 'private' } }));
  const known = { accounts: ['one'], currencies: [], turnover: [], note: '', kycId: '', canBlock: true };
  const customer = { key: 'jonas', name: 'Jonas', email: '', ...known };
  const data = { customers: [customer as unknown as Customer], accounts: [{ id: 'one', type: 'private', number: '' } as BankAccount] };
  Object.assign(bank, { view, root, data, search: '' });
  drawWith(() => fill(view, customerList(undefined)));
  render();
  const box = view.querySelector<HTMLElement>('.bk-customers')!;
  box.scrollTo(1000, 0);
  expect(box.scrollLeft).toBeGreaterThan(50);
  expect(view.querySelector('.bk-pick')!.getBoundingClientRect().left).toBeGreaterThanOrEqual(box.getBoundingClientRect().left);

  // On a small laptop all of it is in sight, however long an address is.
  Object.assign(customer, { email: 'jonas.maximilian.weber@weber-and-partners.example', turnover: ['EUR 16,990.92'], pos: 'WEBPOS01' });
  view.style.width = '724px';
  render();
  expect(box.scrollWidth).toBe(box.clientWidth);
  view.style.width = '300px';

  // In Safari a press on the button gives the focus to the list.
  box.focus();
  view.querySelector<HTMLElement>('.bk-actions button')!.click();
  expect(document.activeElement).toBe(view.querySelector('[name=note]'));
});
