import { expect, test } from 'vitest';
import { askedFirst, withAskedFirst } from './asked-first.ts';

const query = (text: string) => new URLSearchParams(text);
const LIST = '/api/mail?profile=a&folder=inbox&top=60';

test('each kind of window asks ahead for its own lists', () => {
  let kept = withAskedFirst(null, query('app=1'), [LIST]);
  kept = withAskedFirst(kept, query('embed=contacts'), ['/api/contacts?profile=a']);
  expect(askedFirst(kept, query(''))).toEqual(['/api/mailboxes', LIST]);
  expect(askedFirst(kept, query('embed=contacts&window=1'))).toEqual(['/api/mailboxes', '/api/contacts?profile=a']);
  expect(askedFirst(kept, query('embed=contacts&profile=b'))).toEqual(['/api/mailboxes', '/api/contacts?profile=b']);
});

test.each([
  ['embed=message&profile=a&message=x/1', ['/api/mail/x%2F1?profile=a']],
  ['embed=compose&profile=a&compose=reply&message=x/1', ['/api/mail/x%2F1?profile=a']],
  ['embed=compose&profile=a&draft=x/1', ['/api/mail/draft/x%2F1?profile=a']],
  ['embed=compose&profile=a&compose=reply&message=x/1&written=y', []],
  ['embed=compose&profile=a', []],
])('the window %s also asks ahead for the message that it is for', (address, also) =>
  expect(askedFirst(null, query(address))).toEqual(['/api/mailboxes', ...also]),
);

test.each([null, '', '7', '{"":7}', '{"":["https://outside.example/","//outside.example/api/","/api/mail/1?profile=a","/auth/sign-out"]}'])(
  'of what the device keeps as %j, nothing else is asked for',
  (kept) => expect(askedFirst(kept, query(''))).toEqual(['/api/mailboxes']),
);
