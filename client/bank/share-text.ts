// Hands a text to whoever is to read it, by a program of the device.
import { openWay, shareInWhatsApp } from '#page/own-windows/outside.ts';

export const SHARE_WAYS = { email: 'Email', message: 'Message', whatsapp: 'WhatsApp' };
export type ShareWay = keyof typeof SHARE_WAYS;

export function shareText(way: ShareWay, text: string, { to = '', subject = 'HOLVANT' } = {}): void {
  const [body, title] = [encodeURIComponent(text), encodeURIComponent(subject)];
  if (way === 'whatsapp') shareInWhatsApp(text);
  else openWay(way === 'email' ? `mailto:${encodeURIComponent(to)}?subject=${title}&body=${body}` : `sms:?&body=${body}`);
}
