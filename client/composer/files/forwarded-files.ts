// The files of a forwarded message travel on with it: all of them, or none.
import type { MailMessage } from '#mail/services.ts';
import { fetchFile } from '#page/asking/fetch-file.ts';
import { fileBase64 } from '#page/files/file-data.ts';
import { retry } from '#page/waiting/retry.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown } from '../message.ts';
import { exceedsLimits } from '../rules/attachment-limits.ts';
import { forwardedFile } from '../rules/kept-contents.ts';
import type { ComposeAttachment } from '../rules/records.ts';
import { renderComposeAttachmentList } from './cards.ts';
import { bringFiles } from './coming-files.ts';

const TOO_LARGE = 'Forwarded attachments exceed the 20-file, 50 MB each or 200 MB combined limit';

const WAITS = [1000, 2000, 5000, 10_000];

export async function loadForwardedAttachments(message: ComposeMessage, forwarded: MailMessage): Promise<void> {
  const files = (forwarded.attachments ?? []).filter(({ isInline }) => !isInline);
  if (files.length === 0) return;
  if (exceedsLimits(files)) throw new Error(TOO_LARGE);
  const profile = forwarded.profile ?? message.profile;
  $('#composeAttachments').disabled = true;
  message.forwarded = files.map(({ id, name, contentType }) => ({ name, contentType, contentBase64: forwardedFile(id) }));
  await bringFiles(message, async () => {
    try {
      const items = await Promise.all(
        files.map(async ({ id, name, contentType }): Promise<ComposeAttachment> => {
          const path = [forwarded.id, 'attachments', id].map(encodeURIComponent).join('/');
          const address = `/api/mail/${path}?${new URLSearchParams({ profile })}`;
          const bytes = await retry(() => fetchFile(address, { cache: 'no-store' }), { waits: WAITS }).catch(() => {
            throw new Error(`Could not forward ${name}`);
          });
          const type = contentType || 'application/octet-stream';
          return { name, size: bytes.length, type, contentType: type, contentBase64: await fileBase64(new File([bytes], name)) };
        }),
      );
      // What was dropped or pasted meanwhile stays.
      message.attachments = [...items, ...message.attachments];
      renderComposeAttachmentList(message);
    } finally {
      message.forwarded = undefined;
      if (isShown(message)) $('#composeAttachments').disabled = false;
    }
  });
}
