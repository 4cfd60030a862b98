// What stands between a right password or a known device and a session: a second step, and an own password in place of one that an
// administrator set.
import { row, run } from '../base/data/database.ts';
import { beginSession, hashToken, isSessionInUse, newToken, personById, type SessionKind, signedIn } from '../base/people/sessions.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { hasAuthenticator } from './authenticator.ts';
import { deviceOf, isDeviceLocked, leaveDevice, personOfDevice, rememberDevice } from './devices.ts';
import { passkeysOf } from './passkeys.ts';

interface SignIn {
  person: string;
  kind: SessionKind;
  /** The password was typed for it; a known device needs none. */
  typed: boolean;
}
type Stage = 'second-step' | 'change-password';

export const signInTables = `
  create table sign_ins (token text primary key, stage text not null, person text not null references people on delete cascade, kind text not null, typed integer not null, ends_at integer not null, proof text not null default '');`;
export const signInDeviceTables = "alter table sign_ins add column device text not null default '';";

const PENDING_MS = 15 * 60_000;
/** Pages repeat a request whose answer was lost; until then the same proof ends a stage the same way once more. */
const REPEAT_MS = 60_000;

/** Leads a sign-in on from the stage it has passed: to what it still needs, or to a session on this device. */
export function goOn(asked: Asked, platform: Platform, signIn: SignIn, passed?: Stage): Record<string, unknown> {
  // A page that stood open since before it was locked has cleared nothing yet.
  if (isDeviceLocked(asked, platform)) refuse(409, 'This device was locked. Load this page again, then sign in.');
  const person = personById(platform.database, signIn.person);
  if (!person) refuse(401, 'This person no longer signs in here.');
  if (signIn.kind === 'admin' && !person.isAdmin) refuse(403, 'This is for administrators.');
  const { id, name } = person;
  const offer = { biometric: passkeysOf(platform, id).length > 0, authenticator: hasAuthenticator(platform, id) };
  if (!passed && (offer.biometric || offer.authenticator)) {
    return { name, secondStep: { token: keep(asked, platform, 'second-step', signIn), ...offer } };
  }
  const password = row<{ state: string }>(platform.database, 'select password_state as state from people where id = ?', id);
  if (password?.state === 'starting') return { name, changePassword: { token: keep(asked, platform, 'change-password', signIn) } };

  const device = deviceOf(asked, platform);
  const before = signedIn(asked, platform, 'member')?.id ?? personOfDevice(asked, platform, 'member')?.person;
  if (signIn.kind === 'member' && before && before !== id) leaveDevice(asked, platform, before);
  const kinds: SessionKind[] = signIn.kind === 'member' && person.isAdmin ? ['member', 'admin'] : [signIn.kind];
  for (const kind of kinds) {
    beginSession(asked, platform, id, kind, device);
    if (signIn.typed) rememberDevice(asked, platform, kind, id);
  }
  return goesOn(platform, signIn.kind, id);
}

/** Where somebody who is signed in goes on. */
export const goesOn = ({ database }: Platform, kind: SessionKind, person: string): Record<string, unknown> => ({
  person,
  redirect: kind === 'admin' ? '/admin' : '/?app=1',
  name: personById(database, person)?.name,
});

function keep(asked: Asked, platform: Platform, stage: Stage, { person, kind, typed }: SignIn): string {
  const token = newToken();
  const now = Date.now();
  run(platform.database, 'delete from sign_ins where ends_at < ?', now);
  run(
    platform.database,
    'insert into sign_ins (token, stage, person, kind, typed, ends_at, device) values (?, ?, ?, ?, ?, ?, ?)',
    hashToken(token),
    stage,
    person,
    kind,
    typed ? 1 : 0,
    now + PENDING_MS,
    deviceOf(asked, platform),
  );
  return token;
}

interface Waiting extends SignIn {
  proof: string;
  endsAt: number;
}

/** The sign-in that a token stands for, at the stage that the request is about. It goes on only on the device where it began. */
export function waitingSignIn(asked: Asked, platform: Platform, token: string, stage: Stage): Waiting {
  const found = row<{ person: string; kind: SessionKind; typed: number; proof: string; endsAt: number }>(
    platform.database,
    'select person, kind, typed, proof, ends_at as endsAt from sign_ins where token = ? and stage = ? and ends_at > ? and device = ?',
    hashToken(token),
    stage,
    Date.now(),
    deviceOf(asked, platform),
  );
  return found ? { ...found, typed: found.typed === 1 } : refuse(401, 'This sign-in took too long. Please sign in again.');
}

/**
 * Ends a stage with a proof that `check` accepts, and leads the sign-in on. A proof counts once: it is taken again only while nobody
 * uses the session that it brought, because the answer was lost.
 */
export async function passStage(
  asked: Asked,
  platform: Platform,
  stage: Stage,
  { token, proof }: { token: string; proof: string },
  check: (signIn: SignIn) => unknown,
): Promise<Record<string, unknown>> {
  const signIn = waitingSignIn(asked, platform, token, stage);
  const mark = hashToken(`${token} ${proof}`);
  if (!signIn.proof) {
    await check(signIn);
    run(platform.database, 'update sign_ins set proof = ?, ends_at = ? where token = ?', mark, Date.now() + REPEAT_MS, hashToken(token));
  } else if (signIn.proof !== mark || isSessionInUse(platform, deviceOf(asked, platform), signIn.person, signIn.endsAt - REPEAT_MS)) {
    refuse(401, 'This sign-in is already done. Please sign in again.');
  }
  return goOn(asked, platform, signIn, stage);
}
