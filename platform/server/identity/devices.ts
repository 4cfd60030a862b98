// Known devices. A browser in which somebody signed in gets them in again without typing, until their password is due.
import { getCookie } from 'hono/cookie';
import { inOneStep, row, rows, run } from '../base/data/database.ts';
import {
  cookieName,
  endSession,
  hashToken,
  justReplaced,
  keepCookie,
  knownCookie,
  newToken,
  replaceSession,
  type SessionKind,
  signedIn,
} from '../base/people/sessions.ts';
import type { Asked, Platform } from '../base/platform.ts';

export const deviceTables = `
  create table devices (token text not null, kind text not null, person text not null references people on delete cascade, password_at integer not null, primary key (token, kind));
  create index devices_of_person on devices (person);`;
export const lockedDeviceTables = 'create table locked_devices (token text primary key);';
export const deviceSecretTables = `
  alter table devices add column secret text not null default '';
  alter table locked_devices add column is_told integer not null default 0;`;

/** In place of when a password was typed: the device counts as its person's only where all of theirs are to be locked. */
const DISOWNED = -1;

/** The device that asks, by its cookie; a browser that has none gets one. */
export function deviceOf(asked: Asked, platform: Platform): string {
  const name = cookieName(platform, 'device');
  let token = asked.get('device') ?? getCookie(asked, name);
  if (!token) {
    token = newToken();
    keepCookie(asked, name, token);
  }
  asked.set('device', token);
  return hashToken(token);
}

/** Whether this person has signed in on this device before; they may since have signed out. */
export function isKnownDevice(platform: Platform, device: string, person: string): boolean {
  return !!row(platform.database, 'select 1 from devices where token = ? and person = ? and password_at <> ?', device, person, DISOWNED);
}

/** Whom the device that asks lets in without typing, and when they last typed their password on it; 0 after they signed out. */
export function personOfDevice(asked: Asked, platform: Platform, kind: SessionKind): { person: string; passwordAt: number } | undefined {
  return row(
    platform.database,
    'select person, password_at as passwordAt from devices where token = ? and kind = ? and secret = ?',
    deviceOf(asked, platform),
    kind,
    hashToken(getCookie(asked, knownCookie(platform, kind)) ?? ''),
  );
}

/**
 * Lets a person who typed their password in on this device from now on. Each time it gets a new secret for that: whoever had the
 * device before, and kept its cookies, is not let in with them.
 */
export function rememberDevice(asked: Asked, platform: Platform, kind: SessionKind, person: string): void {
  const { database } = platform;
  const device = deviceOf(asked, platform);
  const secret = newToken();
  run(database, 'insert or replace into devices values (?, ?, ?, ?, ?)', device, kind, person, Date.now(), hashToken(secret));
  keepCookie(asked, knownCookie(platform, kind), secret);
}

/**
 * A person leaves this device: by signing out, or because somebody else signs in on it. An administrator leaves the administration
 * too, while somebody else's stays open; and the device asks them for their password again.
 */
export function leaveDevice(asked: Asked, platform: Platform, person: string): void {
  if (signedIn(asked, platform, 'admin')?.id === person) endSession(asked, platform, 'admin');
  run(
    platform.database,
    'update devices set password_at = min(password_at, 0) where token = ? and person = ?',
    deviceOf(asked, platform),
    person,
  );
}

/**
 * Signs out on the device that asks, and forgets there whoever it would let in without typing, also when their session had ended by
 * itself. What is left of a sign-in goes too.
 */
export function signOut(asked: Asked, platform: Platform, kind: SessionKind): void {
  const { database } = platform;
  const device = deviceOf(asked, platform);
  const known = row<{ person: string }>(database, 'select person from devices where token = ? and kind = ?', device, kind);
  const person = signedIn(asked, platform, kind)?.id ?? known?.person;
  endSession(asked, platform, kind);
  run(database, 'delete from sessions where device = ? and kind = ?', device, kind);
  run(database, 'delete from sign_ins where device = ?', device);
  if (person) leaveDevice(asked, platform, person);
}

/** Those that a person has in the browser that asks. */
export const sessionsHere = (asked: Asked, platform: Platform, person: string): string[] =>
  rows<{ token: string }>(
    platform.database,
    'select token from sessions where person = ? and device = ?',
    ...[person, deviceOf(asked, platform)],
  ).map(({ token }) => token);

/**
 * Signs a person out everywhere, also where they are only half signed in. Their devices stay known as theirs, so that nobody locks them out
 * of these by guessing, but ask for the password. Some sessions can stay.
 */
export function signOutEverywhere(platform: Platform, person: string, but: readonly string[] = []): void {
  const { database } = platform;
  inOneStep(database, () => {
    run(database, 'delete from sessions where person = ? and token not in (select value from json_each(?))', person, JSON.stringify(but));
    run(database, "update devices set password_at = min(password_at, 0), secret = '' where person = ?", person);
    run(database, 'delete from sign_ins where person = ?', person);
  });
}

/**
 * Signs a person out everywhere but in the browser that asks. It goes on with new sessions and a new secret, which no copy of its cookies
 * has; its old session can only ask for them again.
 */
export function signOutElsewhere(asked: Asked, platform: Platform, person: string): void {
  const { database } = platform;
  inOneStep(database, () => {
    const kinds = (['member', 'admin'] as const).filter(
      (kind) => (signedIn(asked, platform, kind) ?? justReplaced(asked, platform, kind))?.id === person,
    );
    signOutEverywhere(
      platform,
      person,
      kinds.flatMap((kind) => replaceSession(asked, platform, kind)),
    );
    for (const kind of kinds) rememberDevice(asked, platform, kind, person);
  });
}

/** No device counts as a person's own any more: whoever had their password may have signed in on some. */
export function disownDevices(platform: Platform, person: string): void {
  run(platform.database, "update devices set password_at = ?, secret = '' where person = ?", DISOWNED, person);
}

/**
 * Signs a person out everywhere and marks their devices, so that these clear what they keep: also those that a new password has signed out
 * before. A colleague's, on which they once opened the administration, stays as it is. Tells how many there are.
 */
export function lockDevices(platform: Platform, person: string): number {
  const locked = run(
    platform.database,
    `insert or replace into locked_devices
     select token, 0 from (select device as token from sessions where person = ?1 and device <> '' union select token from devices where person = ?1)
     where token not in (select token from devices where kind = 'member' and person <> ?1)`,
    person,
  );
  signOutEverywhere(platform, person);
  return locked;
}

/** Whether the device that asks is to clear what it keeps. It is told so until it has said that it did. */
export function isDeviceLocked(asked: Asked, platform: Platform): boolean {
  const token = getCookie(asked, cookieName(platform, 'device'));
  return !!token && !!row(platform.database, 'select 1 from locked_devices where token = ?', hashToken(token));
}
export const noteCleared = (asked: Asked, platform: Platform): number =>
  run(platform.database, 'delete from locked_devices where token = ?', deviceOf(asked, platform));
