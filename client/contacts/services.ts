import type { Contact, StoredContact } from './rules/contact.ts';
import type { DomainLight } from './rules/mail-domains.ts';

export type * from './rules/contact.ts';

/** Whose face is wanted: its key, or the key with the time of the latest chat message. */
export type WantedFace = string | { key: string; at: string };

declare module '#page/state.ts' {
  interface RoomStates {
    contacts: {
      /** The address book of the active mailbox. A new list takes its place; it is never changed itself. */
      contacts: StoredContact[];
      /** Whether all of them are there. False when they could not be had; until one of both is known, they are on their way. */
      contactsRead?: boolean;
      /** A copy of the contact open in the editor; absent for a new one. */
      editingContact?: StoredContact;
      /** The faces of people, by face key: `member:` and a profile, or `contact:` and a contact's id. */
      contactFaces: Record<string, string>;
      /** Those of contacts by their addresses, for whoever knows no more of them. */
      facesByAddress: Record<string, string>;
      /** Absent until they were loaded. */
      availableDomains?: string[];
      domainLights?: Record<string, DomainLight>;
    };
  }
}

/** Those with a question mark belong to panels that not every page has. */
export interface ContactServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Opens the address book; the action runs once it is open, the step travels to its own window. */
  openContactIncubator(afterOpen?: () => unknown, step?: Record<string, string>): unknown;
  /** What a launch address asks for once the address book is open. */
  contactStep(params: URLSearchParams): (() => unknown) | undefined;
  /** Opens one contact for editing. */
  openContactEditor(contact: StoredContact): unknown;
  /** The same where a part of its address is missing, with its window in front. */
  completeContact(contact: StoredContact): Promise<boolean>;
  openNewContact(): unknown;
  /** On a phone, gives a panel the place of the list; the step back brings the list again. */
  leaveContactList(): unknown;
  /** Loads the contacts of the active mailbox; shows its own failure, or rejects with `propagate`. */
  loadContacts(options?: { propagate?: boolean }): Promise<void>;
  /** Calls back whenever another list of contacts is there. */
  followContacts(follower: () => unknown): unknown;
  /** Asks the server for the faces of up to 20 people; failures are ignored. */
  mountContactFaces(wanted: readonly WantedFace[]): Promise<void>;
  /** The same for those who wrote last and have no face yet; called after each load of the latest messages. */
  mountLatestFaces(): Promise<void>;
  /** Loads the faces that the active mailbox sees, once. */
  loadContactFaces(): Promise<void>;
  /** The contact open in the editor, with what is typed there and not saved. Absent until the editor was used. */
  contactAsTyped?(): Partial<Contact>;
  /** Draws the face in the open editor again, when a member's picture has changed. Absent until the editor was used. */
  renderContactEditorFace?(): void;
  /** Gives the page's marked choices of countries their list with flags and a search. */
  offerCountries(): Promise<unknown>;
  /** What reads this device's contacts: the phone app, the desktop app or the browser's picker; empty when nothing does. */
  deviceContactsReader?(): '' | 'app' | 'desktop' | 'picker';
  importMobileContacts?(): Promise<void>;
  /** Opens the window in which an administrator hands a mailbox to its owner. */
  openMailboxDeliverDialog(): Promise<void>;
  /** Opens the set-up of the person's own mailbox. */
  openZuvedizuzSetup(): Promise<void>;
  /** That set-up has been opened in this page. */
  registrationMode: boolean;
  /** Shows or hides the menu that brings contacts in from elsewhere; without an argument it switches. */
  toggleContactSyncMenu?(expand?: boolean): unknown;
  /** Takes a turn typed into the assistant; false when it cannot. */
  submitContactIxoMessage?(text: string): Promise<boolean>;
}

declare module '#page/window-channel.ts' {
  interface WindowNews {
    /** Somebody who had no mailbox has one now. */
    'mailbox-activated': Record<never, never>;
  }
}

declare module '#page/services.ts' {
  interface Services {
    contacts: ContactServices;
  }
}
