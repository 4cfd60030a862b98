// Which picture a mailbox sees for whom: the one it chose, else one that was found for them.
import type { FacesAnswer } from '#contacts/rules/answers.ts';
import { rows, run } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import type { Person } from '../base/sessions.ts';
import { mailboxesOf } from '../mail/mailboxes.ts';
import { AVATARS } from './avatars.ts';
import { memberFaces } from './member-faces.ts';

export const faceTables =
  'create table contact_faces (mailbox text not null references mailboxes on delete cascade, face_key text not null, image text not null, primary key (mailbox, face_key));';

const FACE_KEY = /^(?:member|contact):.{1,200}$/;
const MOST_AT_ONCE = 20;

export const facesOf = ({ database }: Platform, mailbox: string): Record<string, string> =>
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
  const mailbox = person && mailboxesOf(platform, person)[0]?.id;
  return mailbox ? (memberFaces(platform).get(mailbox) ?? facesOf(platform, mailbox)[`member:${mailbox}`] ?? '') : '';
}

export function chooseFace({ database }: Platform, mailbox: string, key: string, avatar: string): void {
  const image = AVATARS.find((one) => one.key === avatar)?.image;
  if (!image || !FACE_KEY.test(key)) refuse(400, 'There is no such picture.');
  run(database, 'insert or replace into contact_faces values (?, ?, ?)', mailbox, key, image);
}

/** Looks for pictures of people who have none. No picture comes from outside here, so every third contact gets a drawn one. */
export function findFaces({ database }: Platform, mailbox: string, keys: readonly string[]): void {
  for (const key of keys.slice(0, MOST_AT_ONCE)) {
    const place = [...key].reduce((sum, sign) => sum + sign.codePointAt(0)!, 0);
    if (!key.startsWith('contact:') || !FACE_KEY.test(key) || place % 3 !== 0) continue;
    run(database, 'insert or ignore into contact_faces values (?, ?, ?)', mailbox, key, AVATARS[place % AVATARS.length]!.image);
  }
}
