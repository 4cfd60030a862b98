import { expect, test } from 'vitest';
import '#composer/install.ts';
import '#signature/install.ts';
import '#mail/install.ts';
import '#contacts/install.ts';
import '#files/install.ts';
import '#messenger/install.ts';
import '#calls/install.ts';
import '#letter/install.ts';
import { LAUNCH_ORDER } from '#page/add-to-page.ts';
import { pageFlags } from '#page/page-flags.ts';
import '../install.ts';
import { linksOf } from './launch.ts';

const links = (address: string, framed = false) => {
  const query = new URLSearchParams(address);
  return linksOf(query, LAUNCH_ORDER, pageFlags(query, framed)).map(({ to }) => to);
};

test.each([
  ['', ['mail list']],
  ['embed=messages', ['chat window', 'mail list']],
  ['embed=compose', ['home mailbox', 'compose']],
  ['embed=message', ['message']],
  ['embed=letter', ['mail list', 'letter']],
  ['embed=settings&signature=1&view=messages', ['mail list', 'signature', 'messages', 'settings']],
  ['verify=1&contactSyncError=', ['identity', 'mail list', 'contact sync']],
  ['playInvite=0A1B2C3D4E', ['mail list', 'invitation']],
  ['playInvite=0a1b2c3d4e', ['mail list']],
  ['playInvite=0A1B2C3D4E5', ['mail list']],
])('"?%s" asks for %j', (query, expected) => expect(links(query)).toEqual(expected));

test('the chat column of a desk loads no mail', () => {
  expect(links('embed=messages&window=1&desk=1&cockpit=one', true)).toEqual(['chat window']);
});
