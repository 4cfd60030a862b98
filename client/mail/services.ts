import type { IconName } from '#ui/icon-names.ts';
import type { MailFolder } from './rules/folders.ts';
import type { MailMessage, MailSummary } from './rules/records.ts';

export type * from './rules/records.ts';

declare module '#page/state.ts' {
  interface RoomStates {
    mail: {
      folder: MailFolder;
      /** The list shown. A new list takes its place; it is never changed itself. */
      messages: MailSummary[];
      /** The open message: its summary while it loads, then the whole message. */
      selected?: MailSummary | MailMessage;
      /** The ticked messages. */
      selectedIds: Set<string>;
      /** A full page came back, so there may be more. */
      moreMail?: boolean;
      threadRequest: number;
      /** The mailbox's cards of the card suite. */
      businessCards: BusinessCard[];
    };
  }
}

export interface BusinessCard {
  id: string;
  name: string;
  /** The address of the card's page. */
  view: string;
  /** Another design has another stamp. */
  savedAt: string;
}

/** What the mail offers at the pointer, to whoever shows such lists. */
export interface PointerTools {
  /** Where it can be asked for. */
  area: HTMLElement;
  list: HTMLElement;
  /** Offers what can be done with the message at this place. */
  prepare(target: Element): void;
}

export interface MailServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Loads the current folder afresh and shows it; shows its own failure. */
  loadMessages(): Promise<void>;
  /** Redraws the list with the messages that hold the filter: the search field's text unless another is given. */
  renderMessages(filter?: string): void;
  /** Says in the list's place why there is none. */
  showNoList(title: string, reason: string, symbol: IconName, count: string): void;
  /** The list's place says why there is none. */
  hasNoList(): boolean;
  /** Brings the page in line with the active mailbox. */
  renderMailbox(): void;
  mailboxSelectOptions(): HTMLOptionElement[];
  showMailboxChoice(): void;
  /** While a message is written no other mailbox can be chosen. */
  holdMailboxChoice(held: boolean): void;
  switchActiveMailbox(profile: string): Promise<void>;
  /** In the combined list: works as the mailbox that the person chose, unless a composer is open. */
  workAsHome(): void;
  /** In the combined list: works as a mailbox. */
  workAs(profile: string): void;
  /** In the combined list: works as the open message's mailbox, else as the one chosen. */
  workAsShown(): void;
  /** The list shows all mailboxes together. */
  combinedMail(): boolean;
  /** Opens a message of the list; a peek leaves it unread. */
  openMessage(id: string, options?: { peek?: boolean }): Promise<void>;
  openSearchResultMessage(id: string, profile: string): Promise<void>;
  openMessageFromLaunch(params: URLSearchParams): Promise<void>;
  /** The addresses, beside the person's own and the answered ones, that an answer to all goes to. */
  othersInMessage(message: MailSummary, answered?: readonly string[]): string[];
  /** What a message says, as plain text. */
  plainBody(message: MailMessage): string;
  closeOpenMessage(): void;
  /** Deletes a message of the list without opening it. */
  deleteListed(id: string): Promise<void>;
  setReaderFullSize(on: boolean): void;
  /** Lets the composer's buttons take part in the highlight of the mail's action buttons. */
  bindComposerActionGlass(dialog: HTMLElement): void;
  /** Keeps the open message as a PDF, here and in the file store. */
  saveMessageAsPdf?(): Promise<void>;
  /** Shows the active mailbox's logo where the address book shows it. */
  renderBusinessIdentity(): void;
  /** Loads the business cards of the active mailbox. */
  loadBusinessCards(): Promise<void>;
  /** Asked for once. */
  pointerTools(): Promise<PointerTools>;
  /** Offers to send one's card to the contact in the editor, as far as there are ways to reach them. */
  renderContactSendCard(): void;
  /** Lists the addresses that the active mailbox can also send from; fails in silence. */
  loadExternalMailAccounts?(): Promise<void>;
  /** Opens the window that links another address. */
  addExternalMailAccount?(): Promise<void>;
  /** The same list for the mailbox in the contact editor; empty without an id. */
  loadLinkedAddressesForEditor?(profile: string): Promise<void>;
  loadAccountDeletion(): Promise<void>;
  /** Lets this device tell of new messages while no page is open. Only a press of the person's may `ask` for the permission. */
  connectMessageAlerts(options?: { ask?: boolean }): Promise<boolean>;
}

declare module '#page/window-channel.ts' {
  interface WindowNews {
    /** Mail was sent, or the message `gone` has left its folder. */
    'mail-changed': { gone?: string };
  }
}

declare module '#page/services.ts' {
  interface Services {
    mail: MailServices;
  }
}
