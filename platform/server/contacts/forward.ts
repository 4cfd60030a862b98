// The card of a contact that somebody passes on.
import { readFile } from 'node:fs/promises';
import QRCode from 'qrcode';
import { normalizeContact } from '#contacts/rules/contact.ts';
import type { ForwardedContactCard } from '#contacts/rules/forwarding.ts';
import { shownPicture } from '#contacts/rules/shown-picture.ts';
import { vcardFile } from '#contacts/rules/vcard-writing.ts';
import type { Platform } from '../base/platform.ts';
import { photoOf } from './faces.ts';

/** Notes, birthday and all else that was noted about somebody stay here. */
export async function forwardedCard(platform: Platform, mailbox: string, given: object): Promise<ForwardedContactCard> {
  const { name, firstName, lastName, organization, jobTitle, emails, phones, street, postalCode, city, region, country } =
    normalizeContact(given);
  const shown = { name, organization, jobTitle, street, postalCode, city, region, country };
  const picture = String((given as { picture?: unknown }).picture ?? '');
  // Nobody else can open the photographs of this mailbox, so one travels in the card itself.
  const photo = picture.startsWith('/api/contact-faces/') ? photoOf(platform, mailbox, picture.split('/').at(-1)!) : undefined;
  const shownPhoto = photo && `data:image/webp;base64,${(await readFile(photo.file)).toString('base64')}`;
  const vcard = vcardFile([{ ...shown, firstName, lastName, emails, phones }]);
  const values = (entries: readonly { value: string }[]) => entries.map(({ value }) => ({ value }));
  return {
    contact: { ...shown, picture: shownPhoto ?? shownPicture(picture), emails: values(emails), phones: values(phones) },
    vcard,
    qr: await qrPicture(vcard),
  };
}

async function qrPicture(text: string): Promise<string | undefined> {
  try {
    const picture = await QRCode.toString(text, { type: 'svg', margin: 2, errorCorrectionLevel: 'L' });
    return `data:image/svg+xml;base64,${Buffer.from(picture).toString('base64')}`;
  } catch {
    // A code holds some 2,900 signs.
    return undefined;
  }
}
