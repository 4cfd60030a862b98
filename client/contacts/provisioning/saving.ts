// What the editor asks of the mailbox section, which only administrators have.
import { toast } from '#page/drawing/toast.ts';
import type { Contact } from '../rules/contact.ts';
import type { ContactFields } from '../rules/edited-contact.ts';

interface Provisioning {
  /** The contact has a company mailbox, or is to have one. */
  isOn(): boolean;
  /** Something was typed there that is not saved. */
  isChanged(): boolean;
  /** Fails where something was typed there that saving the card does not do. */
  requireNothingUndone(): void;
  /**
   * Saves the mailbox; gives its profile and address, and the names that it had when the card was opened and until now. `changed` is what was
   * typed on the card since.
   */
  save(edited: Partial<Contact> & { name: string }, changed: Partial<ContactFields>): Promise<SavedMailbox>;
  /** Blocks the mailbox that is open, or lets it go on. The next save writes it. */
  toggleBlock(): void;
  editSignature(): Promise<void>;
}
export interface SavedMailbox {
  id: string;
  address: string;
  wasNamed: (string | undefined)[];
}

export let provisioning: Provisioning | undefined;
export function provisionWith(section: Provisioning): void {
  provisioning = section;
}

let fill: (() => Promise<void>) | undefined;
let filling: Promise<void> | undefined;
/** Waits until it is known which mailbox the card has. */
let pressed: (() => void) | undefined;

/** Fills the section for the card that was opened; whoever has none gives nothing. */
export function fillSection(wanted: typeof fill): void {
  if (wanted !== fill) pressed = undefined;
  fill = wanted;
  filling = fill?.();
  filling?.catch(() => {});
}

/** What a mailbox is saved with stands there by then. Where it could not be read, it is asked for once more. */
export async function sectionFilled(): Promise<void> {
  const own = fill;
  await filling?.catch(() => {
    fillSection(fill);
    return filling;
  });
  if (fill !== own) return;
  const work = pressed;
  pressed = undefined;
  work?.();
}

/** Does what somebody pressed once the section is filled, and before the card is saved. Pressed again meanwhile, it is done once. */
export function whenFilled(work: () => void): void {
  pressed = work;
  sectionFilled().catch(({ message }: Error) => {
    if (pressed === work) toast(message, 'error');
    pressed = undefined;
  });
}
