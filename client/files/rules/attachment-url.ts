import type { MailAttachment } from '#mail/rules/records.ts';

/** An attachment with the message and mailbox it belongs to: a viewer stays open while other mail is read. */
export interface ReceivedAttachment extends MailAttachment {
  message: string;
  profile: string;
}

/** Where its bytes are; the preview is for showing, the other for saving. */
export function attachmentUrl({ message, id, profile }: ReceivedAttachment, preview = false): string {
  const address = `/api/mail/${encodeURIComponent(message)}/attachments/${encodeURIComponent(id)}?profile=${encodeURIComponent(profile)}`;
  return preview ? `${address}&preview=1` : address;
}
