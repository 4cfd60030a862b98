import type { MailAddress, MailSummary } from '#mail/rules/records.ts';
import type { DraftAction } from '#page/rules/zunt-draft.ts';
import type { ComposeAttachment, ComposeMode } from './rules/records.ts';

export type * from './rules/records.ts';

/** What another feature puts into a new message. */
export interface MessageFilling {
  /** The mailbox that it is written as, where that is not the one chosen on the page. */
  profile?: string;
  /** Addresses, parted by ";", "," or line ends. */
  to?: string;
  subject?: string;
  /** Plain text: paragraphs at empty lines. */
  text?: string;
  /** Pictures, PDFs and films stand in the text; any other file is a card below it. */
  files?: readonly File[];
  /** Stands in place of `text`: paragraphs, in which a picture may stand for an attached file. */
  content?: readonly Node[];
  /** The files that those pictures stand for. */
  embedded?: readonly ComposeAttachment[];
  /** Files that are cards, pictures too. */
  cards?: readonly File[];
}

export interface ComposerServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Opens the composer in the page. What was being written is kept as a draft first. */
  openCompose(mode: ComposeMode): Promise<void>;
  /** The same for a new message that another feature has begun. */
  composeWith(filling: MessageFilling): Promise<void>;
  /** Adds to the message that the composer shows, and brings it to the front. */
  fillCompose(filling: MessageFilling): Promise<void>;
  /** Opens a draft that the server keeps; shows its own failure. */
  openServerDraft(id: string): Promise<void>;
  /** The composer shows a message in this page. */
  isOpen(): boolean;
  /** One step back: keeps the draft, then closes the composer or its window. */
  backFromCompose(): Promise<void>;
  /** The subject and the text being written, for other ways to send them. */
  writtenText(): { subject: string; text: string };
  /** The subject and the markup being written, for the assistant. */
  draft(): { subject: string; bodyHtml: string };
  /** Puts the assistant's proposal in their place, to be looked at; shows its own failure. False, and nothing changes, when another message is shown by now. */
  applyProposal(proposal: { subject?: string; bodyHtml: string }): Promise<boolean>;
  /** Remembers whom listed messages are from and to, to suggest them later. */
  rememberMessageRecipients?(messages: readonly MailSummary[]): void;
  /** Remembers people who were written to. */
  rememberRecipients?(people: readonly MailAddress[]): void;
  /** Asks the assistant for a text; rejects with the server's refusal. */
  requestZuntDraft(action: DraftAction, prompt: string, context?: string): Promise<{ text?: string }>;
  /** The mailbox that the shown message is written as. */
  writesAs(): string | undefined;
  /** Shows the signature of the message's mailbox, as it is being laid out or as it is saved; `changed` when another will be sent. */
  renderComposeSignature(what?: { changed?: boolean }): void;
  /** Moves the composer's window aside, where it stays wide enough to write in. Without a width it may go back. */
  makeRoom(left: number, width?: number): void;
}

declare module '#page/services.ts' {
  interface Services {
    composer: ComposerServices;
  }
}
