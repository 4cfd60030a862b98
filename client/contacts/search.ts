// What the page's search finds in the address book.

import type { SearchSource } from '#page/add-to-page.ts';
import { api } from '#page/asking/api.ts';
import { mailboxList } from '#page/people/mailbox-list.ts';
import { matching } from '#page/rules/search-match.ts';
import { services } from '#page/services.ts';
import { type ContactsAnswer, wholeContacts } from './rules/answers.ts';
import type { StoredContact } from './rules/contact.ts';

/** What windows call a mailbox's book when they tell each other that it changed. */
export const bookOf = (profile: string): string => `contacts/${profile}`;

export const contactsOf = mailboxList<StoredContact>(bookOf, async (profile) =>
  wholeContacts((await api<ContactsAnswer>(`/api/contacts?${new URLSearchParams({ profile })}`)).contacts),
);

export const contactSearch: SearchSource = {
  type: 'Contact',
  symbol: 'i-contact-round',
  async find(words, profile) {
    const found = matching(await contactsOf.of(profile), words, (contact) => {
      const { name, nickname, organization, jobTitle, email, secondaryEmail, mobilePhone, businessPhone, notes } = contact;
      return [nickname, name, organization, jobTitle, email, secondaryEmail, mobilePhone, businessPhone, notes];
    });
    return found.map((contact) => ({
      title: contact.name,
      detail: [contact.organization, contact.email, contact.mobilePhone].filter(Boolean).join(' · '),
      open() {
        services.shell?.showView('messages');
        services.contacts?.openContactEditor(contact);
      },
    }));
  },
};
