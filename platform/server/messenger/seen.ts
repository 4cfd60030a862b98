// When each mailbox last looked at its chats. Every open office says so every few seconds: it is remembered here, and written down every
// second and before somebody is told of it.
import { type Database, rows, run } from '../base/data/database.ts';
import { kept } from '../base/data/kept.ts';
import type { Platform } from '../base/platform.ts';
import { namesOfMailboxes } from '../mail/mailboxes.ts';

/** A chat window asks every few seconds while somebody looks at it. */
const HERE_MS = 20_000;
export const isHere = (lastSeen: number): boolean => Date.now() - lastSeen < HERE_MS;

interface Seen {
  /** In milliseconds since 1970, by mailbox. */
  lately: Map<string, number>;
  unwritten: Set<string>;
}
const seenIn = new WeakMap<Database, Seen>();

function seen(database: Database): Seen {
  const known = seenIn.get(database);
  if (known) return known;
  const since = new Date(Date.now() - HERE_MS).toISOString();
  const written = rows<{ mailbox: string; at: string }>(database, 'select mailbox, at from mailboxes_seen where at > ?', since);
  const read = { lately: new Map(written.map(({ mailbox, at }) => [mailbox, Date.parse(at)])), unwritten: new Set<string>() };
  seenIn.set(database, read);
  return read;
}

export function markSeen({ database }: Platform, mailbox: string): void {
  const { lately, unwritten } = seen(database);
  lately.set(mailbox, Date.now());
  unwritten.add(mailbox);
}

export function writeSeen({ database }: Platform): void {
  const { lately, unwritten } = seen(database);
  if (unwritten.size === 0) return;
  // A mailbox may have gone since.
  const there = namesOfMailboxes(database);
  const times = [...unwritten]
    .filter((mailbox) => there.has(mailbox))
    .map((mailbox) => [mailbox, new Date(lately.get(mailbox)!).toISOString()]);
  run(database, 'insert or replace into mailboxes_seen select key, value from json_each(?)', JSON.stringify(Object.fromEntries(times)));
  unwritten.clear();
}

/** Whether these are here now, as a member learns it: who has blocked them seems to be away. */
export function areHere({ database }: Platform, mailbox: string, others: readonly string[]): boolean[] {
  const { lately } = seen(database);
  const blockers = kept(
    database,
    `who has blocked ${mailbox}`,
    () =>
      new Set(
        rows<{ mailbox: string }>(database, 'select mailbox from blocked_members where blocked = ?', mailbox).map((one) => one.mailbox),
      ),
  );
  const since = Date.now() - HERE_MS;
  return others.map((other) => (lately.get(other) ?? 0) > since && !blockers.has(other));
}
