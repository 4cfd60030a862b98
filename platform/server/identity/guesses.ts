// Limits on guessing passwords and codes. Wrong tries count against the address they were made for and the device and network
// they came from. A device on which the person has signed in before counts for itself, so that nobody can lock them out of it
// from elsewhere.
import { BlockList, isIP } from 'node:net';
import { inOneStep, row, run } from '../base/database.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { hashToken } from '../base/sessions.ts';
import { deviceOf, isKnownDevice } from './devices.ts';

export const guessTables = 'create table guesses (place text primary key, wrong integer not null, since integer not null);';

const WINDOW_MS = 15 * 60_000;
const LIMITS = { person: 10, device: 30, network: 100 };

/**
 * Counts a try at a password or code before it is looked at, and refuses it when there were too many. The returned function takes
 * it back when the try was right.
 */
export function countGuess(asked: Asked, platform: Platform, what: 'password' | 'code', whom: string, person?: string): () => void {
  const { database } = platform;
  const device = deviceOf(asked, platform);
  const network = visitorNetwork(asked);
  const known = !!person && isKnownDevice(platform, device, person);
  const places: [string, number][] = known
    ? [[`${what} ${whom} ${device}`, LIMITS.person]]
    : [
        [`${what} ${whom}`, LIMITS.person],
        [`device ${device}`, LIMITS.device],
        ...(network ? [[`network ${network}`, LIMITS.network] satisfies [string, number]] : []),
      ];
  const counted = places.map(([place, limit]) => ({ place: hashToken(place), limit }));
  const now = Date.now();
  run(database, 'delete from guesses where since <= ?', now - WINDOW_MS);
  for (const { place, limit } of counted) {
    const found = row<{ wrong: number; since: number }>(database, 'select wrong, since from guesses where place = ?', place);
    if (found && found.wrong >= limit) {
      const minutes = Math.ceil((found.since + WINDOW_MS - now) / 60_000);
      refuse(429, `There were several wrong tries. Please wait ${minutes === 1 ? 'a minute' : `${minutes} minutes`}, then try again.`);
    }
  }
  inOneStep(database, () => {
    for (const { place } of counted) {
      run(database, 'insert into guesses values (?, 1, ?) on conflict do update set wrong = wrong + 1', place, now);
    }
  });
  return () => {
    const forgive = known ? 'delete from guesses where place = ?' : 'update guesses set wrong = wrong - 1 where place = ?';
    for (const { place } of counted) run(database, forgive, place);
  };
}

const NEAR = new BlockList();
NEAR.addSubnet('127.0.0.0', 8);
NEAR.addSubnet('10.0.0.0', 8);
NEAR.addSubnet('172.16.0.0', 12);
NEAR.addSubnet('192.168.0.0', 16);
NEAR.addAddress('::1', 'ipv6');
NEAR.addSubnet('fc00::', 7, 'ipv6');

/** The visitor's network address. A neighbour may be a proxy that stands for everybody; it names the visitor last in its header. */
function visitorNetwork(asked: Asked): string | undefined {
  const peer = asked.env?.incoming?.socket.remoteAddress ?? '127.0.0.1';
  if (!NEAR.check(peer, isIP(peer) === 6 ? 'ipv6' : 'ipv4')) return peer;
  return asked.req.header('X-Forwarded-For')?.split(',').at(-1)?.trim();
}
