// Six-digit codes of an authenticator app, and the backup codes that go with it. Every code works once.

import { Secret, TOTP } from 'otpauth';
import { withPlainDigits } from '#page/rules/amounts.ts';
import { inOneStep, row, run } from '../base/data/database.ts';
import { lock, markOf, unlock } from '../base/data/secrets.ts';
import type { Person } from '../base/people/sessions.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { countGuess } from './guesses.ts';
import { typeable } from './typeable.ts';

export const authenticatorTables = `
  create table authenticators (person text primary key references people on delete cascade, secret text not null, is_on integer not null default 0, last_step integer not null default 0);
  create table backup_codes (person text not null references people on delete cascade, code text not null, primary key (person, code));`;

const BACKUP_CODES = 10;
const STEP_MS = 30_000;

interface Authenticator {
  secret: string;
  is_on: number;
  last_step: number;
}
const authenticatorOf = (platform: Platform, person: string): Authenticator | undefined =>
  row(platform.database, 'select secret, is_on, last_step from authenticators where person = ?', person);

export const hasAuthenticator = (platform: Platform, person: string): boolean => authenticatorOf(platform, person)?.is_on === 1;

export const backupCodesLeft = (platform: Platform, person: string): number =>
  row<{ left: number }>(platform.database, 'select count(*) as left from backup_codes where person = ?', person)!.left;

/** The app's counter for a code that it shows now, or showed or will show in half a minute; phones' clocks differ. */
function stepOf(platform: Platform, { secret }: Authenticator, code: string): number | undefined {
  const away = new TOTP({ secret: Secret.fromBase32(unlock(platform, secret)) }).validate({ token: code, window: 1 });
  return away === null ? undefined : Math.floor(Date.now() / STEP_MS) + away;
}

/** Many write the digits and letters of their own keyboard: Arabic ones, or as wide as a Japanese letter. */
const tidy = (code: string): string => withPlainDigits(code).replace(/[\s-]/g, '').toLowerCase();

/** Makes a key for the person's app. It counts from the first code that they type. */
export function startAuthenticator(platform: Platform, person: Person): { secret: string; address: string } {
  if (hasAuthenticator(platform, person.id)) refuse(409, 'The authenticator app is already on. Turn it off first.');
  const key = new TOTP({ issuer: 'ZUNT', label: person.email, secret: new Secret({ size: 20 }) });
  const secret = key.secret.base32;
  run(platform.database, 'insert or replace into authenticators (person, secret) values (?, ?)', person.id, lock(platform, secret));
  return { secret, address: key.toString() };
}

/** Turns the app on and gives out its backup codes. Asked again after a lost answer, it gives out new ones. */
export function confirmAuthenticator(asked: Asked, platform: Platform, person: string, code: string): string[] {
  const kept = authenticatorOf(platform, person) ?? refuse(409, 'Please start the set-up again.');
  const right = countGuess(asked, platform, 'code', person, person);
  const step = stepOf(platform, kept, tidy(code)) ?? refuse(403, 'This code is not right. Type the one that the app shows now.');
  right();
  const codes = Array.from({ length: BACKUP_CODES }, () => typeable(2, 5));
  inOneStep(platform.database, () => {
    run(platform.database, 'update authenticators set is_on = 1, last_step = ? where person = ?', step, person);
    run(platform.database, 'delete from backup_codes where person = ?', person);
    for (const each of codes) run(platform.database, 'insert into backup_codes values (?, ?)', person, markOf(platform, tidy(each)));
  });
  return codes;
}

export function removeAuthenticator(platform: Platform, person: string): void {
  inOneStep(platform.database, () => {
    run(platform.database, 'delete from authenticators where person = ?', person);
    run(platform.database, 'delete from backup_codes where person = ?', person);
  });
}

/** Takes a code of the person's app, or one of their backup codes, and refuses any other. */
export function takeCode(asked: Asked, platform: Platform, person: string, typed: string): void {
  const kept = authenticatorOf(platform, person);
  const code = tidy(typed);
  const right = countGuess(asked, platform, 'code', person, person);
  const step = kept?.is_on && /^\d{6}$/.test(code) ? stepOf(platform, kept, code) : undefined;
  // The database decides what is taken, so that of two requests with one code only the first is let in.
  const taken =
    step === undefined
      ? run(platform.database, 'delete from backup_codes where person = ? and code = ?', person, markOf(platform, code))
      : run(platform.database, 'update authenticators set last_step = ? where person = ? and last_step < ?', step, person, step);
  if (taken || step !== undefined) right();
  if (!taken)
    refuse(
      403,
      step === undefined ? 'This code is not right. Please try again.' : 'This code was already used. Please wait for the next one.',
    );
}
