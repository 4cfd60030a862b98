// Pictures on their way behind the chats: from the device, from the person's own cloud files, or from a link that somebody shared.

const MOST_SHARED = 12 * 1024 * 1024;

/** A picture file as a JPEG data address, made smaller where it is larger than `maxSide` pixels, on white where it lets light through. */
export async function pictureData(file: Blob, maxSide = 1400): Promise<string> {
  const address = URL.createObjectURL(file);
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode().catch(() => {
      throw new Error('This picture could not be opened.');
    });
    const { naturalWidth, naturalHeight } = picture;
    const scale = Math.min(1, maxSide / Math.max(naturalWidth, naturalHeight));
    const surface = document.createElement('canvas');
    surface.width = Math.max(1, Math.round(naturalWidth * scale));
    surface.height = Math.max(1, Math.round(naturalHeight * scale));
    const context = surface.getContext('2d')!;
    context.fillStyle = '#fff';
    context.fillRect(0, 0, surface.width, surface.height);
    context.drawImage(picture, 0, 0, surface.width, surface.height);
    return surface.toDataURL('image/jpeg', 0.82);
  } finally {
    URL.revokeObjectURL(address);
  }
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
