// The record of one message being written. Whatever takes longer than a turn (a save, a send, files on their way) holds on to the
// record that it began with, so that it never meets another message that the composer shows by then.
import { newId } from '#page/rules/new-id.ts';
import { endAsking } from './notice.ts';
import type { ContentNames } from './rules/kept-contents.ts';
import type { ComposeAttachment, SentAttachment } from './rules/records.ts';

/** The quoted message, with its markup as it was put into the composer: unchanged, the server can fill it in by itself. */
interface RememberedQuote {
  id: string;
  profile: string;
  html: string;
}

export interface ComposeMessage {
  /** Names it to the server through all its saves, so that no lost answer gives it a second draft. */
  readonly id: string;
  /** The mailbox that it is written as. Only the composer's own choice of the sender changes it. */
  profile: string;
  /** Its draft on the server, and the mailbox that holds it; none before the first save. */
  draft?: { id: string; profile: string; version: string };
  /** Its writer knows that somebody else has sent the draft that it was opened from, with other words. */
  knowsSent?: boolean;
  /** What the server has of its files and pictures. */
  kept?: ContentNames;
  quote?: RememberedQuote;
  /** The message that it answers or forwards. */
  answers?: string;
  /** The address that it comes from, where its mailbox has several; none until that is known. */
  fromAddress?: string;
  /** Which of its mailbox's addresses the answered message was for: the answer comes from there, unless one was chosen for all. */
  writtenTo?: string;
  /** Every file that travels with it, in order. A new list takes the place of the old one; the list itself never changes. */
  attachments: readonly ComposeAttachment[];
  /** The files of a forwarded message, while they are on their way. A draft has them from the start. */
  forwarded?: readonly SentAttachment[];
  /** What brings files into it just now. It is not sent before they are there. */
  readonly comingFiles: Set<Promise<void>>;
  /** `unconfirmed`: delivered, but not recorded for good, so that it must not be sent again. */
  sending: 'no' | 'waiting' | 'running' | 'done' | 'unconfirmed';
  /** Ends with the send that is under way. */
  sent?: Promise<unknown>;
  /** Counts what the person did to it, and how much of that the server has. */
  edits: number;
  savedEdits: number;
}

let shown: ComposeMessage | undefined;

/** The message that the composer shows; none while it is closed. */
export const shownMessage = (): ComposeMessage | undefined => shown;
export const isShown = (message: ComposeMessage): boolean => shown === message;

export const newMessage = (profile: string): ComposeMessage => ({
  id: newId(),
  profile,
  attachments: [],
  comingFiles: new Set(),
  sending: 'no',
  edits: 0,
  savedEdits: 0,
});

/** The composer shows this message from now on, or none. */
export function showMessage(message: ComposeMessage | undefined): void {
  shown = message;
}

let follow: ((message: ComposeMessage, isSettled: boolean) => void) | undefined;
/** Tells of every change of the message that the composer shows, and when it need not wait for anything any more. */
export function followEdits(changed: typeof follow): void {
  follow = changed;
}

/** Whatever changes the message on the person's behalf says so. */
export function noteEdit(message: ComposeMessage | undefined = shown): void {
  if (!message) return;
  message.edits += 1;
  if (!isShown(message)) return;
  endAsking();
  follow?.(message, false);
}

/** Its files are in it, or it could not be sent: what the server doesn't have of it is saved at once. */
export function noteSettled(message: ComposeMessage): void {
  if (isShown(message) && hasUnsavedEdits(message) && message.comingFiles.size === 0) follow?.(message, true);
}

export const hasUnsavedEdits = ({ edits, savedEdits }: ComposeMessage): boolean => edits > savedEdits;
