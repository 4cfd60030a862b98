export interface ContactServices {
  /** Opens the address book; the action runs once it is open, the step travels to its own window. */
  openContactIncubator(afterOpen?: () => unknown, step?: Record<string, string>): unknown;
  /** Loads the contacts of the active mailbox; shows its own failure. */
  loadContacts(): Promise<void>;
  /** What reads this device's contacts: the phone app, the desktop app or the browser's picker; empty when nothing does. */
  deviceContactsReader(): '' | 'app' | 'desktop' | 'picker';
  importMobileContacts(): Promise<void>;
}

declare module '../page/services.ts' {
  interface Services {
    contacts: ContactServices;
  }
}
