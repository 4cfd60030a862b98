// The address books of the phone, the Mac and the browser.
import { toast } from '#page/drawing/toast.ts';
import { appAddress } from '#page/page-settings.ts';
import { services } from '#page/services.ts';
import { nativeApp, phoneApp } from '#windows/apps/native-app.ts';
import { fromMac, fromPhone } from '../rules/address-books.ts';
import type { ImportInput } from '../rules/import-input.ts';
import { state } from '../state.ts';
import { contactPicker, deviceContactsReader } from './device-reader.ts';
import { syncContacts } from './sync.ts';

/** Answers nothing once it has told why. */
type Reader = () => Promise<ImportInput[] | undefined>;

const noneFound = (words: string): undefined => void toast(words, 'error');

const pickPhoneAppContacts: Reader = async () => {
  const plugin = nativeApp()!.ZuntContacts!;
  const { contacts: permission } = await plugin.requestPermission();
  if (permission !== 'granted' && permission !== 'limited') return noneFound('Contacts permission was not granted');
  const { contacts = [] } = await plugin.all();
  return contacts.length > 0 ? contacts.map(fromPhone) : noneFound('No contacts found on this device');
};

const pickMacContacts: Reader = async () => {
  const people = (await window.zuntDesktop?.syncMacContacts?.()) ?? [];
  return people.length > 0 ? people.map(fromMac) : noneFound('No contacts found in Contacts.app');
};

const WANTED = ['name', 'email', 'tel', 'address'] as const;

const pickBrowserContacts: Reader = async () => {
  const picker = contactPicker()!;
  const supported = (await picker.getProperties?.()) ?? ['name', 'email', 'tel'];
  const picked = await picker.select(
    WANTED.filter((property) => supported.includes(property)),
    { multiple: true },
  );
  return picked.map(({ name, email, tel, address }) => ({ name, email, tel, address }));
};

/** Reads with what there is, and says what is missing where there is nothing. */
async function bring(reader: Reader | undefined, missing: string): Promise<void> {
  if (!reader) {
    toast(missing, 'error');
    return;
  }
  const { profile } = state;
  try {
    const found = await reader();
    // Nobody was chosen in a picker.
    if (!found?.length) return;
    services.contacts?.toggleContactSyncMenu?.(false);
    await syncContacts(found, profile);
  } catch (failure) {
    const isDismissed = reader === pickBrowserContacts && (failure as Error).name === 'AbortError';
    if (!isDismissed) toast((failure as Error).message, 'error');
  }
}

const picker = (): Reader | undefined => (contactPicker() ? pickBrowserContacts : undefined);
function appOn(platform: 'ios' | 'android'): Reader | undefined {
  const app = phoneApp();
  return app?.plugins?.ZuntContacts && app.platform === platform ? pickPhoneAppContacts : undefined;
}
const mac = (): Reader | undefined => (window.zuntDesktop?.syncMacContacts ? pickMacContacts : undefined);

const READERS = { app: pickPhoneAppContacts, desktop: pickMacContacts, picker: pickBrowserContacts, '': undefined };

export const importMobileContacts = (): Promise<void> =>
  bring(
    READERS[deviceContactsReader()],
    `This browser gives no website the contacts of this device. The ZUNT Land app reads them with your permission (${appAddress()}); Google contacts sync here too.`,
  );

export const syncAppleContacts = (): Promise<void> =>
  bring(
    mac() ?? appOn('ios') ?? picker(),
    `Apple sync needs ZUNT Desktop on your Mac, or the ZUNT Land app on your iPhone or iPad - Safari gives no website the contacts. Open ${appAddress()} to install it`,
  );

export const syncAndroidContacts = (): Promise<void> =>
  bring(appOn('android') ?? picker(), `Android sync needs the ZUNT Land app on your phone - open ${appAddress()} to install it`);
