// A message as the composer sends it, read field by field, and as it is filed.
import { randomUUID } from 'node:crypto';
import { readRecipients } from '#composer/rules/recipients.ts';
import type { ComposePayload } from '#composer/rules/records.ts';
import { flag, list, optional, record, text, textUpTo } from '../base/fields.ts';
import { refuse } from '../base/refusal.ts';
import type { NewAttachment } from '../mail/store.ts';

export const messageFields = {
  profile: text,
  to: text,
  cc: text,
  bcc: text,
  subject: textUpTo(1000),
  body: text,
  bodyHtml: text,
  forwardedHtml: text,
  quote: optional(text),
  signatureHtml: text,
  signaturePlain: text,
  signatureRemoved: flag,
  attachments: list(record({ name: textUpTo(1000), contentBase64: text, contentType: textUpTo(200) })),
  encrypted: flag,
  fromAddress: text,
};
export type WrittenMessage = ComposePayload;

export const people = (addresses: string) => readRecipients(addresses).chips.map((address) => ({ address }));

const MEGABYTE = 1024 * 1024;

export function filesOf({ attachments }: WrittenMessage): NewAttachment[] {
  const files = attachments.map(({ name, contentBase64, contentType }) => ({
    name,
    contentType: contentType || 'application/octet-stream',
    bytes: Buffer.from(contentBase64, 'base64'),
  }));
  const sizes = files.map(({ bytes }) => bytes.length);
  const together = sizes.reduce((sum, size) => sum + size, 0);
  if (files.length > 20 || Math.max(0, ...sizes) > 50 * MEGABYTE || together > 200 * MEGABYTE) {
    refuse(413, 'Select up to 20 attachments, maximum 50 MB each and 200 MB combined');
  }
  return files;
}

const INLINE_PICTURE = / src="data:(image\/[a-z]+);base64,([^"]+)"/gi;

/** Pictures that stand in sanitised text travel beside it. */
export function withPicturesBeside(html: string): { html: string; pictures: NewAttachment[] } {
  const pictures: NewAttachment[] = [];
  const named = html.replace(INLINE_PICTURE, (_, contentType: string, content: string) => {
    const contentId = `${randomUUID()}@picture`;
    const name = `picture-${pictures.length + 1}.${contentType.split('/')[1]}`;
    pictures.push({ name, contentType, bytes: Buffer.from(content, 'base64'), contentId });
    return ` src="cid:${contentId}"`;
  });
  return { html: named, pictures };
}
