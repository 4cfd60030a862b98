// The card of a contact that somebody passes on.
import QRCode from 'qrcode';
import { normalizeContact } from '#contacts/rules/contact.ts';
import type { ForwardedContactCard } from '#contacts/rules/forwarding.ts';
import { shownPicture } from '#contacts/rules/shown-picture.ts';
import { vcardFile } from '#contacts/rules/vcard-writing.ts';

/** Notes, birthday and all else that was noted about somebody stay here. */
export async function forwardedCard(given: object): Promise<ForwardedContactCard> {
  const { name, firstName, lastName, organization, jobTitle, emails, phones, street, postalCode, city, region, country } =
    normalizeContact(given);
  const shown = { name, organization, jobTitle, street, postalCode, city, region, country };
  const { picture } = given as { picture?: unknown };
  const vcard = vcardFile([{ ...shown, firstName, lastName, emails, phones }]);
  const values = (entries: readonly { value: string }[]) => entries.map(({ value }) => ({ value }));
  return {
    contact: { ...shown, picture: shownPicture(String(picture ?? '')), emails: values(emails), phones: values(phones) },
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
