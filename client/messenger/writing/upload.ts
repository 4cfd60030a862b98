import { base64Blob } from '#page/files/file-data.ts';
import { sendFile } from '#page/sending/send-file.ts';
import { chatPlace } from '../place.ts';
import type { MediaAnswer, PostedAttachment } from '../rules/records.ts';
import type { UploadItem } from '../services.ts';

/** Puts each file on the server once, as the bytes it is. Rejects as a whole when one is refused. */
export function upload(
  items: readonly UploadItem[],
  where: { profile: string; target: string } = chatPlace(),
): Promise<PostedAttachment[]> {
  const { profile, target } = where;
  return Promise.all(
    items.map(async ({ name, file, contentBase64 = '', type, contentType, duration }) => {
      const kind = type || contentType || 'application/octet-stream';
      const address = `/api/messages/media?${new URLSearchParams({ profile, target, name })}`;
      const body = file ?? base64Blob({ contentBase64, type: kind });
      const { media } = await sendFile<MediaAnswer>(address, body, { method: 'POST', type: kind, otherwise: 'The file could not be sent' });
      return { media, name, ...(duration !== undefined && { voice: true, duration }) };
    }),
  );
}
