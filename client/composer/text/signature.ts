// The signature below a message: that of the mailbox it is written as.
import { state } from '#page/state.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, shownMessage } from '../message.ts';
import { cleanHtml } from './clean-html.ts';

export function renderComposeSignature(message: ComposeMessage | undefined = shownMessage()): void {
  const signature = state.mailboxes.find(({ id }) => id === message?.profile)?.signature;
  $('#composeSignature').replaceChildren(cleanHtml(signature?.html ?? ''));
  $('#composeSignature').hidden = !signature;
}
