// Mailboxes and their mail.
import { row, rows } from './database.ts';
import type { Platform, Subsystem } from './platform.ts';
import { refuse } from './refusal.ts';
import { seedMail } from './seed/mail.ts';
import type { Person } from './sessions.ts';

interface MailboxRow {
  id: string;
  address: string;
  display_name: string;
  sender_address: string;
  domain: string;
}
interface MailRow {
  id: string;
  subject: string;
  preview: string;
  people: string;
  received_at: string;
  sent_at: string;
  is_read: number;
  has_attachments: number;
  conversation: string;
  importance: string;
}

export function mailboxesOf(platform: Platform, person: Person): MailboxRow[] {
  return rows(
    platform.database,
    'select mailboxes.* from mailboxes join mailbox_people on mailbox = id where person = ? order by mailboxes.rowid',
    person.id,
  );
}

/** The mailbox that a request names, when the person who asks may use it. */
export function requireMailbox(platform: Platform, person: Person, id: string | undefined): MailboxRow {
  return (
    mailboxesOf(platform, person).find((mailbox) => mailbox.id === id) ??
    refuse(403, 'This mailbox is not yours.', { code: 'PROFILE_FORBIDDEN' })
  );
}

export const mail: Subsystem = {
  name: 'mail',
  tables: [
    `create table mailboxes (id text primary key, address text not null unique collate nocase, display_name text not null, sender_address text not null default '', domain text not null);
     create table mailbox_people (mailbox text not null references mailboxes on delete cascade, person text not null references people on delete cascade, primary key (mailbox, person));
     create table mails (id text primary key, mailbox text not null references mailboxes on delete cascade, folder text not null, subject text not null, preview text not null, people text not null, body text not null,
       received_at text not null, sent_at text not null, is_read integer not null default 0, has_attachments integer not null default 0, conversation text not null default '', importance text not null default 'normal');
     create index mails_by_folder on mails (mailbox, folder, received_at desc);`,
  ],
  routes(app, platform) {
    const { database, settings } = platform;

    app.get('/api/mailboxes', (asked) => {
      const person = asked.get('person');
      const mailboxes = mailboxesOf(platform, person);
      const identity = { id: person.id, name: person.name, emails: [person.email], isAdmin: person.isAdmin };
      if (mailboxes.length === 0) return asked.json({ code: 'ZUVEDIZUZ_SETUP', identity, mailboxes: [], domain: settings.memberDomain });
      return asked.json({
        identity,
        mailboxes: mailboxes.map(({ id, address, display_name, sender_address, domain }) => ({
          id,
          mailbox: address,
          displayName: display_name,
          senderAddress: sender_address,
          domain,
        })),
        aiDraftAvailable: false,
        aiLogoAvailable: false,
      });
    });

    app.get('/api/mail', (asked) => {
      const mailbox = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      const top = Math.min(Math.max(Number(asked.req.query('top')) || 60, 1), 5000);
      const found = rows<MailRow>(
        database,
        'select id, subject, preview, people, received_at, sent_at, is_read, has_attachments, conversation, importance from mails where mailbox = ? and folder = ? order by received_at desc limit ?',
        mailbox.id,
        asked.req.query('folder') ?? 'inbox',
        top,
      );
      return asked.json({ messages: found.map(summary), incomplete: false });
    });

    app.get('/api/mail/:id', (asked) => {
      const mailbox = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      const found = row<MailRow & { body: string }>(
        database,
        'select * from mails where mailbox = ? and id = ?',
        mailbox.id,
        asked.req.param('id'),
      );
      if (!found) refuse(404, 'This message is no longer here.');
      return asked.json({ ...summary(found), body: found.body });
    });
  },
  seed: seedMail,
};

function summary(mail: MailRow) {
  return {
    id: mail.id,
    subject: mail.subject,
    preview: mail.preview,
    ...JSON.parse(mail.people),
    receivedAt: mail.received_at,
    sentAt: mail.sent_at,
    isRead: mail.is_read === 1,
    hasAttachments: mail.has_attachments === 1,
    conversationId: mail.conversation || undefined,
    importance: mail.importance,
  };
}
