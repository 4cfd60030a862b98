// Who asks. A device holds a member's and an administrator's session side by side; a request says which of the two it means.
import { hash, randomBytes } from 'node:crypto';
import { getCookie, setCookie } from 'hono/cookie';
import { ADMIN_SESSION, SESSION_HEADER } from '#page/rules/session-header.ts';
import type { Database } from '../data/database.ts';
import { noteInPassing, row, rows, run } from '../data/database.ts';
import { kept } from '../data/kept.ts';
import type { Asked, Platform } from '../platform.ts';
import { refuse } from '../refusal.ts';
import { openedAt } from '../requests/opened-at.ts';
import { servicesOf } from '../services.ts';

export interface Person {
  id: string;
  name: string;
  email: string;
  /** Whether they administer the house now, which nobody does while they are blocked. */
  isAdmin: boolean;
}
export type SessionKind = 'member' | 'admin';

export const sessions = {
  name: 'sessions',
  tables: [
    `create table people (id text primary key, name text not null, email text not null unique collate nocase, password text not null, is_admin integer not null default 0);
   create table sessions (token text primary key, person text not null references people on delete cascade, kind text not null, began_at integer not null);`,
    // The device tells a person's sessions apart when all others are to end. A password is the person's own, a starting one that an
    // administrator set, or blocked.
    `alter table people add column password_state text not null default 'own' check (password_state in ('own', 'starting', 'blocked'));
   alter table sessions add column device text not null default '';
   create index sessions_of_person on sessions (person);`,
    'alter table sessions add column is_used integer not null default 0;',
    `alter table sessions add column replaced_by text not null default '';
   alter table sessions add column replaced_at integer not null default 0;`,
  ],
};

const YEAR = 365 * 24 * 3600;
/** After this a known device signs in afresh, which asks for the second step again. */
const SESSION_MS = 30 * 24 * 3600_000;

/** Only a token's hash is kept, so a stolen database lets nobody in. */
export const hashToken = (token: string): string => hash('sha256', token);
export const newToken = (): string => randomBytes(32).toString('base64url');

/** Servers on one host share their cookies whatever their port, so the port belongs in the name. */
export const cookieName = (platform: Platform, kind: string): string => `zunt-${platform.settings.port}-${kind}`;

/** Holds the secret by which a device lets its person in without typing. */
export const knownCookie = (platform: Platform, kind: SessionKind): string => cookieName(platform, `${kind}-known`);

/** Whether a browser brings nothing by which a member could come in without typing. */
export const isStranger = (asked: Asked, platform: Platform): boolean =>
  ![cookieName(platform, 'member'), knownCookie(platform, 'member')].some((name) => getCookie(asked, name));

export function keepCookie(asked: Asked, name: string, value: string, seconds = YEAR): void {
  setCookie(asked, name, value, {
    httpOnly: true,
    sameSite: 'Lax',
    path: '/',
    maxAge: seconds,
    secure: openedAt(asked).startsWith('https:'),
  });
}

declare module '../services.ts' {
  interface Services {
    /** Somebody goes on with another session in the same browser: what belonged to the one before is the new one's. */
    sessionFollows(before: string, now: string): void;
    /** Whoever is blocked keeps what is their own, and has no rights over others until they are let in again. */
    isBlocked(person: string): boolean;
    /** Somebody is about to take another name: what knows them by the present one alone finds them no more. */
    nameChanges(person: string): void;
  }
}

/** Signs a person in on this device, in place of whoever had a session of this kind on it. */
export function beginSession(asked: Asked, platform: Platform, person: string, kind: SessionKind, device: string): void {
  const { database } = platform;
  const token = newToken();
  const add = 'insert into sessions (token, person, kind, began_at, device) values (?, ?, ?, ?, ?)';
  run(database, add, hashToken(token), person, kind, Date.now(), device);
  const before = hashToken(getCookie(asked, cookieName(platform, kind)) ?? '');
  if (personOfSession(database, before) === person) servicesOf(database).sessionFollows?.(before, hashToken(token));
  dropSession(asked, platform, kind);
  keepCookie(asked, cookieName(platform, kind), token);
}

export function endSession(asked: Asked, platform: Platform, kind: SessionKind): void {
  dropSession(asked, platform, kind);
  keepCookie(asked, cookieName(platform, kind), '', 0);
}

/** For so long a browser that never heard of its new session can ask for it once more. */
const REPEATED_MS = 60_000;

/** Whose session on this browser was replaced a moment ago, while nobody has used the new one. */
export function justReplaced(asked: Asked, platform: Platform, kind: SessionKind): Person | undefined {
  return readPerson(
    platform.database,
    row(
      platform.database,
      `select people.* from sessions as old join sessions as new on new.token = old.replaced_by join people on people.id = old.person
       where old.token = ? and old.kind = ? and old.replaced_at > ? and new.is_used = 0`,
      hashToken(getCookie(asked, cookieName(platform, kind)) ?? ''),
      kind,
      Date.now() - REPEATED_MS,
    ),
  );
}

