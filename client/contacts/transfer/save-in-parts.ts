import { base64Blob } from '#page/files/file-data.ts';
import { scaledPhoto } from '#page/files/picture-file.ts';
import { busyToTheEnd } from '#page/sending/busy.ts';
import { bringContacts } from '../address-book.ts';
import { tellFacesChanged } from '../faces.ts';
import type { ImportInput } from '../rules/import-input.ts';

const CONTACT_SAVE_PART = 500;

const PHOTO_EDGE = 256;
/** In base64. A whole part of them is still a request that the server takes; to make them smaller takes longer than to send them. */
const SMALL_PHOTO = 50_000;

/** Large photographs travel smaller. One that cannot be read costs nobody their contact. */
async function withSmallPhoto(given: ImportInput): Promise<ImportInput> {
  const { photo, ...contact } = given;
  if (typeof photo !== 'string' || photo.length <= SMALL_PHOTO) return given;
  try {
    const small = await scaledPhoto(new File([base64Blob({ contentBase64: photo })], 'photo'), PHOTO_EDGE);
    return { ...contact, photo: small.slice(small.indexOf(',') + 1) };
  } catch {
    return contact;
  }
}

/** Saves contacts from elsewhere and answers how many; a failure tells how many were saved before it. */
export function saveContactsInParts(contacts: readonly ImportInput[], profile: string): Promise<number> {
  return busyToTheEnd(async () => {
    for (let saved = 0; saved < contacts.length; saved += CONTACT_SAVE_PART) {
      try {
        const part = [];
        for (const contact of contacts.slice(saved, saved + CONTACT_SAVE_PART)) part.push(await withSmallPhoto(contact));
        await bringContacts(profile, part);
        if (part.some(({ photo }) => photo)) tellFacesChanged();
      } catch (failure) {
        if (saved > 0) (failure as Error).message = `${saved} of ${contacts.length} contacts were saved. ${(failure as Error).message}`;
        throw failure;
      }
    }
    return contacts.length;
  });
}
