// Members' passwords: the rules for a new one, and what an administrator does about somebody else's.
import { type Database, row, rows, run } from '../base/data/database.ts';
import { sayNewcomer } from '../base/people/newcomers.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, optional, readFields, text } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { allMailboxes, closedTo, isBlocked } from '../mail/mailboxes.ts';
import { hasAuthenticator, removeAuthenticator } from './authenticator.ts';
import { lockDevices, sessionsHere, signOutEverywhere } from './devices.ts';
import { forgiveGuesses } from './guesses.ts';
import { passkeysOf } from './passkeys.ts';
import { hashPassword } from './passwords.ts';
import { shutOut } from './shut-out.ts';
import { typeable } from './typeable.ts';

/** Chosen by the person, set by an administrator until the person chooses, or worth nothing any more. */
type PasswordState = 'own' | 'starting' | 'blocked';

/** The fields of a new password, which people type twice. */
export const typedPassword = { password: text, passwordRepeat: text };
const LEAST = 8;
const MOST = 128;

export function newPassword({ password, passwordRepeat }: { password: string; passwordRepeat: string }, least = LEAST): string {
  if (password !== passwordRepeat) refuse(400, 'The two new passwords are not the same.', { field: 'passwordRepeat' });
  if (password.length < least || password.length > MOST)
    refuse(400, `A password has ${least} to ${MOST} characters.`, { field: 'password' });
  return password;
}

export const storedPassword = (platform: Platform, person: string): { password: string; state: PasswordState } =>
  row(platform.database, 'select password, password_state as state from people where id = ?', person)!;

export function savePassword(platform: Platform, person: string, password: string, state: PasswordState): void {
  const hasChosen = state === 'own' ? 1 : 0;
  run(
    platform.database,
    'update people set password = ?, password_state = ?, has_chosen = max(has_chosen, ?) where id = ?',
    ...[hashPassword(password), state, hasChosen, person],
  );
}

/** Whether somebody ever chose a password of their own. What they have here since is theirs, also while their password is reset. */
export const hasActivated = ({ database }: Pick<Platform, 'database'>, person: string): boolean =>
  !!row(database, 'select 1 from people where id = ? and has_chosen = 1', person);

export interface Login {
  id: string;
  name: string;
  email: string;
  is_admin: number;
  password: string;
  password_state: PasswordState;
  has_chosen: number;
}
export const logins = (database: Database): Login[] =>
  rows(database, 'select id, name, email, is_admin, password, password_state, has_chosen from people');

/** Who can look after the house by themselves. */
export const ableAdministrators = (platform: Platform): Login[] =>
  logins(platform.database).filter(
    ({ id, is_admin, password_state }) =>
      is_admin && password_state === 'own' && !closedTo(platform, id) && !isBlocked(platform.database, id),
  );

/** Somebody new, who chooses an own password in place of this one. */
export function addMember(
  database: Database,
  { id, name, email, password, isAdmin = false }: Record<'id' | 'name' | 'email' | 'password', string> & { isAdmin?: boolean },
): void {
  const add = `insert into people (id, name, email, password, is_admin, password_state, has_chosen) values (?, ?, ?, ?, ?, 'starting', 0)`;
  run(database, add, id, name, email, hashPassword(password), isAdmin ? 1 : 0);
  sayNewcomer(database, { id, email });
}

/** Members by each address that they sign in with: their own, and that of their mailbox. */
function members(database: Database): (Pick<Login, 'id' | 'email' | 'name' | 'password_state'> & { hasMailbox: boolean })[] {
  const all = logins(database);
  const byAddress = new Map(all.map((login) => [login.email.toLowerCase(), login]));
  const byId = new Map(all.map((login) => [login.id, login]));
  const mailboxes = allMailboxes(database);
  const withMailbox = new Set(mailboxes.map(({ owner }) => owner));
  const others = mailboxes.flatMap(({ owner: id, address }) => {
    const owner = byId.get(id ?? '');
    return owner && !byAddress.has(address.toLowerCase()) ? { ...owner, email: address.toLowerCase() } : [];
  });
  return [...all, ...others].map((member) => ({ ...member, hasMailbox: withMailbox.has(member.id) }));
}

