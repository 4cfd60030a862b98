// Mailboxes and their mail.

import { isFolder } from '#mail/rules/folders.ts';
import type { MailChangesAnswer, MailListAnswer, MailMessage, MailMoveAnswer } from '#mail/rules/records.ts';
import type { MailboxesAnswer } from '#page/rules/person.ts';
import { foldStoredWords } from '../base/data/stored-words.ts';
import { firstPageOnCard } from '../base/files/first-page.ts';
import { answerFile } from '../base/files/kept-files.ts';
import { whenUnnamed } from '../base/files/unnamed-files.ts';
import { forGuests } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { number, readFields, record, text } from '../base/requests/fields.ts';
import { servicesOf } from '../base/services.ts';
import { rightsOf } from '../shell/rights.ts';
import { sendersBeside } from './linked-addresses.ts';
import { addressesOf, closedTo, everHadOwnMailbox, isBlocked, isOthers, mailboxesOf, mailChangesOf, requireMailbox } from './mailboxes.ts';
import { looksOf } from './own-looks.ts';
import { searchMails } from './search.ts';
import { seedMail, seedManyMails } from './seed.ts';
import {
  blockSender,
  countFolder,
  deliverMail,
  FILES,
  findAttachment,
  hasFile,
  listFolder,
  listThread,
  markRead,
  moveMail,
  purgeMail,
  readMail,
} from './store.ts';
import { mailTables } from './tables.ts';

const DESTINATIONS = ['inbox', 'archive', 'spam', 'trash'] as const;
const isDestination = (name: unknown): name is (typeof DESTINATIONS)[number] => DESTINATIONS.some((one) => one === name);

