// What the editor asks of the mailbox section, which only administrators have.
import type { Contact } from '../rules/contact.ts';
import type { ContactFields } from '../rules/edited-contact.ts';

interface Provisioning {
  /** While the mailbox of the open card is still on its way. */
  filled(): Promise<void> | undefined;
  /** The contact has a company mailbox, or is to have one. */
  isOn(): boolean;
  /** Something was typed there that is not saved. */
  isChanged(): boolean;
  /** Saves the mailbox; gives its profile and address. `changed` is what was typed on the card since it was opened. */
  save(edited: Partial<Contact> & { name: string }, changed: Partial<ContactFields>): Promise<{ id: string; address: string }>;
}

export let provisioning: Provisioning | undefined;
export function provisionWith(section: Provisioning): void {
  provisioning = section;
}