const hasSecondStep = (platform: Platform, person: string): boolean =>
  hasAuthenticator(platform, person) || passkeysOf(platform, person).length > 0;

/** Tells whether there was one to turn off. */
export function turnOffSecondStep(platform: Platform, person: string): boolean {
  const wasOn = hasSecondStep(platform, person);
  removeAuthenticator(platform, person);
  run(platform.database, 'delete from passkeys where person = ?', person);
  return wasOn;
}

/** Nobody but an administrator lets anybody in again. */
function requireAnotherAdministrator(platform: Platform, person: string): void {
  const able = ableAdministrators(platform);
  if (able.length === 1 && able[0]!.id === person)
    refuse(
      409,
      'You are the only administrator, and nobody could let you in again. Change your password instead, under Settings, Sign-in and security: that signs out all your other devices.',
    );
}

function block(platform: Platform, person: string): void {
  run(platform.database, "update people set password_state = 'blocked' where id = ?", person);
}

export const memberPasswords: Subsystem = {
  name: 'member-passwords',
  // Of those who were there before it nobody knows, so it goes by whether they ever signed in on a device.
  tables: [
    `alter table people add column has_chosen integer not null default 1;
     update people set has_chosen = 0 where password_state = 'starting' and id not in (select person from devices);`,
  ],
  routes(app, platform) {
    const memberOf = (email: string): { id: string; email: string } =>
      members(platform.database).find((member) => member.email.toLowerCase() === email.trim().toLowerCase()) ??
      refuse(404, 'Nobody signs in with this address.');

    app.get('/admin/api/passwords', (asked) =>
      asked.json({
        accounts: members(platform.database)
          .sort((one, other) => (one.email < other.email ? -1 : 1))
          .map(({ id, email, name, hasMailbox, password_state: state }) => ({
            email,
            name,
            hasMailbox,
            hasLogin: true,
            hasPassword: true,
            blocked: state === 'blocked',
            linkSent: false,
            mustChange: state === 'starting',
            secondStep: hasSecondStep(platform, id),
          })),
      }),
    );

    app.post('/admin/api/passwords/generate', (asked) => asked.json({ password: typeable(4, 4) }));

    app.post('/admin/api/passwords', async (asked) => {
      const fields = { email: text, mustChange: optional(flag), turnOffSecondStep: flag, requestId: text, ...typedPassword };
      const typed = await readFields(asked, fields);
      const { id, email } = memberOf(typed.email);
      // Whoever chooses their own goes on here, and needs no other one: signed out, they would have to know what was only shown here.
      const isOwn = id === asked.get('person').id;
      const mustChange = !isOwn && (typed.mustChange ?? true);
      const answer = once(asked, platform, typed.requestId, () => {
        savePassword(platform, id, newPassword(typed), mustChange ? 'starting' : 'own');
        signOutEverywhere(platform, id, isOwn ? sessionsHere(asked, platform, id) : []);
        forgiveGuesses(platform, { id, email });
        return { email, isOwn, mustChange, secondStepTurnedOff: typed.turnOffSecondStep && turnOffSecondStep(platform, id) };
      });
      return asked.json(answer);
    });

    // No mail leaves this system, so the answers say that no link went out.
    app.post('/admin/api/passwords/compromised', async (asked) => {
      const { id, email } = memberOf((await readFields(asked, { email: text })).email);
      requireAnotherAdministrator(platform, id);
      shutOut(platform, id);
      return asked.json({ email, linkSent: false });
    });

    app.post('/admin/api/passwords/lost-phone', async (asked) => {
      const typed = await readFields(asked, { email: text, turnOffSecondStep: flag, requestId: text });
      const { id, email } = memberOf(typed.email);
      const answer = once(asked, platform, typed.requestId, () => {
        requireAnotherAdministrator(platform, id);
        block(platform, id);
        const secondStepTurnedOff = typed.turnOffSecondStep && turnOffSecondStep(platform, id);
        return { email, devicesLocked: lockDevices(platform, id), secondStepTurnedOff, linkSent: false };
      });
      return asked.json(answer);
    });
  },
};
