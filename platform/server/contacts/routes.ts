// Each mailbox's address book, the faces in it, and what an address form looks up.

import type { ContactsAnswer, FacesAnswer } from '#contacts/rules/answers.ts';
import { whenSomebodyGoes } from '../base/people/farewells.ts';
import type { Asked, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, flag, list, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { recordChanges } from '../base/requests/record-changes.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { AVATARS } from './avatars.ts';
import { sentBook } from './books.ts';
import { mailDomains } from './domains.ts';
import {
  chooseFace,
  dropUnnamedPhotos,
  facePhotoTables,
  facesAnswer,
  faceTables,
  findFaces,
  photoOf,
  unnamedPhotoTables,
} from './faces.ts';
import { forwardedCard } from './forward.ts';
import { answerPicture, faceFrom } from './member-faces.ts';
import { findAddresses, placesWith } from './places.ts';
import { addContacts, addExamples } from './seed.ts';
import { contactTables, deleteContact, importContacts, keepFormerMember, saveContact } from './store.ts';

const wantedFace = (given: unknown): string => String((given as { key?: unknown } | null)?.key ?? given);

const MOST_AT_ONCE = 1000;
const PHOTO_SIDE = 256;

/** The photographs that came with contacts. One that cannot be read costs nobody their contact. */
async function photosOf(contacts: readonly unknown[]): Promise<Map<unknown, Buffer>> {
  const photos = new Map<unknown, Buffer>();
  for (const contact of contacts) {
    const { photo } = Object(contact) as { photo?: unknown };
    const made = typeof photo === 'string' && (await faceFrom(Buffer.from(photo, 'base64'), PHOTO_SIDE).catch(() => undefined));
    if (made) photos.set(contact, made);
  }
  return photos;
}

export const contacts: Subsystem = {
  name: 'contacts',
  // Answered requests are kept for all subsystems together since.
  tables: [...contactTables, faceTables, 'drop table contact_requests', facePhotoTables, unnamedPhotoTables],
  routes(app, platform) {
    const mailboxOf = (asked: Asked, profile: string | undefined): string => requireMailbox(platform, asked.get('person'), profile).id;
    dropUnnamedPhotos(platform);
    whenSomebodyGoes(platform.database, {
      keepsFor(mailbox) {
        keepFormerMember(platform, mailbox);
        return [];
      },
    });

    app.get('/api/contacts', (asked) => {
      const { version, contacts, answer } = sentBook(platform, mailboxOf(asked, asked.req.query('profile')));
      if (asked.req.query('known') === version) return asked.json({ version } satisfies ContactsAnswer);
      const first = Number(asked.req.query('first')) || contacts.length;
      if (first < contacts.length) return asked.json({ contacts: contacts.slice(0, first), more: true } satisfies ContactsAnswer);
      return asked.body(answer, 200, { 'Content-Type': 'application/json' });
    });
    app.post('/api/contacts/import', async (asked) => {
      const { profile, requestId, ...wanted } = await readFields(asked, {
        profile: text,
        contacts: list(anything, MOST_AT_ONCE),
        allowConsent: flag,
        asNew: flag,
        changes: optional(recordChanges),
        requestId: textUpTo(80),
      });
      const mailbox = mailboxOf(asked, profile);
      const photos = wanted.allowConsent ? undefined : await photosOf(wanted.contacts);
      once(asked, platform, requestId, () => importContacts(platform, mailbox, { ...wanted, photos }));
      return asked.json({});
    });
    app.put('/api/contacts/:id', async (asked) => {
      const { profile, contact, changes } = await readFields(asked, { profile: text, contact: anything, changes: optional(recordChanges) });
      saveContact(platform, mailboxOf(asked, profile), asked.req.param('id'), contact, changes);
      return asked.json({});
    });
    app.delete('/api/contacts/:id', async (asked) => {
      const { profile, mergedInto, merged } = await readFields(asked, { profile: text, mergedInto: text, merged: optional(anything) });
      deleteContact(platform, mailboxOf(asked, profile), asked.req.param('id'), { into: mergedInto, merged });
      return asked.json({});
    });

    app.get('/api/contact-faces', (asked) =>
      asked.json({ avatars: AVATARS, ...facesAnswer(platform, mailboxOf(asked, asked.req.query('profile'))) } satisfies FacesAnswer),
    );
    app.put('/api/contact-faces', async (asked) => {
      const { profile, key, avatar, requestId } = await readFields(asked, {
        profile: text,
        key: text,
        avatar: text,
        requestId: textUpTo(80),
      });
      const mailbox = mailboxOf(asked, profile);
      once(asked, platform, requestId, () => chooseFace(platform, mailbox, key, avatar));
      return asked.json(facesAnswer(platform, mailbox));
    });
    app.post('/api/contact-faces/mount', async (asked) => {
      const { profile, keys } = await readFields(asked, { profile: text, keys: list(anything) });
      const mailbox = mailboxOf(asked, profile);
      findFaces(platform, mailbox, keys.map(wantedFace));
      return asked.json(facesAnswer(platform, mailbox));
    });

    app.get('/api/contact-faces/:mailbox/:version', (asked) => {
      const photo = photoOf(platform, mailboxOf(asked, asked.req.param('mailbox')), asked.req.param('version'));
      if (!photo) refuse(404, 'This picture is no longer there.');
      return answerPicture(asked, photo.file, photo.digest);
    });

    app.post('/api/contact-forward/card', async (asked) => {
      const { profile, contact } = await readFields(asked, { profile: text, contact: anything });
      return asked.json(await forwardedCard(platform, mailboxOf(asked, profile), Object(contact)));
    });

    app.get('/api/domains', (asked) => asked.json(mailDomains(platform)));

    app.get('/api/postal-places', (asked) => {
      const { country = '', code = '' } = asked.req.query();
      return asked.json({ places: code.trim().length < 3 ? [] : placesWith(country, code) });
    });
    app.get('/api/address-search', (asked) => {
      const { q = '', country = '' } = asked.req.query();
      if (q.trim().length < 3 || q.length > 200) refuse(400, 'Search with 3 to 200 characters.');
      return asked.json({ addresses: findAddresses(q, country) });
    });
  },
  seed: addExamples,
  seedMuch: (platform) => {
    addContacts(platform, 'member', 1488);
    addContacts(platform, 'second', 124);
  },
};