/** Gives a browser a new session in place of its own, which can only ask for it again; and names both. */
export function replaceSession(asked: Asked, platform: Platform, kind: SessionKind): string[] {
  const { database } = platform;
  const own = hashToken(getCookie(asked, cookieName(platform, kind)) ?? '');
  const unheard = row<{ token: string }>(database, "select replaced_by as token from sessions where token = ? and replaced_by <> ''", own);
  const token = newToken();
  const now = hashToken(token);
  const add =
    'insert into sessions (token, person, kind, began_at, device) select ?, person, kind, ?, device from sessions where token = ?';
  run(database, add, now, Date.now(), own);
  const replace = 'update sessions set replaced_by = ?, replaced_at = iif(replaced_at = 0, ?, replaced_at) where token = ?';
  run(database, replace, now, Date.now(), own);
  for (const before of [own, ...(unheard ? [unheard.token] : [])]) servicesOf(database).sessionFollows?.(before, now);
  keepCookie(asked, cookieName(platform, kind), token);
  return [own, now];
}

function dropSession(asked: Asked, platform: Platform, kind: SessionKind): void {
  const token = getCookie(asked, cookieName(platform, kind));
  if (token) run(platform.database, 'delete from sessions where token = ?', hashToken(token));
}

/** The member's session by which a request came, as others may refer to it. What belongs to it ends with it. */
export const sessionOf = (asked: Asked, platform: Platform): string => hashToken(getCookie(asked, cookieName(platform, 'member')) ?? '');

/** Whose session this is, as others refer to it. */
export const personOfSession = (database: Database, session: string): string | undefined =>
  row<{ person: string }>(database, 'select person from sessions where token = ?', session)?.person;

export function personById(database: Database, id: string): Person | undefined {
  return readPerson(database, row(database, 'select * from people where id = ?', id));
}

/** The address with which somebody signs in. */
export const signInAddress = (database: Database, id: string): string =>
  row<{ email: string }>(database, 'select email from people where id = ?', id)?.email ?? '';

/** In any spelling of the address. */
export function personAt(database: Database, email: string): Person | undefined {
  return readPerson(database, row(database, 'select * from people where email = ?', email.trim()));
}

/** Somebody has another name from now on. What was signed keeps the one that it was signed with. */
export function renamePerson(database: Database, id: string, name: string): void {
  servicesOf(database).nameChanges?.(id);
  run(database, 'update people set name = ? where id = ?', name, id);
}

export const appointAdministrator = (database: Database, id: string): number =>
  run(database, 'update people set is_admin = 1 where id = ?', id);

export const dismissAdministrator = (database: Database, id: string): number =>
  run(database, 'update people set is_admin = 0 where id = ?', id);

/** Also while they are blocked. */
export const isAdministrator = (database: Database, id: string): boolean =>
  !!row(database, 'select 1 from people where id = ? and is_admin = 1', id);

/** In the order of their names. */
export const everybody = (database: Database): Person[] =>
  rows<PersonRow>(database, 'select * from people order by name').map((found) => readPerson(database, found)!);

export const mayNotSignIn = (database: Database): Set<string> =>
  new Set(rows<{ id: string }>(database, "select id from people where password_state = 'blocked'").map(({ id }) => id));

/** Who is signed in on this device, as a member or as an administrator. */
export function signedIn(asked: Asked, platform: Platform, kind: SessionKind): Person | undefined {
  const cookie = getCookie(asked, cookieName(platform, kind));
  if (!cookie) return undefined;
  const token = hashToken(cookie);
  const found = kept(platform.database, `${kind} session ${token}`, () =>
    row<PersonRow & { is_used: number; began_at: number }>(
      platform.database,
      "select people.*, is_used, began_at from sessions join people on people.id = person where token = ? and kind = ? and replaced_by = ''",
      token,
      kind,
    ),
  );
  if (!found || found.began_at <= Date.now() - SESSION_MS) return undefined;
  if (found.is_used === 0) noteInPassing(() => run(platform.database, 'update sessions set is_used = 1 where token = ?', token));
  return readPerson(platform.database, found);
}

/** Whether a session that a person began on a device since a moment is in use: the answer that brought it has arrived. */
export function isSessionInUse({ database }: Platform, device: string, person: string, since: number): boolean {
  return !!row(database, 'select 1 from sessions where device = ? and person = ? and began_at >= ? and is_used = 1', device, person, since);
}

interface PersonRow {
  id: string;
  name: string;
  email: string;
  is_admin: number;
}

function readPerson(database: Database, found: PersonRow | undefined): Person | undefined {
  if (!found) return undefined;
  const { id, name, email } = found;
  return { id, name, email, isAdmin: found.is_admin === 1 && !servicesOf(database).isBlocked?.(id) };
}

export const asksAsAdministrator = ({ req }: Asked): boolean => req.header(SESSION_HEADER) === ADMIN_SESSION[SESSION_HEADER];

/** Which session a request means: administrators' routes and the header choose the second. */
export function sessionKind(asked: Asked): SessionKind {
  return asked.req.path.startsWith('/admin') || asksAsAdministrator(asked) ? 'admin' : 'member';
}

export function requirePerson(asked: Asked, platform: Platform): Person {
  const kind = sessionKind(asked);
  const person = signedIn(asked, platform, kind);
  if (!person) refuse(401, 'Secure user sign-in required');
  if (kind === 'admin' && !person.isAdmin) refuse(403, 'This is for administrators.');
  return person;
}
