// The record of one message being written. Whatever takes longer than a turn (a save, a send, files on their way) holds on to the
// record that it began with, so that it never meets another message that the composer shows by then.
import type { ComposeAttachment } from './rules/records.ts';

/** The quoted message, with its markup as it was put into the composer: unchanged, the server can fill it in by itself. */
export interface RememberedQuote {
  id: string;
  profile: string;
  html: string;
}

export interface ComposeMessage {
  /** The mailbox that it is written as. Only the composer's own choice of the sender changes it. */
  profile: string;
  /** Its draft on the server; empty before the first save. */
  draftId: string;
  quote?: RememberedQuote;
  /** Every file that travels with it, in order. A new list takes the place of the old one; the list itself never changes. */
  attachments: readonly ComposeAttachment[];
  /** The files of a forwarded message are on their way. It is not sent before they are there. */
  fetchingFiles: boolean;
  /** `unconfirmed`: delivered, but not recorded for good, so that it must not be sent again. */
  sending: 'no' | 'waiting' | 'running' | 'done' | 'unconfirmed';
}

let open: ComposeMessage | undefined;

/** The message that the composer shows; none while it is closed. */
export const openMessage = (): ComposeMessage | undefined => open;
export const isOpen = (message: ComposeMessage): boolean => open === message;

export function beginMessage(profile: string): ComposeMessage {
  open = { profile, draftId: '', attachments: [], fetchingFiles: false, sending: 'no' };
  return open;
}

export function endMessage(): void {
  open = undefined;
}
