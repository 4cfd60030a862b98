// A message as the composer sends it, read field by field, and as it is filed.
import { randomUUID } from 'node:crypto';
import { CONTENT_UNAVAILABLE, nameOfFile } from '#composer/rules/kept-contents.ts';
import { addressesIn } from '#composer/rules/recipients.ts';
import type { ComposePayload } from '#composer/rules/records.ts';
import { refuse } from '../base/refusal.ts';
import { flag, list, optional, record, text, textUpTo } from '../base/requests/fields.ts';
import type { KeptAttachment, NewAttachment } from '../mail/store.ts';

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
  answers: optional(text),
  signatureHtml: text,
  signaturePlain: text,
  signatureRemoved: flag,
  ownSignature: optional(flag),
  attachments: list(record({ name: textUpTo(1000), contentBase64: text, contentType: textUpTo(200) })),
  encrypted: flag,
  fromAddress: text,
};
export type WrittenMessage = ComposePayload;

export const people = (addresses: string) => addressesIn(addresses).map((address) => ({ address }));

const MEGABYTE = 1024 * 1024;

const sizeOf = (file: NewAttachment | KeptAttachment): number => ('bytes' in file ? file.bytes.length : file.size);

/** A file whose bytes lie here already; one that has just arrived is told when it is named. */
type FoundFile = Pick<KeptAttachment, 'digest' | 'size' | 'keep'>;
export type FindFile = (name: string) => FoundFile | undefined;

/** `kept` finds what the client only names, because a draft has it. */
export function filesOf({ attachments }: WrittenMessage, kept: FindFile = () => undefined): (NewAttachment | KeptAttachment)[] {
  const files = attachments.map(({ name, contentBase64, contentType }) => {
    const known = nameOfFile(contentBase64);
    const content = known === undefined ? { bytes: Buffer.from(contentBase64, 'base64') } : (kept(known) ?? refuseUnknown());
    return { name, contentType: contentType || 'application/octet-stream', ...content };
  });
  const sizes = files.map(sizeOf);
  const together = sizes.reduce((sum, size) => sum + size, 0);
  if (files.length > 20 || Math.max(0, ...sizes) > 50 * MEGABYTE || together > 200 * MEGABYTE) {
    refuse(413, 'Select up to 20 attachments, maximum 50 MB each and 200 MB combined');
  }
  return files;
}

/** The client sends the whole message then. */
export const refuseUnknown = (): never => refuse(422, 'A part of this message is no longer here.', { code: CONTENT_UNAVAILABLE });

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
