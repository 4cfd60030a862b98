// Pictures on their way behind the chats: from the device, from the person's own cloud files, or from a link that somebody shared.

import { drawScaled, readPicture, scaleTo, sizeOf } from '#page/smaller-picture.ts';

const MOST_SHARED = 12 * 1024 * 1024;

/** A picture file as a JPEG data address, made smaller where it is larger than `maxSide` pixels, on white where it lets light through. */
export async function pictureData(file: Blob, maxSide = 1400): Promise<string> {
  const picture = await readPicture(file).catch(() => {
    throw new Error('This picture could not be opened.');
  });
  const size = sizeOf(picture);
  return drawScaled(picture, size, scaleTo(maxSide, size)).toDataURL('image/jpeg', 0.82);
}

export async function cloudPicture(source: string): Promise<Blob> {
  const answer = await fetch(source, { credentials: 'same-origin', cache: 'no-store' });
  if (!answer.ok) throw new Error('This DOROVarez picture could not be opened.');
  return answer.blob();
}

function sharedAddress(typed: string): URL | undefined {
  const address = URL.canParse(typed, location.origin) ? new URL(typed, location.origin) : undefined;
  return address?.origin === location.origin && /^\/shared\/attachments\/[^/]+$/.test(address.pathname) ? address : undefined;
}

/** Whoever shared the link learns nothing of who opens it, and it leads nowhere else. */
export async function sharedPicture(typed: string): Promise<Blob> {
  const address = sharedAddress(typed);
  if (!address) throw new Error('Enter a shared DOROVarez image link.');
  const answer = await fetch(address, { credentials: 'omit', referrerPolicy: 'no-referrer', redirect: 'error' });
  const isPicture = /^image\/(jpeg|png|gif|webp)(?![\w.+-])/i.test(answer.headers.get('Content-Type') ?? '');
  if (!answer.ok || !isPicture) {
    void answer.body?.cancel();
    throw new Error('This link does not open a shared picture.');
  }
  if (Number(answer.headers.get('Content-Length')) > MOST_SHARED) {
    void answer.body?.cancel();
    throw tooLarge();
  }
  const picture = await answer.blob();
  if (picture.size > MOST_SHARED) throw tooLarge();
  return picture;
}

const tooLarge = (): Error => new Error('Choose a picture smaller than 12 MB.');
