import { expect, test } from 'vitest';
import { deskAddress, launchAddress, ownWindow, ownWindowKey, windowName } from './own-window-table.ts';

test.each([
  ['', '45h'],
  ['abc', '375fut'],
  ['p1', '3hmpw'],
  // A character of two units counts once, with its first.
  ['😀', ownWindowKey('\ud83d')],
])('the hash of %j is %s', (value, hash) => expect(ownWindowKey(value)).toBe(hash));

const bank = { from: 'window', own: '1', host: 'k3y' };

test.each([
  ['messages', 'p1', {}, '', 'messages-3hmpw', '/?embed=messages&profile=p1', '/?embed=messages&window=1&desk=1&float=1&room=1&profile=p1'],
  ['contacts', '', {}, '', 'contacts', '/?embed=contacts', '/?embed=contacts&window=1&desk=1'],
  [
    'contacts',
    'p1',
    { step: 'edit', contact: '' },
    '',
    'contacts-3hmpw',
    '/?embed=contacts&profile=p1&step=edit',
    '/?embed=contacts&window=1&desk=1&profile=p1&step=edit',
  ],
  [
    'message',
    'p1',
    { message: 'a/b' },
    'x1',
    'message-3hmpw-x1',
    '/?embed=message&profile=p1&message=a%2Fb',
    '/?embed=message&window=1&desk=1&profile=p1&message=a%2Fb',
  ],
  ['products', 'p1', { page: 'vendors' }, '', 'products', '/admin?page=vendors', '/admin?embed=1&desk=1&page=vendors'],
  ['business', 'p1', { own: '1' }, '', 'business', '/admin/vendors?own=1', '/admin/vendors?window=1'],
  ['bank', 'p1', bank, '', 'bank', '/marketplace/hall/holvant/bank?from=window&own=1&host=k3y', '/marketplace/hall/holvant/bank?from=room'],
  ['bankback', 'p1', bank, '', 'bankback', '/admin/bank/holvant?from=window&own=1&host=k3y', '/admin/bank/holvant?from=window'],
  ['register', 'p1', {}, '', 'register', '/exchange/register?tab=plc', '/exchange/register?tab=plc&window=1'],
  ['register', 'p1', { tab: 'funds' }, '', 'register', '/exchange/register?tab=funds', '/exchange/register?tab=funds&window=1'],
])('%s of mailbox %j with %j', (key, profile, params, suffix, name, launched, onDesk) => {
  const row = ownWindow(key)!;
  const asking = { origin: 'https://zunt.example', profile };
  expect(windowName(key, row, profile, suffix)).toBe(name);
  expect(launchAddress(key, row, params, asking).href).toBe(`https://zunt.example${launched}`);
  expect(deskAddress(key, row, params, asking).href).toBe(`https://zunt.example${onDesk}`);
});

test.each(['nowhere', 'constructor', ''])('there is no window %j', (key) => expect(ownWindow(key)).toBeUndefined());
