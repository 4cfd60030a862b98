import { everyNowAndThen, row } from '../base/data/database.ts';
import { foldStoredWords } from '../base/data/stored-words.ts';
import { answerFile, explainBroken, keptFile, receiveBytes } from '../base/files/kept-files.ts';
import { whenUnnamed } from '../base/files/unnamed-files.ts';
import { inPieces } from '../base/people/access.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { list, optional, readFields, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { deviceRoutes } from './devices.ts';
import { answerDocumentPicture, documentRoutes } from './documents.ts';
import {
  addFile,
  addFolder,
  CLOUD,
  checkRoom,
  copyItem,
  deleteItem,
  expectUpload,
  findItems,
  forgetChanges,
  type Item,
  listFolder,
  moveItem,
  recentFiles,
  requireFile,
  tagItem,
} from './folders.ts';
import { answerPicture, dropPictures } from './pictures.ts';
import { seedFiles, seedManyFiles } from './seed.ts';
import { sharedPictureRoutes } from './shared-pictures.ts';
import { fileTables } from './tables.ts';

const BASE = '/api/mailboxes/:mailbox/cloud';
const path = textUpTo(10_000);
const requestId = optional(textUpTo(100));
const tags = list(textUpTo(40), 200);

export const files: Subsystem = {
  name: 'files',
  tables: fileTables,
  seed: seedFiles,
  seedMuch: seedManyFiles,
  routes(app, platform) {
    foldStoredWords(platform.database, 'cloud_items', ['id']);
    whenUnnamed(
      platform,
      CLOUD,
      (digest) => !!row(platform.database, "select 1 from cloud_items where digest = ? and digest <> ''", digest),
      (digest) => dropPictures(platform.settings, CLOUD, digest),
    );
    everyNowAndThen(platform.database, 3600_000, 'Forgetting changes of folders', () => forgetChanges(platform.database));
    sharedPictureRoutes(app, platform);
    const mailboxOf = (asked: Asked): string => requireMailbox(platform, asked.get('person'), asked.req.param('mailbox')).id;

    app.get(BASE, (asked) => asked.json(listFolder(platform, mailboxOf(asked), asked.req.query('path') ?? '', asked.req.query('known'))));
    app.get(`${BASE}/find`, (asked) => {
      const mailbox = mailboxOf(asked);
      const words = asked.req.query('q')?.trim();
      return asked.json(words ? findItems(platform, mailbox, words) : recentFiles(platform, mailbox));
    });

    app.get(`${BASE}/files`, (asked) => {
      const file = requireFile(platform, mailboxOf(asked), asked.req.query('path') ?? '');
      return answer(asked, platform, file);
    });
    app.get(`${BASE}/pictures`, (asked) => {
      const mailbox = mailboxOf(asked);
      const document = asked.req.query('id');
      if (document) return answerDocumentPicture(asked, platform, document);
      const { digest, name, content_type: type } = requireFile(platform, mailbox, asked.req.query('path') ?? '');
      return answerPicture(asked, platform, CLOUD, { digest, name, type });
    });

    app.put(`${BASE}/files`, inPieces, async (asked) => {
      const mailbox = mailboxOf(asked);
      const { folder = '', name = '', type = '', requestId = '' } = asked.req.query();
      const upload = expectUpload(platform, mailbox, { folder, name, type });
      const announced = Number(asked.req.header('Content-Length')) || 0;
      checkRoom(platform, mailbox, announced);
      const bytes = await receiveBytes(platform.settings, CLOUD, asked.req.raw.body, (size) => {
        if (size > announced) checkRoom(platform, mailbox, size);
      }).catch(explainBroken);
      if (asked.req.header('Content-Length') && bytes.size !== announced) {
        bytes.drop();
        refuse(400, 'The file did not arrive whole.');
      }
      const file = once(asked, platform, requestId, () => addFile(platform, upload, bytes));
      // It had arrived before, and may have another name or place since.
      bytes.drop();
      return asked.json({ file });
    });

    app.post(`${BASE}/folders`, async (asked) => {
      const mailbox = mailboxOf(asked);
      const given = await readFields(asked, { path, requestId });
      return asked.json({ path: once(asked, platform, given.requestId ?? '', () => addFolder(platform, mailbox, given.path)) });
    });
    app.post(`${BASE}/moves`, async (asked) => {
      const mailbox = mailboxOf(asked);
      const { from, to, ...given } = await readFields(asked, { from: path, to: path, requestId });
      once(asked, platform, given.requestId ?? '', () => moveItem(platform, mailbox, from, to));
      return asked.json({ path: to });
    });
    app.post(`${BASE}/copies`, async (asked) => {
      const mailbox = mailboxOf(asked);
      const given = await readFields(asked, { from: path, requestId });
      return asked.json({ path: once(asked, platform, given.requestId ?? '', () => copyItem(platform, mailbox, given.from)) });
    });
    app.post(`${BASE}/tags`, async (asked) => {
      const mailbox = mailboxOf(asked);
      const given = await readFields(asked, { path, tags, seen: optional(tags) });
      tagItem(platform, mailbox, given.path, given.tags, given.seen);
      return asked.json({});
    });
    app.delete(BASE, (asked) => {
      const { path = '', created } = asked.req.query();
      deleteItem(platform, mailboxOf(asked), path, created);
      return asked.json({});
    });

    // The folders as an app of their own, which a phone can share files to.
    app.get('/cloud', (asked) => {
      const { searchParams } = new URL(asked.req.url);
      searchParams.set('embed', 'documents');
      return asked.redirect(`/?${searchParams}`);
    });

    deviceRoutes(app, platform);
    documentRoutes(app, platform);
  },
};

const answer = (asked: Asked, { settings }: Platform, { digest, name, content_type: type }: Item): Response =>
  answerFile(asked, keptFile(settings, CLOUD, digest), { digest, name, type });
