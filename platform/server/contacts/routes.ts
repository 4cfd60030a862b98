// Each mailbox's address book.
import { rows } from '../base/database.ts';
import type { Subsystem } from '../base/platform.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { addContacts } from './seed.ts';

export const contacts: Subsystem = {
  name: 'contacts',
  tables: [
    `create table contacts (id text primary key, mailbox text not null references mailboxes on delete cascade, record text not null);
     create index contacts_by_mailbox on contacts (mailbox);`,
  ],
  routes(app, platform) {
    app.get('/api/contacts', (asked) => {
      const mailbox = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      const kept = rows<{ id: string; record: string }>(platform.database, 'select id, record from contacts where mailbox = ?', mailbox.id);
      return asked.json({ contacts: kept.map(({ id, record }) => ({ ...JSON.parse(record), id })) });
    });
  },
  seed: (platform) => addContacts(platform, 'example', 12),
  seedMuch: (platform) => addContacts(platform, 'many', 1488),
};
