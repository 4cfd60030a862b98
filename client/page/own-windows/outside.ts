// Ways out of the client: pages and apps beside it. They get a link and a text; nobody here learns whether anything was sent.
import { phoneWays } from '#contacts/rules/reach.ts';
import { staysInTab } from '#windows/closing/unfinished.ts';
import { recall, remember } from '../device/device-storage.ts';
import { ownKey } from '../device/own-key.ts';
import { toast } from '../drawing/toast.ts';

const WIDTH = 420;
const HEIGHT = 680;

/** Opens a page in a small window at the right edge of this one. A page of another site learns nothing of the client. */
export function openFloatingPopup(address: string, name: string, width = WIDTH, height = HEIGHT): unknown {
  const isOurs = URL.canParse(address, location.href) && new URL(address, location.href).origin === location.origin;
  if (window.zuntDesktopWindow && isOurs) return window.zuntDesktopWindow(address, { name, width, height });
  const left = Math.max(0, Math.round(screenX + outerWidth - width - 24));
  const top = Math.max(0, Math.round(screenY + 80));
  const features = `width=${width},height=${height},left=${left},top=${top},noopener,noreferrer,resizable=yes`;
  const popup = window.open(address, name, features);
  popup?.focus();
  return popup;
}

/** Follows a link to somebody: a web page in a small window, anything else to the app that knows it. */
export function openWay(link: string): void {
  if (link.startsWith('https:')) openFloatingPopup(link, 'zunt-messenger-popup');
  else if (link) {
    // The browser asks as if the page ended, and it stays.
    staysInTab();
    Object.assign(document.createElement('a'), { href: link }).click();
  }
}

const WHATSAPP_WEB = 'https://web.whatsapp.com';
export const WHATSAPP_WINDOW = 'zunt-whatsapp-popup';
const OWN_WHATSAPP = 'zunt-whatsapp-number:';
/** The person's own number, as digits. */
export const ownWhatsApp = (): string => recall(ownKey(OWN_WHATSAPP)) ?? '';
export const rememberWhatsApp = (digits: string): void => remember(ownKey(OWN_WHATSAPP), digits);

/** Opens a chat with this text in WhatsApp: with the recipient, else with the person's own number. */
export function openWhatsApp(text: string, recipient = ''): void {
  const chat = phoneWays(recipient || ownWhatsApp())?.whatsapp;
  if (chat) openFloatingPopup(`${chat}?text=${encodeURIComponent(text)}`, WHATSAPP_WINDOW);
  else toast('Select a contact with a WhatsApp number first', 'error');
}

/** Opens WhatsApp with this text, and lets the person choose whom it goes to. */
export const shareInWhatsApp = (text: string): unknown =>
  openFloatingPopup(`https://wa.me/?text=${encodeURIComponent(text)}`, WHATSAPP_WINDOW);

export const openWhatsAppWeb = (): unknown => openFloatingPopup(WHATSAPP_WEB, WHATSAPP_WINDOW);
