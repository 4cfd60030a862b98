import type { MailAttachment } from '#mail/rules/records.ts';

/** An attachment with the message and mailbox it belongs to: a viewer stays open while other mail is read. */
export interface ReceivedAttachment extends MailAttachment {
  message: string;
  profile: string;
}

/** Where its bytes are; the preview is for showing, the other for saving. */
export function attachmentUrl(item: ReceivedAttachment, preview = false): string {
  const address = `${addressOf(item)}?profile=${encodeURIComponent(item.profile)}`;
  return preview ? `${address}&preview=1` : address;
}

/** A picture of a PDF's first page. */
export const firstPageUrl = (item: ReceivedAttachment): string => `${addressOf(item)}/page?profile=${encodeURIComponent(item.profile)}`;

const addressOf = ({ message, id }: ReceivedAttachment): string =>
  `/api/mail/${encodeURIComponent(message)}/attachments/${encodeURIComponent(id)}`;
