// Which picture a mailbox sees for whom: the one it chose, else one that was found for them.
import type { FacesAnswer } from '#contacts/rules/answers.ts';
import { isMailboxContact, profileOfContact } from '#contacts/rules/contact-list.ts';
import { row, rows, run } from '../base/data/database.ts';
import { keepBytes, keptFile } from '../base/files/kept-files.ts';
import { notesUnnamed, noteUnnamed, whenUnnamed } from '../base/files/unnamed-files.ts';
import type { Person } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { ownMailbox } from '../mail/mailboxes.ts';
import { AVATARS } from './avatars.ts';
import { memberFaces } from './member-faces.ts';

export const faceTables =
  'create table contact_faces (mailbox text not null references mailboxes on delete cascade, face_key text not null, image text not null, primary key (mailbox, face_key));';

/** A photograph that came with somebody's card from another address book lies in a file of its own. */
export const facePhotoTables = "alter table contact_faces add column digest text not null default '';";
const FILES = 'contact-photos';
export const unnamedPhotoTables = `${notesUnnamed('contact_faces', FILES)}
  create index contact_faces_by_digest on contact_faces (digest);`;
export const dropUnnamedPhotos = (platform: Platform): void =>
  whenUnnamed(platform, FILES, (digest) => !!row(platform.database, 'select 1 from contact_faces where digest = ?', digest));

const FACE_KEY = /^(?:member|contact):.{1,200}$/;
const MOST_AT_ONCE = 20;

const facesOf = ({ database }: Platform, mailbox: string): Record<string, string> =>
  Object.fromEntries(
    rows<{ face_key: string; image: string }>(database, 'select face_key, image from contact_faces where mailbox = ?', mailbox).map(
      ({ face_key, image }) => [face_key, image],
    ),
  );

/** The same for people of the address book, by their addresses: mail tells no more of them. */
const facesByAddress = ({ database }: Platform, mailbox: string): Record<string, string> =>
  Object.fromEntries(
    rows<{ address: string; image: string }>(
      database,
      `select json_extract(record, '$.email') as address, image from contact_faces
         join contacts on contacts.mailbox = contact_faces.mailbox and face_key = 'contact:' || id where contact_faces.mailbox = ?`,
      mailbox,
    )
      .filter(({ address }) => address)
      .map(({ address, image }) => [address, image]),
  );

export const facesAnswer = (platform: Platform, mailbox: string): FacesAnswer => ({
  faces: facesOf(platform, mailbox),
  byAddress: facesByAddress(platform, mailbox),
});

/** What stands for a person beside their own name; empty while nothing was chosen. */
export function ownFace(platform: Platform, person: Pick<Person, 'id'> | undefined): string {
  const mailbox = person && ownMailbox(platform.database, person.id)?.id;
  return mailbox ? (memberFaces(platform).get(mailbox) ?? facesOf(platform, mailbox)[`member:${mailbox}`] ?? '') : '';
}

export function chooseFace(platform: Platform, mailbox: string, key: string, avatar: string): void {
  const image = AVATARS.find((one) => one.key === avatar)?.image;
  if (!image || !FACE_KEY.test(key)) refuse(400, 'There is no such picture.');
  setFace(platform, mailbox, key, image);
}

const faceKeyOf = (contact: string): string =>
  isMailboxContact({ id: contact }) ? `member:${profileOfContact({ id: contact })}` : `contact:${contact}`;

function setFace({ database }: Platform, mailbox: string, key: string, image: string, digest = ''): void {
  const before = row<{ digest: string }>(
    database,
    'select digest from contact_faces where mailbox = ? and face_key = ?',
    mailbox,
    key,
  )?.digest;
  if (image) run(database, 'insert or replace into contact_faces values (?, ?, ?, ?)', mailbox, key, image, digest);
  else run(database, 'delete from contact_faces where mailbox = ? and face_key = ?', mailbox, key);
  if (before) noteUnnamed(database, FILES, before);
}

export function keepPhoto(platform: Platform, mailbox: string, contact: string, photo: Uint8Array): void {
  const digest = keepBytes(platform.settings, FILES, photo);
  setFace(platform, mailbox, faceKeyOf(contact), `/api/contact-faces/${encodeURIComponent(mailbox)}/${digest.slice(0, 16)}`, digest);
}

/** A contact is gone, and its face with it; when it became a part of another one, that one takes the face if it has none. */
export function leaveFace(platform: Platform, mailbox: string, contact: string, into = ''): void {
  const [key, heir] = [faceKeyOf(contact), faceKeyOf(into)];
  if (into)
    run(platform.database, 'update or ignore contact_faces set face_key = ? where mailbox = ? and face_key = ?', heir, mailbox, key);
  setFace(platform, mailbox, key, '');
}

/** The file of a photograph that this mailbox keeps. */
export function photoOf({ database, settings }: Platform, mailbox: string, version: string): { digest: string; file: string } | undefined {
  const found = row<{ digest: string }>(
    database,
    'select digest from contact_faces where mailbox = ? and substr(digest, 1, 16) = ?',
    mailbox,
    version,
  );
  return found && { ...found, file: keptFile(settings, FILES, found.digest) };
}

/** Looks for pictures of people who have none. None comes from outside here, so every third example gets a drawn one, and nobody real. */
export function findFaces({ database, settings }: Platform, mailbox: string, keys: readonly string[]): void {
  if (!settings.exampleData) return;
  for (const key of keys.slice(0, MOST_AT_ONCE)) {
    const place = [...key].reduce((sum, sign) => sum + sign.codePointAt(0)!, 0);
    if (!key.startsWith('contact:') || !FACE_KEY.test(key) || place % 3 !== 0) continue;
    run(
      database,
      'insert or ignore into contact_faces (mailbox, face_key, image) values (?, ?, ?)',
      mailbox,
      key,
      AVATARS[place % AVATARS.length]!.image,
    );
  }
}