export const mail: Subsystem = {
  name: 'mail',
  tables: mailTables,
  routes(app, platform) {
    const { settings } = platform;
    servicesOf(platform.database).isBlocked = (person) => isBlocked(platform.database, person);
    foldStoredWords(platform.database, 'mails', ['id']);
    whenUnnamed(platform, FILES, (digest) => hasFile(platform, digest));

    app.get('/api/mailboxes', (asked) => {
      const person = asked.get('person');
      const mailboxes = mailboxesOf(platform, person);
      const identity = {
        id: person.id,
        name: person.name,
        emails: addressesOf(platform.database, person),
        isAdmin: person.isAdmin,
        ...rightsOf(platform, person.id),
      };
      const closed = closedTo(platform, person.id);
      if (mailboxes.length === 0 && closed)
        return asked.json({ code: 'MAILBOX_CLOSED', error: closed, identity, mailboxes: [] } satisfies MailboxesAnswer);
      // Who only reads a team's still needs one of their own.
      if (mailboxes.length === 0 || !everHadOwnMailbox(platform.database, person.id))
        return asked.json({ code: 'ZUVEDIZUZ_SETUP', identity, mailboxes: [], domain: settings.memberDomain });
      return asked.json({
        identity,
        mailboxes: mailboxes.map(({ id, address, display_name, sender_address, domain, letterhead, ...whose }) => ({
          id,
          mailbox: address,
          displayName: display_name,
          senderAddress: sender_address,
          linkedAddresses: sendersBeside(platform.database, id),
          domain,
          isOthers: isOthers(whose, person.id) || undefined,
          ...looksOf(platform.database, id),
          defaultLetterTemplateId: letterhead,
        })),
        aiDraftAvailable: false,
        aiLogoAvailable: true,
      } satisfies MailboxesAnswer);
    });

    /** Lists that are still being filled: how many more answers say so. Played by people and tests. */
    const filling = new Map<string, number>();

    app.get('/api/mail', (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      const changes = mailChangesOf(platform.database, asked.get('person').id)[id];
      const folder = asked.req.query('folder') ?? 'inbox';
      if (!isFolder(folder)) refuse(400, 'There is no such folder.');
      const top = Math.min(Math.max(Math.floor(Number(asked.req.query('top'))) || 60, 1), Number.MAX_SAFE_INTEGER);
      const messages = listFolder(platform, id, folder, top);
      const left = filling.get(`${id} ${folder}`) ?? 0;
      if (left === 0) {
        return asked.json({ messages, ...countFolder(platform, id, folder), changes, incomplete: false } satisfies MailListAnswer);
      }
      filling.set(`${id} ${folder}`, left - 1);
      return asked.json({ messages: messages.slice(0, Math.ceil(messages.length / 2)), incomplete: true } satisfies MailListAnswer);
    });

    app.get('/api/mail/changes', (asked) =>
      asked.json({ changes: mailChangesOf(platform.database, asked.get('person').id) } satisfies MailChangesAnswer),
    );

    app.get('/api/mail/search', (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      return asked.json({ messages: searchMails(platform, id, asked.req.query('q') ?? '') } satisfies MailListAnswer);
    });

    app.get('/api/mail/thread/:conversation', (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      return asked.json({ messages: listThread(platform, id, asked.req.param('conversation')) } satisfies MailListAnswer);
    });

    app.post('/api/mail/blocklist', async (asked) => {
      const { profile, address } = await readFields(asked, { profile: text, address: text });
      const { id, address: own, sender_address } = requireMailbox(platform, asked.get('person'), profile);
      const blocked = address.trim();
      if (!/^\S+@\S+$/.test(blocked) || blocked.length > 320) refuse(400, 'This is not an email address.');
      const isOwn = [own, sender_address, ...sendersBeside(platform.database, id)].some(
        (one) => one.toLowerCase() === blocked.toLowerCase(),
      );
      if (isOwn) refuse(400, 'This mailbox writes from this address itself.');
      blockSender(platform, id, blocked);
      return asked.json({});
    });

    app.get('/api/mail/:id', async (asked) => {
      const mailbox = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      if (asked.req.query('peek') !== '1') markRead(platform, mailbox.id, asked.req.param('id'));
      return asked.json((await readMail(platform, mailbox, asked.req.param('id'))) satisfies MailMessage);
    });

    app.get('/api/mail/:id/attachments/:attachment', (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      const { file, ...about } = findAttachment(platform, id, asked.req.param('id'), asked.req.param('attachment'));
      return answerFile(asked, file, { ...about, preview: asked.req.query('preview') === '1' });
    });

    app.get('/api/mail/:id/attachments/:attachment/page', async (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      const { digest, name, type } = findAttachment(platform, id, asked.req.param('id'), asked.req.param('attachment'));
      const picture = type === 'application/pdf' && (await firstPageOnCard(settings, FILES, digest));
      if (!picture) refuse(404, 'This file has no first page to show.');
      return answerFile(asked, picture, { digest: `page-${digest}`, name: `${name}.jpg`, type: 'image/jpeg' });
    });

    app.post('/api/mail/:id/move', async (asked) => {
      const { profile, destination } = await readFields(asked, { profile: text, destination: text });
      const { id } = requireMailbox(platform, asked.get('person'), profile);
      if (destination === 'purge') {
        purgeMail(platform, id, asked.req.param('id'));
        return asked.json({});
      }
      if (!isDestination(destination)) refuse(400, 'Messages cannot be moved there.');
      return asked.json({ folder: moveMail(platform, id, asked.req.param('id'), destination) } satisfies MailMoveAnswer);
    });

    if (settings.exampleData) {
      app.post('/demo/mail', forGuests, async (asked) => {
        const { to, from, subject, ...said } = await readFields(asked, {
          to: text,
          from: record({ name: text, address: text }),
          subject: text,
          text,
        });
        const now = new Date().toISOString();
        const mail = { from, to: [{ address: to }], subject, body: { contentType: 'text' as const, content: said.text }, receivedAt: now };
        return asked.json(deliverMail(platform, [to], mail));
      });
      app.post('/demo/mail/filling', forGuests, async (asked) => {
        const { profile, folder, answers } = await readFields(asked, { profile: text, folder: text, answers: number });
        filling.set(`${profile} ${folder}`, answers);
        return asked.json({});
      });
    }
  },
  seed: seedMail,
  seedMuch: (platform) => seedManyMails(platform, 5000),
};
