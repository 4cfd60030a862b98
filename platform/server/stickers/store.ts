// Members' own stickers. One that was sent stays for those who received it, also when its owner no longer wants it.
import { randomUUID } from 'node:crypto';
import type { ChatMessage } from '#messenger/rules/records.ts';
import type { MemberSticker } from '#messenger/rules/stickers.ts';
import { row, rows, run } from '../base/data/database.ts';
import { dropBytes, keepBytes } from '../base/files/kept-files.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { type Drawn, MOVING, PACKS } from './drawn.ts';
import type { Made } from './make.ts';

export const FILES = 'stickers';
const MOST = 500;
const LIBRARY = 'library:';
const OWN = 'own:';

export const stickerTables = `create table own_stickers (id text primary key, mailbox text not null references mailboxes on delete cascade, image text not null, digest text not null default '',
   type text not null default '', still text not null default '', label text not null, credit text not null default '', turns integer not null default 0,
   ready_at integer not null default 0, is_sent integer not null default 0, is_kept integer not null default 1);
 create index own_stickers_by_mailbox on own_stickers (mailbox);`;

interface Row {
  id: string;
  mailbox: string;
  image: string;
  digest: string;
  type: string;
  still: string;
  label: string;
  credit: string;
  turns: number;
  ready_at: number;
  is_sent: number;
}
export interface NewSticker {
  label: string;
  credit?: string;
  turns?: boolean;
  /** When it will be made. */
  readyAt?: number;
}

export const drawnImage = ({ name }: Drawn): string =>
  MOVING.some((one) => one.name === name) ? `/stickers/moving/${name}.webp` : `/stickers/${name}.webp`;
export const READY_MADE: readonly Drawn[] = PACKS.flatMap(({ stickers }) => stickers);
export const libraryId = ({ name }: Drawn): string => LIBRARY + name;

const shown = ({ id, image, label, credit, turns, ready_at }: Row): MemberSticker => ({
  id: OWN + id,
  image,
  label,
  credit: credit || undefined,
  ...(turns && { kind: '3d', state: ready_at > Date.now() ? 'working' : 'ready' }),
});

/** The newest first; those that came together in their own order. */
export const ownStickers = ({ database }: Platform, mailbox: string): MemberSticker[] =>
  rows<Row>(database, 'select * from own_stickers where mailbox = ? and is_kept order by rowid desc', mailbox).map(shown);

const find = ({ database }: Platform, mailbox: string, id: string): Row | undefined =>
  row<Row>(database, 'select * from own_stickers where id = ? and mailbox = ? and is_kept', id.slice(OWN.length), mailbox);

export const requireSticker = (platform: Platform, mailbox: string, id: string): MemberSticker =>
  shown(find(platform, mailbox, id) ?? refuse(404, 'This sticker is no longer there.'));

/** `made` is a new picture, or the address of one that the platform brings along. */
export function addSticker(
  platform: Platform,
  mailbox: string,
  made: Made | string,
  { label, credit = '', turns = false, readyAt = 0 }: NewSticker,
): MemberSticker {
  const { database, settings } = platform;
  const isNew = typeof made !== 'string';
  // Sent again, it is the same one, and stands first.
  const known =
    !isNew &&
    row<Row>(database, 'select * from own_stickers where mailbox = ? and image = ? and is_kept order by rowid desc', mailbox, made);
  if (known) {
    run(database, 'update own_stickers set rowid = (select max(rowid) + 1 from own_stickers) where id = ?', known.id);
    return shown(known);
  }
  // What the platform brings along takes no room.
  const own = "select count(*) as count from own_stickers where mailbox = ? and is_kept and digest <> ''";
  if (isNew && row<{ count: number }>(database, own, mailbox)!.count >= MOST)
    refuse(409, `There is room for ${MOST} stickers. Remove some that you no longer send.`);
  const id = randomUUID();
  run(
    database,
    'insert into own_stickers (id, mailbox, image, digest, type, still, label, credit, turns, ready_at) values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)',
    id,
    mailbox,
    isNew ? `/api/sticker-pictures/${id}` : made,
    isNew ? keepBytes(settings, FILES, made.bytes) : '',
    isNew ? made.type : '',
    isNew && made.still ? keepBytes(settings, FILES, made.still) : '',
    label,
    credit,
    turns ? 1 : 0,
    readyAt,
  );
  return requireSticker(platform, mailbox, OWN + id);
}

export function removeSticker(platform: Platform, mailbox: string, id: string): void {
  const { database, settings } = platform;
  const sticker = find(platform, mailbox, id);
  // Asked again after a lost answer, there is nothing left to do.
  if (!sticker) return;
  if (sticker.is_sent) {
    run(database, 'update own_stickers set is_kept = 0 where id = ?', sticker.id);
    return;
  }
  run(database, 'delete from own_stickers where id = ?', sticker.id);
  for (const digest of [sticker.digest, sticker.still])
    if (digest && !row(database, 'select 1 from own_stickers where ? in (digest, still)', digest)) dropBytes(settings, FILES, digest);
}

/** What a message holds of a sticker that this mailbox sends. */
export function stickerToSend(platform: Platform, mailbox: string, id: string): NonNullable<ChatMessage['sticker']> {
  const ready = READY_MADE.find((one) => libraryId(one) === id);
  if (ready) return { id, image: drawnImage(ready), label: ready.label };
  const own = find(platform, mailbox, id) ?? refuse(404, 'This sticker is no longer there.');
  run(platform.database, 'update own_stickers set is_sent = 1 where id = ?', own.id);
  const { image, label, credit, turns } = own;
  return { id, image, label, credit: credit || undefined, view3d: turns ? `/sticker/${own.id}` : undefined };
}

/** The picture of a sticker, for everybody who was sent its address, which nobody can guess. */
export const stickerPicture = ({ database }: Platform, id: string): Row =>
  row<Row>(database, 'select * from own_stickers where id = ?', id) ?? refuse(404, 'This sticker is no longer there.');
