// Messages on their way here in pieces. What has arrived survives a restart.
import { randomUUID } from 'node:crypto';
import { mkdirSync, rmSync } from 'node:fs';
import { open, truncate, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { namedFile } from '#composer/rules/kept-contents.ts';
import { row, rows, run } from '../base/data/database.ts';
import { withFilesApart } from '../base/files/files-apart.ts';
import type { ArrivedBytes } from '../base/files/kept-files.ts';
import type { Person } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { filesFolder } from '../base/settings.ts';
import { FILES } from '../mail/store.ts';

export const uploadTables = `create table uploads (id text primary key, person text not null references people on delete cascade, size integer not null, began_at integer not null);
   create table upload_pieces (upload text not null references uploads on delete cascade, start integer not null, size integer not null, primary key (upload, start));`;

/** Small enough to pass a slow line within minutes. */
export const PIECE = 1_000_000;
/** The files of a message as Base64, with its text. */
const LARGEST = 320_000_000;
const KEPT_MS = 2 * 24 * 3600_000;

const fileOf = ({ settings }: Platform, id: string): string => join(filesFolder(settings), 'uploads', id);

export async function beginUpload(platform: Platform, person: Person, size: number): Promise<{ id: string; piece: number }> {
  if (!Number.isSafeInteger(size) || size <= 0) refuse(400, 'Say how large the message is.');
  if (size > LARGEST) refuse(413, 'This message is too large.');
  for (const { id } of rows<{ id: string }>(platform.database, 'select id from uploads where began_at < ?', Date.now() - KEPT_MS)) {
    dropUpload(platform, id);
  }
  const id = randomUUID();
  mkdirSync(join(filesFolder(platform.settings), 'uploads'), { recursive: true });
  await writeFile(fileOf(platform, id), '');
  await truncate(fileOf(platform, id), size);
  run(platform.database, 'insert into uploads values (?, ?, ?, ?)', id, person.id, size, Date.now());
  return { id, piece: PIECE };
}

const uploadOf = ({ database }: Platform, person: Person, id: string): { size: number } =>
  row<{ size: number }>(database, 'select size from uploads where id = ? and person = ?', id, person.id) ??
  refuse(404, 'This upload is no longer here.');

export async function keepPiece(platform: Platform, person: Person, id: string, offset: number, bytes: Uint8Array): Promise<void> {
  const { size } = uploadOf(platform, person, id);
  const isPiece = offset >= 0 && offset % PIECE === 0 && offset < size && bytes.length === Math.min(PIECE, size - offset);
  if (!isPiece) refuse(400, 'This is no piece of the message.');
  const file = await open(fileOf(platform, id), 'r+');
  try {
    await file.write(bytes, 0, bytes.length, offset);
  } finally {
    await file.close();
  }
  run(platform.database, 'insert or ignore into upload_pieces values (?, ?, ?)', id, offset, bytes.length);
}

/** Reads the whole message. Its files go to the disk by themselves, as those of mails. */
export function readUpload<Result>(
  platform: Platform,
  person: Person,
  id: string,
  read: (text: string, arrived: (name: string) => ArrivedBytes | undefined) => Promise<Result>,
): Promise<Result> {
  const { size } = uploadOf(platform, person, id);
  const there =
    row<{ size: number | null }>(platform.database, 'select sum(size) as size from upload_pieces where upload = ?', id)?.size ?? 0;
  if (there < size) refuse(409, 'A part of this message did not arrive.');
  return withFilesApart(platform, FILES, fileOf(platform, id), ({ text, fileIn }) => read(text, (name) => fileIn(namedFile(name))));
}

export function dropUpload(platform: Platform, id: string): void {
  run(platform.database, 'delete from uploads where id = ?', id);
  rmSync(fileOf(platform, id), { force: true });
}
