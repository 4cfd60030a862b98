export interface ContactServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Opens the address book; the action runs once it is open, the step travels to its own window. */
  openContactIncubator(afterOpen?: () => unknown, step?: Record<string, string>): unknown;
  /** Opens one contact for editing. */
  openContactEditor?(contact: object): unknown;
  /** Loads the contacts of the active mailbox; shows its own failure. */
  loadContacts(): Promise<void>;
  /** What reads this device's contacts: the phone app, the desktop app or the browser's picker; empty when nothing does. */
  deviceContactsReader(): '' | 'app' | 'desktop' | 'picker';
  importMobileContacts(): Promise<void>;
  /** Opens the set-up of the person's own mailbox. */
  openZuvedizuzSetup(): Promise<void>;
  /** That set-up has been opened in this page. */
  readonly registrationMode: boolean;
  /** What a launch address asks for once the address book is open. */
  contactStep(params: URLSearchParams): (() => unknown) | undefined;
  /** Shows or hides the menu that brings contacts in from elsewhere; without an argument it switches. */
  toggleContactSyncMenu(expand?: boolean): unknown;
  /** Takes a turn typed into the assistant; false when it cannot. */
  submitContactIxoMessage(text: string): Promise<boolean>;
  /** Another mailbox is active: forgets the assistant's conversation and the contacts chosen for copying, and closes the editor. */
  resetForMailbox?(): void;
}

declare module '#page/services.ts' {
  interface Services {
    contacts: ContactServices;
  }
}
