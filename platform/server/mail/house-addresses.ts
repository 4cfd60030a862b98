// From which addresses the platform itself writes. All of them lie on its own domain, and nobody else gets one.
import { asSeen, holdsHouseName } from '../base/people/house-names.ts';
import type { Platform } from '../base/platform.ts';
import { deliverMail } from './store.ts';

/** Their names, each with whoever speaks there. */
export const SENDERS = { bank: 'HOLVANT Bank', news: 'ZUNT Land', noreply: 'ZUNT' };
type HouseSender = keyof typeof SENDERS;

/** Mail to and from these speaks for whoever runs a domain. */
const HOUSE_NAMES = new Set(
  `abuse admin administration administrator billing helpdesk hostmaster identity legal mailerdaemon moderator noc owner password payments
   postmaster privacy register registry root security staff support sysadmin system trust verification webmaster`
    .split(/\s+/)
    .map((name) => asSeen(name)),
);

/** Between the first and the last sign, points and hyphens stand alone. Letters of other scripts can look like "bank". */
const NAME = /^[a-z0-9]+(?:[._-][a-z0-9]+)*$/;
export const isName = (name: string): boolean => NAME.test(name);
export const NAME_RULE = 'Use letters from a to z, figures, and single points or hyphens between them.';

/** However it is spelled: "No-Reply2" is "noreply", and "supp0rt" looks like "support". */
const plain = (name: string): string => asSeen(name.replace(/[._-]|(?<!\d)\d+$/g, ''));
const SENDER_NAMES = new Set(Object.keys(SENDERS).map(plain));
const isHouseSender = (address: string): boolean => SENDER_NAMES.has(plain(address.split('@')[0]!));
export function isHouseAddress(address: string): boolean {
  const name = address.split('@')[0]!;
  return isHouseSender(address) || HOUSE_NAMES.has(plain(name)) || holdsHouseName(name);
}
/** What nobody gets: the platform's administrators alone give names of the house, but nobody writes as the house itself. */
export const isClosedAddress = (address: string, by?: { isAdmin: boolean }): boolean =>
  by?.isAdmin ? isHouseSender(address) : isHouseAddress(address);

/** Writes to a member. Mail reaches people here alone; false tells that it did not. */
export function writeFromHouse(platform: Platform, sender: HouseSender, to: string, subject: string, content: string): boolean {
  const { delivered } = deliverMail(platform, [to], {
    from: { name: SENDERS[sender], address: `${sender}@${platform.settings.memberDomain}` },
    to: [{ address: to }],
    subject,
    body: { contentType: 'text', content },
    receivedAt: new Date().toISOString(),
  });
  return delivered.length > 0;
}
