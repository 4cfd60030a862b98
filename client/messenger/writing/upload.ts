import { askServer } from '#page/ask-server.ts';
import { base64Blob } from '#page/file-data.ts';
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
      const { media } = await askServer<MediaAnswer>(`/api/messages/media?${new URLSearchParams({ profile, target, name })}`, {
        method: 'POST',
        headers: { 'Content-Type': kind },
        body: file ?? base64Blob({ contentBase64, type: kind }),
        otherwise: 'The file could not be sent',
      });
      return { media, name, ...(duration !== undefined && { voice: true, duration }) };
    }),
  );
}
