import { expect, test } from 'vitest';
import { bankTerminal, ownAddress, panelAddress, panelIdentity, panelKey, windowName } from './launch-address.ts';

const page = new URL('https://zunt.example/office?app=1');

test.each([
  ['/exchange', 'https://zunt.example/exchange'],
  ['?embed=mail', 'https://zunt.example/office?embed=mail'],
  ['https://other.example/', undefined],
  ['//other.example/', undefined],
  ['javascript:alert(1)', undefined],
  ['blob:https://zunt.example/1', undefined],
  ['https://me@zunt.example/', undefined],
  ['https://', undefined],
])('%s opens as %s', (link, address) => expect(ownAddress(link, page)?.href).toBe(address));

test.each([
  ['/?embed=compose&profile=p1', '/?embed=compose&profile=p1&window=1&desk=1'],
  ['/?window=2&own=1', '/?window=2&desk=1'],
  ['/admin', '/admin?embed=1&desk=1'],
  ['/admin/bank/holvant', '/admin/bank/holvant?from=window'],
  ['/marketplace/hall/holvant/bank?from=app', '/marketplace/hall/holvant/bank?from=app'],
  ['/exchange#exTradingScreen', '/exchange?window=1#exTradingScreen'],
])('%s is shown in a panel as %s', (link, shown) => {
  const { pathname, search, hash } = panelAddress(new URL(link, page));
  expect(pathname + search + hash).toBe(shown);
});

test('names and keys hold no sign that means something elsewhere', () => {
  expect(['My Window!', undefined, 'x'.repeat(40)].map(windowName)).toEqual(['my-window-', 'window', 'x'.repeat(31)]);
  expect(['own messages/1', ''].map(panelKey)).toEqual(['own-messages-1', 'service']);
});

test('one page is one panel, whatever the order of its parameters', () => {
  const identity = (link: string) => panelIdentity('mail', new URL(link, page));
  expect(identity('/?embed=mail&profile=a')).toBe(identity('/?profile=a&embed=mail'));
  expect(identity('/?embed=mail&profile=a')).not.toBe(identity('/?embed=mail&profile=b'));
});

test('a call is one panel, whichever way leads to it', () => {
  const identity = (key: string, link: string) => panelIdentity(key, new URL(link, page));
  expect(identity('own-zunt-call-1a', '/c/1a?calling=Anna&ring=7')).toBe(identity('zunt-call-1a', '/c/1a?answered=1'));
});

const sites = { publicSite: 'https://zunt.example', bankService: 'https://bank.example' };

test.each([
  ['https://bank.example/fin-terminal', page.href, true],
  ['https://bank.example/fin-terminal?own=1', 'https://www.zunt.example/', true],
  ['https://bank.example/fin-terminal?own=2', page.href, false],
  ['https://bank.example/fin-terminal#x', page.href, false],
  ['https://bank.example/other', page.href, false],
  ['https://me@bank.example/fin-terminal', page.href, false],
  ['https://bank.example/fin-terminal', 'https://elsewhere.example/', false],
])('the bank terminal %s from %s: %s', (link, from, opens) => expect(!!bankTerminal(link, new URL(from), sites)).toBe(opens));
