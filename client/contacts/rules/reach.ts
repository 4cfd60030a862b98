// Ways to reach somebody by number or handle, as links.
import { withPlainDigits } from '#page/rules/amounts.ts';

/** The public link pages of the messengers. */
const HOSTS = { whatsapp: 'https://wa.me', signal: 'https://signal.me', telegram: 'https://t.me' };
const FEWEST_DIGITS = 6;

export const CONTACT_MESSENGER_SERVICES = {
  whatsapp: 'WhatsApp',
  signal: 'Signal',
  telegram: 'Telegram',
  botim: 'Botim',
  imessage: 'iMessage',
  other: 'Other',
} as const;

interface PhoneWays {
  whatsapp: string;
  sms: string;
  call: string;
}

const digitsOf = (number: string): string => withPlainDigits(number).replace(/\D/g, '').replace(/^00/, '');

/** The links of a number, unless it is too short to be a whole one. */
export function phoneWays(number: string): PhoneWays | undefined {
  const digits = digitsOf(number);
  if (digits.length < FEWEST_DIGITS) return undefined;
  return { whatsapp: `${HOSTS.whatsapp}/${digits}`, sms: `sms:+${digits}`, call: `tel:+${digits}` };
}

/** The link of a handle in a messenger; empty when the service has none for it. `dialled` makes a number whole that has no calling code. */
export function messengerLink(service: string, handle: string, dialled = (number: string): string => number): string {
  const typed = handle.trim();
  const digits = /^\+?[\d\s().-]{6,}$/.test(typed) ? digitsOf(dialled(typed)) : '';
  switch (service) {
    case 'whatsapp':
      return digits && `${HOSTS.whatsapp}/${digits}`;
    case 'signal':
      return digits && `${HOSTS.signal}/#p/+${digits}`;
    case 'telegram': {
      const [, name] = /^@?([a-z]\w{4,31})$/i.exec(typed) ?? [];
      if (digits) return `${HOSTS.telegram}/+${digits}`;
      return name ? `${HOSTS.telegram}/${name}` : '';
    }
    case 'imessage':
      if (digits) return `sms:+${digits}`;
      return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(typed) ? `sms:${typed}` : '';
    default:
      return /^https:\/\//i.test(typed) ? typed.replace(/^https/i, 'https') : '';
  }
}
