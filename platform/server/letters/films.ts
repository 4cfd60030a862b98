// Films for the readers of a letter, who need no account: the link on the letter is their key.

import QRCode from 'qrcode';
import type { VideoLinkReply } from '#letter/rules/cards.ts';
import { row, run } from '../base/data/database.ts';
import { answerFile } from '../base/files/kept-files.ts';
import { forGuests } from '../base/people/access.ts';
import type { App, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, text } from '../base/requests/fields.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { page } from '../base/site/pages.ts';
import { documentPath, type FiledDocument, filedDocument } from '../files/documents.ts';
import { requireMailbox } from '../mail/mailboxes.ts';

export const filmTables = 'create table letter_films (document text primary key references filed_documents on delete cascade);';

export function filmRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;
  /** Only films whose link somebody asked for are there for everybody. */
  const film = (id: string): FiledDocument | undefined =>
    row(database, 'select 1 from letter_films where document = ?', id) ? filedDocument(platform, id) : undefined;

  app.post('/api/documents/:id/video-link', async (asked) => {
    const { profile } = await readFields(asked, { profile: text });
    const mailbox = requireMailbox(platform, asked.get('person'), profile).id;
    const filed = filedDocument(platform, asked.req.param('id'));
    if (filed?.mailbox !== mailbox || !filed.content_type.startsWith('video/')) refuse(403, 'This is no film of yours.');
    run(database, 'insert into letter_films values (?) on conflict do nothing', filed.id);
    const url = new URL(`/film/${filed.id}`, settings.publicSite || openedAt(asked)).href;
    return asked.json({ url, qrCode: await QRCode.toDataURL(url, { margin: 1, width: 450 }) } satisfies VideoLinkReply);
  });

  app.get('/film/:id', forGuests, (asked) => {
    const found = film(asked.req.param('id'));
    if (!found) return asked.notFound();
    return page(asked, platform, 'film', { words: { title: found.file_name.replace(/\.[^.]*$/, ''), id: found.id } });
  });
  app.get('/film/:id/file', forGuests, (asked) => {
    const found = film(asked.req.param('id'));
    if (!found) return asked.notFound();
    return answerFile(asked, documentPath(platform, found), { digest: found.digest, name: found.file_name, type: found.content_type });
  });
}
