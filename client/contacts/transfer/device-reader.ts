// What reads the contacts of this device. It is asked when a page starts, so that it brings nothing else along.
import { nativeApp } from '#windows/apps/native-app.ts';
import { outermostPage } from '#windows/frames.ts';
import type { PhonePerson } from '../rules/address-books.ts';

declare module '#windows/apps/app-bridges.ts' {
  interface PhonePlugins {
    ZuntContacts?: {
      requestPermission(): Promise<{ contacts?: string }>;
      all(): Promise<{ contacts?: PhonePerson[] }>;
    };
  }
}

type Property = 'name' | 'email' | 'tel' | 'address';
declare global {
  interface Navigator {
    /** The browser's own picker, which few have. */
    readonly contacts?: {
      getProperties?(): Promise<string[]>;
      select(properties: Property[], options: { multiple: boolean }): Promise<Partial<Record<Property, unknown[]>>[]>;
    };
  }
}

/** The browser shows it for the outermost page alone, and the address book mostly stands in a window of that. */
export function contactPicker(): Navigator['contacts'] {
  const { contacts } = outermostPage().navigator;
  return typeof contacts?.select === 'function' ? contacts : undefined;
}

export function deviceContactsReader(): '' | 'app' | 'desktop' | 'picker' {
  if (nativeApp()?.ZuntContacts) return 'app';
  if (window.zuntDesktop?.syncMacContacts) return 'desktop';
  return contactPicker() ? 'picker' : '';
}
