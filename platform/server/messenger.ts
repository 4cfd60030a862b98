// The people and groups that a member can write to, and what they wrote to each other.
import { rows, run } from './database.ts';
import { requireMailbox } from './mail/mail.ts';
import type { Platform, Subsystem } from './platform.ts';

interface MessageRow {
  id: string;
  senderProfileId: string;
  sender: string;
  body: string;
  sentAt: string;
}
const PAGE = 100;

/** Two mailboxes have one conversation, whoever of them asks. */
const conversationOf = (one: string, other: string): string => [one, other].sort().join('|');

export const messenger: Subsystem = {
  name: 'messenger',
  tables: [
    `create table messages (id text primary key, conversation text not null, sender text not null references mailboxes on delete cascade, body text not null, sent_at text not null);
     create index messages_by_conversation on messages (conversation, sent_at);`,
  ],
  routes(app, platform) {
    const { database } = platform;

    app.get('/api/message-directory', (asked) =>
      asked.json({
        users: rows(database, 'select id as profileId, name, email from people where id <> ? order by name', asked.get('person').id),
        groups: [],
        avatars: [],
        ownFace: '',
      }),
    );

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

const LINES = [
  'Are you taking the early train on Friday?',
  'Yes, the 14:20. I booked two seats facing forward.',
  'Perfect. See you at the platform then.',
  'The render is up. The light over the atrium is much better.',
  'I saw it. Marta likes the second one.',
  'Then we take the second one.',
];

/** A talk between two example members, each line an hour after the one before; a later series lies further back. */
function addConversation({ database }: Platform, series: string, count: number): void {
  const { first } = rows<{ first: string | null }>(database, 'select min(sent_at) as first from messages')[0]!;
  const end = first ? Date.parse(first) : Date.now();
  for (let index = 0; index < count; index += 1) {
    const sender = index % 2 === 0 ? 'second' : 'member';
    const sentAt = new Date(end - (count - index) * 3_600_000).toISOString();
    const line = LINES[index % LINES.length]!;
    run(
      database,
      'insert into messages values (?, ?, ?, ?, ?)',
      `${series}-${index + 1}`,
      conversationOf('member', 'second'),
      sender,
      line,
      sentAt,
    );
  }
}
