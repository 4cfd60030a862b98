// Pictures that anybody opens who has their link, such as a guest who looks for a background.
import { row, run } from '../base/data/database.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { forGuests } from '../base/people/access.ts';
import type { App, Platform } from '../base/platform.ts';
import type { NewAttachment } from '../mail/store.ts';

const FILES = 'shared-pictures';
const sharedPicturePath = (id: string): string => `/shared/attachments/${id}`;

export const sharedPictureTable =
  'create table shared_pictures (id text primary key, name text not null, type text not null, digest text not null);';

export function sharePicture({ database, settings }: Platform, id: string, { name, contentType, bytes }: NewAttachment): void {
  run(database, 'insert into shared_pictures values (?, ?, ?, ?)', id, name, contentType, keepBytes(settings, FILES, bytes));
}

export function sharedPictureRoutes(app: App, { database, settings }: Platform): void {
  app.get(sharedPicturePath(':id'), forGuests, (asked) => {
    const id = asked.req.param('id') ?? '';
    const found = row<{ name: string; type: string; digest: string }>(
      database,
      'select name, type, digest from shared_pictures where id = ?',
      id,
    );
    return found ? answerFile(asked, keptFile(settings, FILES, found.digest), found) : asked.notFound();
  });
}
