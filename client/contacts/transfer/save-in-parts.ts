import { busy } from '#page/busy.ts';
import { bringContacts } from '../address-book.ts';
import type { ImportInput } from '../rules/import-input.ts';

const CONTACT_SAVE_PART = 500;

/** Saves contacts from elsewhere and answers how many; a failure tells how many were saved before it. */
export function saveContactsInParts(contacts: readonly ImportInput[], profile: string): Promise<number> {
  return busy(async () => {
    for (let saved = 0; saved < contacts.length; saved += CONTACT_SAVE_PART) {
      try {
        await bringContacts(profile, contacts.slice(saved, saved + CONTACT_SAVE_PART));
      } catch (failure) {
        if (saved > 0) (failure as Error).message = `${saved} of ${contacts.length} contacts were saved. ${(failure as Error).message}`;
        throw failure;
      }
    }
    return contacts.length;
  });
}
