// Limits on guessing passwords and codes. Wrong tries count against the address they were made for and the device and network
// they came from. A device on which the person has signed in before counts for itself, so that nobody can lock them out of it
// from elsewhere; and a stranger's tries at a password count first against the stranger's own network, so that the person can
// still sign in on a new device.
import { inOneStep, row, run } from '../base/data/database.ts';
import { hashToken } from '../base/people/sessions.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { deviceOf, isKnownDevice } from './devices.ts';
import { visitorNetwork } from './networks.ts';

export const guessTables = 'create table guesses (place text primary key, wrong integer not null, since integer not null);';
/** For whom a try was made. */
export const guessedPersonTables = "alter table guesses add column whom text not null default '';";

const WINDOW_MS = 15 * 60_000;
const LIMITS = { person: 10, personFromAnywhere: 30, device: 30, network: 100 };

interface Place {
  name: string;
  limit: number;
  /** The person whose password or code was tried; empty where tries at anybody's count. */
  whom: string;
}

/**
 * Counts a try at a password or code before it is looked at, and refuses it when there were too many. The returned function takes
 * it back when the try was right.
 */
export function countGuess(asked: Asked, platform: Platform, what: 'password' | 'code', whom: string, person?: string): () => void {
  const { database } = platform;
  const device = deviceOf(asked, platform);
  const known = !!person && isKnownDevice(platform, device, person);
  const places = known ? [placeFor(what, whom, device, LIMITS.person)] : strangersPlaces(what, whom, device, visitorNetwork(asked));
  const now = Date.now();
  run(database, 'delete from guesses where since <= ?', now - WINDOW_MS);
  for (const { name, limit } of places) {
    const found = row<{ wrong: number; since: number }>(database, 'select wrong, since from guesses where place = ?', name);
    if (found && found.wrong >= limit) {
      const minutes = Math.ceil((found.since + WINDOW_MS - now) / 60_000);
      refuse(429, `There were several wrong tries. Please wait ${minutes === 1 ? 'a minute' : `${minutes} minutes`}, then try again.`);
    }
  }
  const count = 'insert into guesses (place, wrong, since, whom) values (?, 1, ?, ?) on conflict do update set wrong = wrong + 1';
  inOneStep(database, () => {
    for (const { name, whom } of places) run(database, count, name, now, whom);
  });
  return () => {
    const forgive = known ? 'delete from guesses where place = ?' : 'update guesses set wrong = wrong - 1 where place = ?';
    for (const { name } of places) run(database, forgive, name);
  };
}

const placeFor = (what: string, whom: string, from: string, limit: number): Place => ({
  name: hashToken(`${what} ${whom} ${from}`),
  limit,
  whom: hashToken(whom),
});
const placeOfAll = (name: string, limit: number): Place => ({ name: hashToken(name), limit, whom: '' });

function strangersPlaces(what: 'password' | 'code', whom: string, device: string, network = ''): Place[] {
  return [
    // Only who has the password comes as far as a code, so these tries are few and all count together.
    ...(what === 'code'
      ? [placeFor(what, whom, '', LIMITS.person)]
      : [placeFor(what, whom, `network ${network}`, LIMITS.person), placeFor(what, whom, '', LIMITS.personFromAnywhere)]),
    placeOfAll(`device ${device}`, LIMITS.device),
    ...(network ? [placeOfAll(`network ${network}`, LIMITS.network)] : []),
  ];
}

/** Begins anew for a person who was given a new password: what was tried before says nothing about it. */
export function forgiveGuesses({ database }: Platform, { id, email }: { id: string; email: string }): void {
  run(database, 'delete from guesses where whom in (?, ?)', hashToken(id), hashToken(email.toLowerCase()));
}
