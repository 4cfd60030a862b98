// The files of messages: they come first, and the message that names them follows.
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { CardMediaAnswer, CloudMediaAnswer } from '#messenger/rules/records.ts';
import { row, run } from '../base/data/database.ts';
import { firstPage } from '../base/files/first-page.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { whenUnnamed } from '../base/files/unnamed-files.ts';
import { upTo } from '../base/people/access.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, text } from '../base/requests/fields.ts';
import { documentFile } from '../files/documents.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { drawCard } from './card-picture.ts';
import { type Conversation, requireConversation } from './conversations.ts';
import { CARDS, FILES, type MessageFile, requireMessage } from './store.ts';

const MOST_FILES = 30;
const LARGEST = 67_108_864;
const DAY = 24 * 3600_000;

/** A file as a new message names it. */
interface NamedFile {
  media: string;
  name: string;
  contentType: string;
  dataUrl: string;
  voice: boolean;
  duration?: number;
}

interface Upload {
  id: string;
  content_type: string;
  size: number;
  digest: string;
}

export function fileRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;

  app.post('/api/messages/media', upTo(LARGEST + 1), async (asked) => {
    const mailbox = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
    const conversation = requireConversation(platform, mailbox.id, asked.req.query('target') ?? '');
    const bytes = new Uint8Array(await asked.req.arrayBuffer());
    if (bytes.length > LARGEST) refuse(413, 'This file is larger than 64 MB.');
    // By now a message names the file in a row of its own, or none came, because the line broke off say.
    run(database, 'delete from message_uploads where at < ?', new Date(Date.now() - DAY).toISOString());
    return asked.json({ media: keepUpload(platform, conversation, bytes, asked.req.header('Content-Type') ?? '').id });
  });

  app.post('/api/messages/media/cloud', async (asked) => {
    const { profile, target, document } = await readFields(asked, { profile: text, target: text, document: text });
    const mailbox = requireMailbox(platform, asked.get('person'), profile);
    const conversation = requireConversation(platform, mailbox.id, target);
    const { name, type, size, path } = documentFile(platform, asked.get('person'), document);
    if (size > LARGEST) refuse(413, 'This file is larger than 64 MB.');
    const { id } = keepUpload(platform, conversation, await readFile(path), type);
    return asked.json({ media: id, name } satisfies CloudMediaAnswer);
  });

  app.post('/api/messages/media/card', async (asked) => {
    const { profile, target, front, back } = await readFields(asked, { profile: text, target: text, front: text, back: text });
    const mailbox = requireMailbox(platform, asked.get('person'), profile);
    const conversation = requireConversation(platform, mailbox.id, target);
    const { sides, moving } = await drawCard(bytesOf(front), bytesOf(back));
    const { id } = keepUpload(platform, conversation, moving, 'image/gif');
    run(database, 'insert into message_card_sides values (?, ?, ?)', id, ...sides.map((side) => keepBytes(settings, CARDS, side)));
    return asked.json({ media: id, name: 'Business card.gif', faces: ['front', 'back'] } satisfies CardMediaAnswer);
  });

  function requireFile(asked: Asked): MessageFile {
    const mailbox = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
    const conversation = requireConversation(platform, mailbox.id, asked.req.query('target') ?? '');
    const message = requireMessage(platform, conversation, asked.req.param('id') ?? '');
    const place = Number(asked.req.param('place')) || 0;
    // The files of an encrypted message lie on its own page.
    const file =
      !message.sealed && row<MessageFile>(database, 'select * from message_files where message = ? and place = ?', message.id, place);
    return file || refuse(404, 'This file is no longer there.');
  }

  app.get('/api/messages/:id/media/:place', (asked) => {
    const { digest, name, content_type: type } = requireFile(asked);
    return answerFile(asked, keptFile(settings, FILES, digest), { digest, name, type });
  });

  app.get('/api/messages/:id/media/:place/face/:side', (asked) => {
    const sides = row<{ front: string; back: string }>(database, 'select * from message_card_sides where media = ?', requireFile(asked).id);
    if (!sides) refuse(404, 'This card is no longer there.');
    const digest = asked.req.param('side') === '1' ? sides.back : sides.front;
    return answerFile(asked, keptFile(settings, CARDS, digest), { digest, name: 'Business card.jpg', type: 'image/jpeg' });
  });

  app.get('/api/messages/:id/media/:place/page', async (asked) => {
    const { digest, name, content_type } = requireFile(asked);
    // Chats ask for that of every document, and show what comes.
    if (content_type !== 'application/pdf') return asked.body(null, 204);
    const picture = await firstPage(settings, FILES, digest);
    if (!picture) refuse(404, 'This file has no first page to show.');
    return answerFile(asked, picture, { digest: `page-${digest}`, name: `${name}.jpg`, type: 'image/jpeg' });
  });

  const isNamed = (digest: string): boolean =>
    !!row(database, 'select 1 from message_files where digest = ?1 union select 1 from message_uploads where digest = ?1', digest);
  const isSide = (digest: string): boolean => !!row(database, 'select 1 from message_card_sides where ? in (front, back)', digest);
  /** A card's sides go with the picture that shows them. */
  const dropSides = (): number =>
    run(database, 'delete from message_card_sides where media not in (select id from message_files union select id from message_uploads)');
  whenUnnamed(platform, FILES, isNamed, dropSides);
  whenUnnamed(platform, CARDS, isSide);
}

function keepUpload(platform: Platform, { id: conversation, mailbox }: Conversation, bytes: Uint8Array, contentType: string): Upload {
  const digest = keepBytes(platform.settings, FILES, bytes);
  const upload = { id: randomUUID(), content_type: contentType || 'application/octet-stream', size: bytes.length, digest };
  const { id, content_type, size } = upload;
  run(
    platform.database,
    'insert into message_uploads values (?, ?, ?, ?, ?, ?, ?)',
    id,
    mailbox,
    conversation,
    content_type,
    size,
    digest,
    new Date().toISOString(),
  );
  return upload;
}

/** The files that a new message names: sent up before, by this member for this conversation, or carried along as data addresses. */
export function namedFiles(platform: Platform, conversation: Conversation, named: readonly NamedFile[]): MessageFile[] {
  if (named.length > MOST_FILES) refuse(400, `A message carries up to ${MOST_FILES} attachments.`);
  return named.map(({ media, name, dataUrl, contentType, voice, duration }) => {
    const upload = media
      ? row<Upload>(
          platform.database,
          'select * from message_uploads where id = ? and mailbox = ? and conversation = ?',
          media,
          conversation.mailbox,
          conversation.id,
        )
      : keepUpload(platform, conversation, bytesOf(dataUrl), contentType);
    if (!upload) refuse(400, 'One of the files did not arrive. Please send them again.');
    return {
      id: upload.id,
      name: name || 'File',
      content_type: upload.content_type,
      size: upload.size,
      digest: upload.digest,
      voice: voice ? 1 : 0,
      duration: duration ?? null,
    };
  });
}

function bytesOf(dataUrl: string): Uint8Array {
  const [, base64] = /^data:[^,]*;base64,([\w+/=]+)$/.exec(dataUrl) ?? refuse(400, 'One of the files could not be read.');
  return Buffer.from(base64!, 'base64');
}
