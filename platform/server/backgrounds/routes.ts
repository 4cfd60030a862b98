// What lies behind a member's chats. The rules are the client's own, so that both show the same card at the same moment.
import {
  type ChatWallpaper,
  ChoiceRefused,
  changeSelection,
  type WallpaperView,
  wallpaperView,
} from '#backgrounds/rules/background-model.ts';
import { type Database, row, run } from '../base/data/database.ts';
import { upTo } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { requireMailbox } from '../mail/mailboxes.ts';

/** A picture of 1400 pixels as the client writes it has a tenth of this. */
const LARGEST_PHOTO = 4_000_000;

function recordOf(database: Database, mailbox: string): ChatWallpaper {
  const kept = row<{ record: string }>(database, 'select record from chat_backgrounds where mailbox = ?', mailbox);
  return kept ? JSON.parse(kept.record) : {};
}

function changed(mailbox: string, record: ChatWallpaper, { photo, ...change }: Parameters<typeof changeSelection>[2]): ChatWallpaper {
  if (photo !== undefined) {
    if (!/^data:image\/jpeg;base64,[\w+/]+={0,2}$/.test(photo)) refuse(400, 'This picture could not be opened.');
    return { ...record, key: 'photo', photo };
  }
  try {
    return changeSelection(mailbox, record, change);
  } catch (failure) {
    if (failure instanceof ChoiceRefused) refuse(400, failure.message);
    throw failure;
  }
}

export const backgrounds: Subsystem = {
  name: 'backgrounds',
  tables: ['create table chat_backgrounds (mailbox text primary key, record text not null);'],
  routes(app, platform) {
    const { database } = platform;
    app.get('/api/chat-wallpaper', (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      return asked.json({ wallpaper: wallpaperView(id, recordOf(database, id)) } satisfies { wallpaper: WallpaperView });
    });
    app.put('/api/chat-wallpaper', upTo(LARGEST_PHOTO + 1000), async (asked) => {
      const { profile, ...change } = await readFields(asked, {
        profile: text,
        key: optional(textUpTo(80)),
        hideCard: optional(textUpTo(80)),
        restoreCards: optional(flag),
        photo: optional(textUpTo(LARGEST_PHOTO)),
      });
      const { id } = requireMailbox(platform, asked.get('person'), profile);
      const record = changed(id, recordOf(database, id), change);
      run(database, 'insert or replace into chat_backgrounds values (?, ?)', id, JSON.stringify(record));
      return asked.json({ wallpaper: wallpaperView(id, record) } satisfies { wallpaper: WallpaperView });
    });
  },
};
