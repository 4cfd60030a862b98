// Passkeys: "Face ID or fingerprint" on a person's devices. A challenge is for one person and one purpose, and is answered once.

import { isIP } from 'node:net';
import {
  type AuthenticationResponseJSON,
  type AuthenticatorTransportFuture,
  generateAuthenticationOptions,
  generateRegistrationOptions,
  type RegistrationResponseJSON,
  verifyAuthenticationResponse,
  verifyRegistrationResponse,
} from '@simplewebauthn/server';
import { row, rows, run } from '../base/data/database.ts';
import { markOf } from '../base/data/secrets.ts';
import { hashToken, newToken, type Person } from '../base/people/sessions.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { hasAuthenticator } from './authenticator.ts';

export const passkeyTables = `
  create table passkeys (id text primary key, person text not null references people on delete cascade, site text not null, label text not null, public_key blob not null,
    counter integer not null, transports text not null, created_at text not null);
  create index passkeys_of_person on passkeys (person);
  create table challenges (token text primary key, person text not null references people on delete cascade, purpose text not null, challenge text not null, ends_at integer not null);`;

const CHALLENGE_MS = 15 * 60_000;

interface Passkey {
  id: string;
  label: string;
  public_key: Buffer;
  counter: number;
  transports: string;
  created_at: string;
}
export interface PasskeyChallenge {
  token: string;
  options: object;
}

export const passkeysOf = (platform: Platform, person: string): Passkey[] =>
  rows(platform.database, 'select * from passkeys where person = ? order by created_at', person);

/** A passkey belongs to the name of the site that made it. */
function siteOf(asked: Asked): { origin: string; site: string } {
  const { origin, hostname } = new URL(openedAt(asked));
  if (isIP(hostname.replace(/^\[|\]$/g, ''))) refuse(400, 'Face ID or fingerprint is not available on this address.');
  return { origin, site: hostname };
}

const passkeysHere = (platform: Platform, person: string, site: string): Passkey[] =>
  rows(platform.database, 'select * from passkeys where person = ? and site = ?', person, site);

export const hasPasskeyHere = (asked: Asked, platform: Platform, person: string): boolean =>
  passkeysHere(platform, person, siteOf(asked).site).length > 0;

const listed = ({ id, transports }: Passkey) => ({ id, transports: JSON.parse(transports) as AuthenticatorTransportFuture[] });

function keepChallenge(platform: Platform, person: string, purpose: string, challenge: string): string {
  const token = newToken();
  const now = Date.now();
  run(platform.database, 'delete from challenges where ends_at < ?', now);
  run(platform.database, 'insert into challenges values (?, ?, ?, ?, ?)', hashToken(token), person, purpose, challenge, now + CHALLENGE_MS);
  return token;
}

function takeChallenge(platform: Platform, person: string, purpose: string, token: string): string {
  const found = row<{ challenge: string }>(
    platform.database,
    'delete from challenges where token = ? and person = ? and purpose = ? and ends_at > ? returning challenge',
    hashToken(token),
    person,
    purpose,
    Date.now(),
  );
  return found?.challenge ?? refuse(403, 'This took too long. Please try again.');
}

/** Asks a person to confirm something with one of their passkeys. */
export async function askForPasskey(asked: Asked, platform: Platform, person: string, purpose: string): Promise<PasskeyChallenge> {
  const { site } = siteOf(asked);
  const known = passkeysHere(platform, person, site);
  if (known.length === 0) refuse(400, 'Face ID or fingerprint is not set up for this address.');
  const options = await generateAuthenticationOptions({ rpID: site, allowCredentials: known.map(listed), userVerification: 'required' });
  return { token: keepChallenge(platform, person, purpose, options.challenge), options };
}

/** Refuses unless the credential answers this very challenge with one of the person's passkeys. */
export async function checkPasskey(
  asked: Asked,
  platform: Platform,
  person: string,
  purpose: string,
  { token, credential }: { token: string; credential: unknown },
): Promise<void> {
  const { origin, site } = siteOf(asked);
  const expectedChallenge = takeChallenge(platform, person, purpose, token);
  const response = credential as AuthenticationResponseJSON;
  const passkey = passkeysHere(platform, person, site).find(({ id }) => id === response?.id);
  const checked =
    passkey &&
    (await verifyAuthenticationResponse({
      response,
      expectedChallenge,
      expectedOrigin: origin,
      expectedRPID: site,
      credential: { id: passkey.id, publicKey: new Uint8Array(passkey.public_key), counter: passkey.counter },
    }).catch(() => undefined));
  if (!checked?.verified) refuse(403, 'Face ID or fingerprint was not accepted.');
  run(platform.database, 'update passkeys set counter = ? where id = ?', checked.authenticationInfo.newCounter, passkey!.id);
}

/** Removes a passkey. `confirm` is asked for when nothing but the password would be left to sign in with. */
export async function removePasskey(platform: Platform, person: string, id: string, confirm: () => Promise<void>): Promise<void> {
  const passkeys = passkeysOf(platform, person);
  // Asked again, because the answer was lost.
  if (!passkeys.some((passkey) => passkey.id === id)) return;
  if (passkeys.length === 1 && !hasAuthenticator(platform, person)) await confirm();
  run(platform.database, 'delete from passkeys where id = ? and person = ?', id, person);
}

const ADDING = 'add';

/** Asks a person's device to make a passkey. */
export async function offerPasskey(asked: Asked, platform: Platform, person: Person): Promise<PasskeyChallenge> {
  const { site } = siteOf(asked);
  const options = await generateRegistrationOptions({
    rpName: 'ZUNT',
    rpID: site,
    userName: person.email,
    userDisplayName: person.name,
    userID: new Uint8Array(Buffer.from(markOf(platform, `passkeys of ${person.id}`))),
    excludeCredentials: passkeysHere(platform, person.id, site).map(listed),
    authenticatorSelection: { residentKey: 'preferred', userVerification: 'required' },
  });
  return { token: keepChallenge(platform, person.id, ADDING, options.challenge), options: { ...options, hints: ['client-device'] } };
}

export async function addPasskey(
  asked: Asked,
  platform: Platform,
  person: Person,
  { token, credential, label }: { token: string; credential: unknown; label: string },
): Promise<void> {
  const { origin, site } = siteOf(asked);
  const response = credential as RegistrationResponseJSON;
  // Asked again, because the answer was lost.
  if (passkeysHere(platform, person.id, site).some(({ id }) => id === response?.id)) return;
  const expectedChallenge = takeChallenge(platform, person.id, ADDING, token);
  const checked = await verifyRegistrationResponse({
    response,
    expectedChallenge,
    expectedOrigin: origin,
    expectedRPID: site,
  }).catch(() => undefined);
  if (!checked?.verified) refuse(403, 'Face ID or fingerprint was not accepted.');
  const { id, publicKey, counter } = checked.registrationInfo.credential;
  run(
    platform.database,
    'insert into passkeys values (?, ?, ?, ?, ?, ?, ?, ?)',
    id,
    person.id,
    site,
    label,
    Buffer.from(publicKey),
    counter,
    JSON.stringify(response.response.transports ?? []),
    new Date().toISOString(),
  );
}
