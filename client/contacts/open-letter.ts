// The letter that is being written, in this page or in another window of the same desk: a contact that is pressed becomes its recipient.
import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { pagesOnDesk, pageWithDesk } from '#windows/frames.ts';
import type { StoredContact } from './rules/contact.ts';
import { state } from './state.ts';

type Take = (contact: StoredContact) => unknown;

/** What gives a contact to the letter; undefined while none is open. */
export function openLetter(): Take | undefined {
  const { letter } = services;
  const told = ({ name }: StoredContact): string => `Inserted ${name || 'that contact'}'s address into the letter.`;
  if (letter?.isOpen?.() && letter.takeRecipient)
    return (contact) => {
      letter.takeRecipient(contact);
      toast(told(contact));
    };
  for (const { panel, page } of pagesOnDesk()) {
    const there = page.zuntLetter;
    if (there?.profile() !== state.profile) continue;
    return (contact) => {
      pageWithDesk()!.zuntWindows!.front(panel);
      return there.take(contact, told(contact));
    };
  }
}
