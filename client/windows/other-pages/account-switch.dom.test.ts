import { beforeEach, expect, test } from 'vitest';
import { type AccountState, mountAccountSwitch } from './account-switch.ts';

const state = { private: true, admin: false };
const anchor = (): Element => document.querySelector('#anchor')!;
const addresses = (shown: AccountState): (string | null)[] => {
  const links = mountAccountSwitch(anchor(), shown)!.querySelectorAll('a');
  return [...links].map((link) => link.getAttribute('href'));
};

beforeEach(() => {
  document.body.innerHTML = '<header><span id="anchor"></span></header>';
});

test.each([
  [state, [null, '/register?another=1&next=%2Fadmin#login']],
  [{ ...state, admin: true }, [null, '/admin']],
  [{ ...state, active: 'admin' }, ['/admin/open-user-platform', null]],
  [{ ...state, active: 'admin', home: '/marketplace/shop/oak' }, ['/marketplace/shop/oak', null]],
  [{ ...state, active: 'admin', home: 'https://elsewhere.example' }, ['/admin/open-user-platform', null]],
])('the other side is one press away: %j', (shown, expected) => expect(addresses(shown)).toEqual(expected));

test('an element has one switch, or none', () => {
  for (const shown of [state, state]) mountAccountSwitch(anchor(), shown);
  expect(document.querySelectorAll('[data-account-switch]')).toHaveLength(1);
  expect(mountAccountSwitch(anchor(), null)).toBeNull();
  expect(document.querySelector('[data-account-switch]')).toBeNull();
});

test('a second press goes nowhere; one with a key held is the browser’s', () => {
  const link = mountAccountSwitch(anchor(), state)!.querySelector('a[href]')!;
  const taken: boolean[] = [];
  document.addEventListener('click', (event) => {
    taken.push(event.defaultPrevented);
    event.preventDefault();
  });
  for (const held of [{ ctrlKey: true }, {}, {}]) link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...held }));
  expect(taken).toEqual([false, false, true]);
});

test('the same switch stays when it is asked for again, as between somebody’s press and its release', () => {
  const first = mountAccountSwitch(anchor(), state);
  expect(mountAccountSwitch(anchor(), state)).toBe(first);
  expect(mountAccountSwitch(anchor(), { ...state, admin: true })).not.toBe(first);
  expect(document.querySelectorAll('[data-account-switch]')).toHaveLength(1);
});
