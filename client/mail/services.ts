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
  domain: string;
  alias?: string;
  defaultLetterTemplateId?: string;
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
  /** The mailbox whose list held it. */
  profile?: string;
  mailbox?: string;
}

declare module '../core/state.ts' {
  interface State {
    mailboxes: Mailbox[];
    folder: string;
    messages: MailSummary[];
    selected?: MailSummary;
    selectedIds: Set<string>;
    moreMail?: boolean;
    threadRequest: number;
  }
}

export interface MailServices {
  loadMessages(): Promise<void>;
}

declare module '../page/services.ts' {
  interface Services {
    mail: MailServices;
  }
}
