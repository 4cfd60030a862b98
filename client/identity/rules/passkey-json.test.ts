import { expect, test } from 'vitest';
import { home } from './home.ts';
import { base64urlOf, bytesOf, credentialJson, passkeyOptions } from './passkey-json.ts';

const bytes = (...values: number[]) => new Uint8Array(values);

test('bytes travel as base64url without padding, and are read with or without it', () => {
  expect(base64urlOf(bytes(251, 255))).toBe('-_8');
  expect([bytesOf('-_8'), bytesOf('-_8='), bytesOf(undefined)]).toEqual([bytes(251, 255), bytes(251, 255), bytes()]);
});

test('options have their bytes decoded wherever the standard has bytes, in a copy', () => {
  const json = {
    challenge: '-_8',
    rpId: 'localhost',
    user: { id: 'AQ', name: 'Anna' },
    allowCredentials: [{ id: 'Ag', type: 'public-key', transports: ['internal'] }],
    excludeCredentials: [{ id: 'Aw' }],
  };
  const before = structuredClone(json);
  expect(passkeyOptions(json)).toEqual({
    challenge: bytes(251, 255),
    rpId: 'localhost',
    user: { id: bytes(1), name: 'Anna' },
    allowCredentials: [{ id: bytes(2), type: 'public-key', transports: ['internal'] }],
    excludeCredentials: [{ id: bytes(3) }],
  });
  expect(json).toEqual(before);
  expect(Object.keys(passkeyOptions({ challenge: '' }))).toEqual(['challenge']);
});

test('a new credential and a confirming one each send their own fields, and nothing else', () => {
  const credential = { id: 'AQ', rawId: bytes(1).buffer, type: 'public-key', authenticatorAttachment: 'platform' };
  const clientDataJSON = bytes(2).buffer;
  expect(credentialJson({ ...credential, response: { clientDataJSON, attestationObject: bytes(3).buffer } })).toEqual({
    id: 'AQ',
    rawId: 'AQ',
    type: 'public-key',
    response: { clientDataJSON: 'Ag', attestationObject: 'Aw', transports: [] },
  });
  const assertion = { clientDataJSON, authenticatorData: bytes(4).buffer, signature: bytes(5).buffer, userHandle: bytes(6).buffer };
  expect(credentialJson({ ...credential, response: assertion }).response).toEqual({
    clientDataJSON: 'Ag',
    authenticatorData: 'BA',
    signature: 'BQ',
  });
});

test.each([
  ['/?app=1', '/office'],
  ['/?app=1&x=1', '/?app=1&x=1'],
  ['', ''],
])('a sign-in that leads to %j opens %j', (redirect, address) => expect(home(redirect)).toBe(address));
