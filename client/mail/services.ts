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
  /** Loads the current folder afresh and shows it; shows its own failure. */
  loadMessages(): Promise<void>;
  /** Redraws the list with the messages that hold the filter. */
  renderMessages(filter?: string): void;
  /** Brings the page in line with the active mailbox. */
  renderMailbox(): void;
  mailboxSelectOptions(): HTMLOptionElement[];
  showMailboxChoice(): void;
  switchActiveMailbox(profile: string): Promise<void>;
  workAsHome(): void;
  workAs(profile: string): void;
  combinedMail(): boolean;
  /** Opens a message of the list; a peek leaves it unread. */
  openMessage(id: string, options?: { peek?: boolean }): Promise<void>;
  openSearchResultMessage(id: string, profile: string): Promise<void>;
  openMessageFromLaunch(params: URLSearchParams): Promise<void>;
  closeOpenMessage(): void;
  setReaderFullSize(on: boolean): void;
  loadExternalMailAccounts?(): Promise<void>;
  loadAccountDeletion?(): Promise<void>;
  /** Opens the panel that holds the ways to other messengers, or closes it. */
  toggleConnectTools?(expand?: boolean): void;
  connectMessageAlerts?(options?: { ask?: boolean }): Promise<boolean>;
}

declare module '../page/services.ts' {
  interface Services {
    mail: MailServices;
  }
}
