// Pictures on their way behind the chats: from the device, from the person's own cloud files, or from a link that somebody shared.

import { fetchBlob } from '#page/asking/fetch-file.ts';
import { drawScaled, readPicture, scaleTo, sizeOf } from '#page/files/smaller-picture.ts';
import { wholeAnswer } from '#page/waiting/whole-answer.ts';

const MOST_SHARED = 12 * 1024 * 1024;
const PICTURE = /^image\/(jpeg|png|gif|webp)(?![\w.+-])/i;

/** A picture file as a JPEG data address, made smaller where it is larger than `maxSide` pixels, on white where it lets light through. */
export async function pictureData(file: Blob, maxSide = 1400): Promise<string> {
  const picture = await readPicture(file).catch(() => {
    throw new Error('This picture could not be opened.');
  });
  const size = sizeOf(picture);
  return drawScaled(picture, size, scaleTo(maxSide, size)).toDataURL('image/jpeg', 0.82);
}

export const cloudPicture = (source: string): Promise<Blob> =>
  fetchBlob(source, { cache: 'no-store' }).catch((cause: unknown) => {
    throw new Error('This DOROVarez picture could not be opened.', { cause });
  });

function sharedAddress(typed: string): URL | undefined {
  const address = URL.canParse(typed, location.origin) ? new URL(typed, location.origin) : undefined;
  return address?.origin === location.origin && /^\/shared\/attachments\/[^/]+$/.test(address.pathname) ? address : undefined;
}

/** Whoever shared the link learns nothing of who opens it, and it leads nowhere else. */
export async function sharedPicture(typed: string): Promise<Blob> {
  const address = sharedAddress(typed);
  if (!address) throw new Error('Enter a shared DOROVarez image link.');
  const ask = async (signal: AbortSignal): Promise<Response> => {
    const answer = await fetch(address, {
      credentials: 'omit',
      referrerPolicy: 'no-referrer',
      redirect: 'error',
      cache: 'no-store',
      signal,
    });
    // Nothing more of it is read then.
    if (!answer.ok || !PICTURE.test(answer.headers.get('Content-Type') ?? '')) throw new Error('This link does not open a shared picture.');
    if (Number(answer.headers.get('Content-Length')) > MOST_SHARED) throw tooLarge();
    return answer;
  };
  const { response, bytes } = await wholeAnswer({ ask, whenSilent: 'ask again' });
  if (bytes.length > MOST_SHARED) throw tooLarge();
  return new Blob([bytes], { type: response.headers.get('Content-Type')! });
}

const tooLarge = (): Error => new Error('Choose a picture smaller than 12 MB.');
