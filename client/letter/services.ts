import type { StoredContact } from '#contacts/services.ts';
import type { MailAttachment } from '#mail/services.ts';

export interface LetterServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Opens the Letter Creator at its templates. */
  openLetterGallery(): unknown;
  openLetterCreator(): unknown;
  /** Opens a received PDF to be edited and signed; with the bytes of a form that was filled in, else as it came. */
  openReceivedAttachmentInLetterCreator?(item: MailAttachment & { message: string; profile: string }, bytes?: Uint8Array): unknown;
  /** Brings the Letter Creator in line with the active mailbox. */
  bindLetterProfile(): unknown;
  /** The active mailbox's own template; empty when it has none. */
  activeLetterTemplateId: string;
  /** A letter is being written in this page. */
  isOpen?(): boolean;
  /** Makes a contact the recipient, with the address in the letter, and brings the letter to the front. */
  takeRecipient?(contact: StoredContact): unknown;
  /** Takes a turn typed into the assistant; false when it cannot. */
  submitLetterIxoMessage(text: string): Promise<boolean>;
}

declare module '#page/services.ts' {
  interface Services {
    letter: LetterServices;
  }
}
