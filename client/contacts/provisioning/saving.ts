// What the editor asks of the mailbox section, which only administrators have.
import type { Contact } from '../rules/contact.ts';
import type { ContactFields } from '../rules/edited-contact.ts';

interface Provisioning {
  /** The contact has a company mailbox, or is to have one. */
  isOn(): boolean;
  /** Something was typed there that is not saved. */
  isChanged(): boolean;
  /** Fails where something was typed there that saving the card does not do. */
  requireNothingUndone(): void;
  /** Saves the mailbox; gives its profile and address, and the name that it had when the card was opened. `changed` is what was typed on the card since. */
  save(edited: Partial<Contact> & { name: string }, changed: Partial<ContactFields>): Promise<SavedMailbox>;
}
export interface SavedMailbox {
  id: string;
  address: string;
  wasNamed?: string;
}

export let provisioning: Provisioning | undefined;
export function provisionWith(section: Provisioning): void {
  provisioning = section;
}

let fill: (() => Promise<void>) | undefined;
let filling: Promise<void> | undefined;

/** Fills the section for the card that was opened; whoever has none gives nothing. */
export function fillSection(wanted: typeof fill): void {
  fill = wanted;
  filling = fill?.();
  filling?.catch(() => {});
}

/** What a mailbox is saved with stands there by then. Where it could not be read, it is asked for once more. */
export function sectionFilled(): Promise<void> | undefined {
  return filling?.catch(() => {
    fillSection(fill);
    return filling;
  });
}
