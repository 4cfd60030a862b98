// Known devices. A browser in which somebody signed in gets them in again without typing, until their password is due.
import { getCookie } from 'hono/cookie';
import { row, run } from './database.ts';
import type { Asked, Platform } from './platform.ts';
import { cookieName, hashToken, keepCookie, newToken, type SessionKind } from './sessions.ts';

export const deviceTables = `
  create table devices (token text not null, kind text not null, person text not null references people on delete cascade, password_at integer not null, primary key (token, kind));
  create index devices_of_person on devices (person);`;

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
  return !!row(platform.database, 'select 1 from devices where token = ? and person = ?', device, person);
}

/** Whom a device lets in, and when they last typed their password on it; 0 after they signed out. */
export function personOfDevice(platform: Platform, device: string, kind: SessionKind): { person: string; passwordAt: number } | undefined {
  return row(platform.database, 'select person, password_at as passwordAt from devices where token = ? and kind = ?', device, kind);
}

export function rememberDevice(platform: Platform, device: string, kind: SessionKind, person: string, typedPassword: boolean): void {
  const before = personOfDevice(platform, device, kind);
  const passwordAt = typedPassword || before?.person !== person ? Date.now() : before.passwordAt;
  run(platform.database, 'insert or replace into devices values (?, ?, ?, ?)', device, kind, person, passwordAt);
}

/** After signing out a device asks for the password again. */
export function askPasswordAgain(platform: Platform, device: string, person: string): void {
  run(platform.database, 'update devices set password_at = 0 where token = ? and person = ?', device, person);
}
