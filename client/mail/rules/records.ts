// What the server says about mailboxes and their mail.
import type { SignatureDraft } from '#signature/rules/draft.ts';
import type { MailFolder } from './folders.ts';

export interface MailAddress {
  name?: string;
  address: string;
}

export interface Mailbox {
  id: string;
  /** Its own e-mail address. */
  mailbox: string;
  displayName: string;
  senderAddress?: string;
  /** What it can send from besides, paused ones left out. */
  linkedAddresses?: string[];
  /** Somebody else's own, which this person may read. */
  isOthers?: boolean;
  domain: string;
  alias?: string;
  defaultLetterTemplateId?: string;
  /** What stands below its messages. */
  signature?: Partial<SignatureDraft>;
  businessLogo?: string;
  businessLogoDescription?: string;
}

/** One message of a list. */
export interface MailSummary {
  id: string;
  subject: string;
  preview: string;
  from?: MailAddress;
  to: MailAddress[];
  cc: MailAddress[];
  bcc: MailAddress[];
  replyTo?: MailAddress[];
  receivedAt: string;
  sentAt: string;
  isRead: boolean;
  hasAttachments: boolean;
  conversationId?: string;
  importance: string;
  /** It is still being written. */
  isDraft?: boolean;
  /** For whom it waits in the Outbox, where others have it. */
  waitsFor?: MailAddress[];
  /** Why it has not left yet, in the Outbox. */
  waits?: string;
  /** The mailbox whose list held it. */
  profile?: string;
  mailbox?: string;
}

export interface MailListAnswer {
  messages?: MailSummary[];
  /** How many messages the whole folder holds, and how many of them are unread. */
  total?: number;
  unread?: number;
  /** The mailbox's number of changes by then. */
  changes?: number;
  /** The server is still filling its copy of the folder. */
  incomplete?: boolean;
}

export interface MailMoveAnswer {
  /** Where the message lies now; none when it was deleted for good. */
  folder?: MailFolder;
}

/** By mailbox: a number that each change of its mail raises. */
export interface MailChangesAnswer {
  changes?: Record<string, number>;
}

export interface MailAttachment {
  id: string;
  name: string;
  size: number;
  contentType: string;
  /** A picture that stands in the text. */
  isInline: boolean;
}

/** A whole message. */
export interface MailMessage extends MailSummary {
  body: { contentType: string; content: string };
  /** Pictures of the text as data addresses, by content id. */
  inlineImages: Record<string, string>;
  attachments: MailAttachment[];
}
