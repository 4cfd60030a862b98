// An example of an address book elsewhere: it asks its owner, hands out its contacts, and can take the permission back.
import type { CloudContacts, ContactSyncStatus } from '#contacts/rules/address-books.ts';
import { row, run } from '../base/data/database.ts';
import { forGuests } from '../base/people/access.ts';
import type { Asked, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, readForm, text } from '../base/requests/fields.ts';
import { page } from '../base/site/pages.ts';
import { requireMailbox } from '../mail/mailboxes.ts';

interface Connection {
  email: string;
  syncedAt: string | null;
  withdrawn: number;
}

const PEOPLE: CloudContacts['contacts'] = [
  {
    name: 'Clara Nowak',
    emails: [{ label: 'home', value: 'clara.nowak@google.example' }],
    phones: [{ label: 'mobile', value: '+43 660 555 0201' }],
  },
  { name: 'Theo Lindqvist', organization: 'Lindqvist Boats', emails: [{ label: 'work', value: 'theo@lindqvist.example' }] },
  { name: 'Marta Keller', emails: [{ label: 'work', value: 'marta@harbour-estates.example' }] },
  { phones: [{ label: 'mobile', value: '+43 660 555 0203' }] },
];

const accountOf = (address: string): string => `${address.split('@')[0]}@google.example`;

export const cloudBooks: Subsystem = {
  name: 'cloud-books',
  tables: [
    `create table google_books (mailbox text primary key references mailboxes on delete cascade, email text not null, synced_at text,
       withdrawn integer not null default 0);`,
  ],
  routes(app, platform) {
    const { database } = platform;
    const mailboxOf = (asked: Asked, profile: string | undefined) => requireMailbox(platform, asked.get('person'), profile);
    const connectionOf = (mailbox: string): Connection | undefined =>
      row<Connection>(database, 'select email, synced_at as syncedAt, withdrawn from google_books where mailbox = ?', mailbox);
    const disconnect = (mailbox: string): unknown => run(database, 'delete from google_books where mailbox = ?', mailbox);

    app.get('/api/mailboxes/:id/contact-sync', (asked) => {
      const google = connectionOf(mailboxOf(asked, asked.req.param('id')).id);
      const status = google && { email: google.email, lastSyncedAt: google.syncedAt ?? undefined };
      return asked.json({ google: status } satisfies ContactSyncStatus);
    });
    app.post('/api/mailboxes/:id/contact-sync/google/run', (asked) => {
      const { id } = mailboxOf(asked, asked.req.param('id'));
      const google = connectionOf(id) ?? refuse(409, 'Google Contacts is not connected.');
      if (google.withdrawn) {
        disconnect(id);
        refuse(409, 'Google no longer lets ZUNT read these contacts. Connect it again.');
      }
      run(database, 'update google_books set synced_at = ? where mailbox = ?', new Date().toISOString(), id);
      return asked.json({ contacts: PEOPLE } satisfies CloudContacts);
    });
    app.delete('/api/mailboxes/:id/contact-sync/google', (asked) => {
      disconnect(mailboxOf(asked, asked.req.param('id')).id);
      return asked.json({});
    });

    app.get('/auth/contacts/google/start', (asked) => {
      const { id, address } = mailboxOf(asked, asked.req.query('profile'));
      const from = new URL(asked.req.header('Referer') ?? '', asked.req.url).searchParams;
      // The address book may have a window of its own, and comes back into it. From the desk it is the page around it that left.
      const ownWindow = from.get('embed') === 'contacts' && !from.has('desk');
      const words = { profile: id, mailbox: address, account: accountOf(address), window: ownWindow ? 'own' : '' };
      return page(asked, platform, 'contact-consent', { words });
    });
    app.post('/auth/contacts/google/answer', async (asked) => {
      const { profile, answer, window } = await readForm(asked, { profile: text, answer: text, window: text });
      const { id, address } = mailboxOf(asked, profile);
      if (answer === 'yes') run(database, 'insert or replace into google_books (mailbox, email) values (?, ?)', id, accountOf(address));
      const outcome = answer === 'yes' ? 'contactSyncConnected=google' : 'contactSyncError=access_denied';
      return asked.redirect(`/?${window === 'own' ? 'embed=contacts&window=1&' : ''}${outcome}`, 303);
    });

    if (platform.settings.exampleData)
      app.post('/demo/contacts/withdrawn', forGuests, async (asked) => {
        const { profile } = await readFields(asked, { profile: text });
        run(database, 'update google_books set withdrawn = 1 where mailbox = ?', profile);
        return asked.json({});
      });
  },
};
