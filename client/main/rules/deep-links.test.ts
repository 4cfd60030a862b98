import { expect, test } from 'vitest';
import { deepLinks } from './deep-links.ts';

const links = (query: string, flags = {}) => {
  const { first, afterwards } = deepLinks(new URLSearchParams(query), { inPage: false, cockpitPart: false, ...flags });
  return [...first.map((link) => link.to), '|', ...afterwards.map((link) => link.to)];
};

test.each([
  ['', ['mail list', '|']],
  ['embed=messages', ['chat window', 'mail list', '|']],
  ['embed=compose', ['home mailbox', '|', 'compose']],
  ['embed=message', ['|', 'message']],
  ['embed=letter', ['mail list', 'letter gallery', '|']],
  ['embed=letter&room=1', ['mail list', 'letter', '|']],
  ['embed=settings&signature=1&view=messages', ['mail list', 'messages', 'signature', 'view', '|']],
  ['contactSyncError=', ['mail list', '|', 'contact sync']],
  ['playInvite=0A1B2C3D4E', ['mail list', 'invitation', '|']],
  ['playInvite=0a1b2c3d4e', ['mail list', '|']],
  ['playInvite=0A1B2C3D4E5', ['mail list', '|']],
])('"?%s" asks for %j', (query, expected) => expect(links(query)).toEqual(expected));

test('the place of the window counts: a letter in a page opens itself, the chat column of a desk loads no mail', () => {
  expect(links('embed=letter', { inPage: true })).toContain('letter');
  expect(links('embed=messages', { cockpitPart: true })).toEqual(['chat window', '|']);
});

test('a room is cut and written in capitals', () => {
  const { first } = deepLinks(new URLSearchParams(`view=messages&room=${'ab'.repeat(20)}`), { inPage: false, cockpitPart: false });
  expect(first).toContainEqual({ to: 'messages', room: 'AB'.repeat(16) });
});
