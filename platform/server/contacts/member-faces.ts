// The picture that a member gives themselves: a photo of theirs, or one of the drawn faces. Everybody on the platform sees it.
import { row, rows, run } from '../base/data/database.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { readPicture } from '../base/files/read-picture.ts';
import { notesUnnamed, noteUnnamed, whenUnnamed } from '../base/files/unnamed-files.ts';
import { upTo } from '../base/people/access.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { optional, readFields, text } from '../base/requests/fields.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { AVATARS } from './avatars.ts';

const FILES = 'member-faces';
const SIDE = 512;
const LARGEST = 12_000_000;

/** A mailbox and the address of its picture. */
export const memberFaces = ({ database }: Platform): Map<string, string> =>
  new Map(
    rows<{ mailbox: string; image: string }>(database, 'select mailbox, image from member_faces').map(({ mailbox, image }) => [
      mailbox,
      image,
    ]),
  );

export const ownPictures: Subsystem = {
  name: 'member-faces',
  tables: [
    "create table member_faces (mailbox text primary key references mailboxes on delete cascade, image text not null, digest text not null default '');",
    notesUnnamed('member_faces', FILES),
  ],
  routes(app, platform) {
    const { database, settings } = platform;
    whenUnnamed(platform, FILES, (digest) => !!row(database, 'select 1 from member_faces where digest = ?', digest));

    function setFace(mailbox: string, image: string, digest = ''): void {
      const before = row<{ digest: string }>(database, 'select digest from member_faces where mailbox = ?', mailbox)?.digest;
      if (image) run(database, 'insert or replace into member_faces values (?, ?, ?)', mailbox, image, digest);
      else run(database, 'delete from member_faces where mailbox = ?', mailbox);
      if (before) noteUnnamed(database, FILES, before);
    }

    app.put('/api/member-face', upTo(LARGEST), async (asked) => {
      const { profile, photo, avatar } = await readFields(asked, { profile: text, photo: optional(text), avatar: optional(text) });
      const mailbox = requireMailbox(platform, asked.get('person'), profile).id;
      if (avatar) {
        const face = AVATARS.find(({ key }) => key === avatar)?.image ?? refuse(400, 'There is no such picture.');
        setFace(mailbox, face);
        return asked.json({ face });
      }
      const bytes = await smallFace(photo ?? '');
      const digest = keepBytes(settings, FILES, bytes);
      const face = `/api/member-face/${encodeURIComponent(mailbox)}/${digest.slice(0, 16)}`;
      setFace(mailbox, face, digest);
      return asked.json({ face });
    });

    app.delete('/api/member-face', (asked) => {
      setFace(requireMailbox(platform, asked.get('person'), asked.req.query('profile')).id, '');
      return asked.json({ face: '' });
    });

    app.get('/api/member-face/:mailbox/:version', (asked) => {
      const { digest } =
        row<{ digest: string }>(database, 'select digest from member_faces where mailbox = ?', asked.req.param('mailbox')) ?? {};
      if (!digest?.startsWith(asked.req.param('version'))) refuse(404, 'This picture is no longer there.');
      return answerPicture(asked, keptFile(settings, FILES, digest!), digest!);
    });
  },
};

/** Another picture has another address. */
export function answerPicture(asked: Asked, file: string, digest: string): Response {
  const answer = answerFile(asked, file, { digest, name: 'Face.webp', type: 'image/webp' });
  answer.headers.set('Cache-Control', 'private, max-age=604800, immutable');
  return answer;
}

async function smallFace(photo: string): Promise<Buffer> {
  const unreadable = (): never => refuse(400, 'This photo could not be read. Choose another one.');
  const [, base64] = /^data:image\/[\w.+-]+;base64,([\w+/=]+)$/.exec(photo) ?? unreadable();
  return faceFrom(Buffer.from(base64!, 'base64'), SIDE).catch(unreadable);
}

/** A picture made anew, as small as a face is shown. Fails when it cannot be read. */
export const faceFrom = (bytes: Buffer, side: number): Promise<Buffer> =>
  readPicture(bytes, (picture) =>
    picture.autoOrient().resize({ width: side, height: side, fit: 'cover', withoutEnlargement: true }).webp({ quality: 86 }).toBuffer(),
  );
