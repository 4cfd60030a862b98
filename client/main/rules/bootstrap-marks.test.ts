import { expect, test } from 'vitest';
import { bankReturn, compactSize, type Launch, ownWindowMarks, plainAddress } from './bootstrap-marks.ts';

const marks = (query: string, launch: Partial<Launch> = {}) =>
  ownWindowMarks({
    query: new URLSearchParams(query),
    framed: false,
    userAgent: 'Mozilla/5.0 (X11; Linux x86_64)',
    platform: 'Linux',
    touchPoints: 0,
    overPage: () => false,
    ...launch,
  });
const framed = { framed: true };

test('a feature in a window of its own: its classes, title and spinner', () => {
  expect(marks('embed=documents')).toEqual({
    root: [],
    body: ['embed-window', 'embed-documents', 'embed-desktop-window'],
    title: 'DOROVarez',
    withoutAssistant: false,
    waits: false,
  });
  expect(marks('embed=messages').body).toEqual(['embed-window', 'embed-messages', 'zunt-loading', 'chat-liquid', 'embed-desktop-window']);
  expect(marks('embed=messages&cockpit=one&window=1', framed).body).not.toContain('chat-liquid');
  expect(marks('embed=letter').waits).toBe(true);
  for (const query of ['', 'embed=', 'embed=exchange', 'embed=constructor']) expect(marks(query).body).toEqual([]);
});

test.each([
  ['embed=messages&window=1&float=1', framed, false],
  ['embed=messages&window=1', framed, true],
  ['embed=messages&window=1&float=1&room=1', framed, true],
  ['embed=letter', framed, false],
  ['embed=contacts', {}, true],
  ['window=1&room=1', framed, false],
])('the assistant at "?%s" (%j) stays away: %s', (query, launch, away) => expect(marks(query, launch).withoutAssistant).toBe(away));

test('the address book floats over the page around it on a tablet, and has a window of its own when asked to', () => {
  const tablet = { framed: true, platform: 'MacIntel', touchPoints: 5 };
  expect(marks('embed=contacts', tablet)).toMatchObject({ root: ['embed-over-page'], body: ['embed-contact-incubator', 'embed-dialog'] });
  expect(marks('embed=contacts', { framed: true, overPage: () => true }).root).toEqual(['embed-over-page']);
  expect(marks('embed=contacts&window=1', tablet)).toMatchObject({
    root: [],
    body: ['embed-contact-incubator', 'embed-dialog', 'embed-desktop-window', 'embed-in-page'],
  });
});

test('buttons of the device lie over the window in the tablet and Mac apps alone', () => {
  const app = (token: string, more = {}) => ({ userAgent: `Mozilla/5.0 (iPad) ${token}`, ...more });
  const clear = (query: string, launch: Partial<Launch>) => marks(query, launch).body.includes('ipad-app-window');
  expect(clear('embed=compose', app('ZUNTLandApp', framed))).toBe(true);
  expect(clear('embed=messages', app('ZUNTLandApp'))).toBe(true);
  expect(clear('embed=messages', app('ZUNTLandApp', framed))).toBe(false);
  expect(clear('embed=compose', app('ZUNTLandApp ZUNTLandDesk'))).toBe(false);
  expect(clear('embed=compose', app('Safari'))).toBe(false);
});

test.each([
  ['/bank?tab=cards#top', '/bank?tab=cards'],
  ['/marketplace/hall/holvant/bank', '/marketplace/hall/holvant/bank'],
  ['/admin?page=bank', '/admin?page=bank'],
  ['/admin/bank/corp-2', '/admin/bank/corp-2'],
  ['/admin?page=vendors', undefined],
  ['/admin/bank/', undefined],
  ['//other.example/bank', undefined],
  ['javascript:alert(1)', undefined],
  ['http://', undefined],
  [null, undefined],
])('from %j one comes back to %j', (kept, path) => expect(bankReturn(kept, 'https://zunt.example')).toBe(path));

test('an app start has a plain address; the first size is compact, never tiny', () => {
  expect([plainAddress(new URLSearchParams('app=1&profile=p')), plainAddress(new URLSearchParams('app=1&view=mail'))]).toEqual([
    true,
    false,
  ]);
  expect([compactSize(1000, 700), compactSize(600, 500)]).toEqual([
    [700, 490],
    [480, 400],
  ]);
});
