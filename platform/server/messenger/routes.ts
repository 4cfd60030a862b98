// The people and groups that a member can write to, and what they wrote to each other.
import type { DirectoryUser, MessageDirectory } from '#messenger/rules/records.ts';
import { rows } from '../base/database.ts';
import type { Subsystem } from '../base/platform.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { addConversation } from './seed.ts';
import { conversationOf } from './store.ts';

interface MessageRow {
  id: string;
  senderProfileId: string;
  sender: string;
  body: string;
  sentAt: string;
}
const PAGE = 100;

export const messenger: Subsystem = {
  name: 'messenger',
  tables: [
    `create table messages (id text primary key, conversation text not null, sender text not null references mailboxes on delete cascade, body text not null, sent_at text not null);
     create index messages_by_conversation on messages (conversation, sent_at);`,
  ],
  routes(app, platform) {
    const { database } = platform;

    app.get('/api/message-directory', (asked) => {
      requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      const users = rows<DirectoryUser>(database, "select id, display_name as name, address, '' as face from mailboxes order by name");
      return asked.json({ users, groups: [], avatars: [], ownFace: '' } satisfies MessageDirectory);
    });

    app.get('/api/messages', (asked) => {
      const mailbox = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      const partner = /^direct:(.+)$/.exec(asked.req.query('target') ?? '')?.[1] ?? '';
      const latest = rows<MessageRow>(
        database,
        `select messages.id, sender as senderProfileId, display_name as sender, body, sent_at as sentAt
         from messages join mailboxes on mailboxes.id = sender where conversation = ? order by sent_at desc limit ?`,
        conversationOf(mailbox.id, partner),
        PAGE + 1,
      );
      return asked.json({ messages: latest.slice(0, PAGE).reverse(), more: latest.length > PAGE });
    });
  },
  seed: (platform) => addConversation(platform, 'example', 6),
  seedMuch: (platform) => addConversation(platform, 'many', 254),
};
