// The signature below a message: that of the mailbox it is written as.

import type { Mailbox } from '#mail/rules/records.ts';
import { restrictedMarkup } from '#page/restricted-markup.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { signatureHtml } from '#signature/rules/block.ts';
import { normalizedDraft, type SignatureDraft, signaturePlain } from '#signature/rules/draft.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, noteEdit, shownMessage } from '../message.ts';
import { withoutStep } from './text-history.ts';

const mailboxOf = ({ profile }: ComposeMessage): Mailbox | undefined => state.mailboxes.find(({ id }) => id === profile);

const draftOf = ({ mailbox, displayName }: Mailbox, signature: Partial<SignatureDraft>): SignatureDraft =>
  normalizedDraft(signature, { name: state.identity?.name || displayName, email: mailbox }, restrictedMarkup);

/** While it is laid out beside the message, the message shows each change. */
export function renderComposeSignature(message: ComposeMessage | undefined = shownMessage()): void {
  const mailbox = message && mailboxOf(message);
  const live = message && services.signature?.liveSignature(message.profile);
  const signature = live ?? mailbox?.signature;
  const block = $('#composeSignature');
  withoutStep(() => {
    block.innerHTML = mailbox && signature ? signatureHtml(draftOf(mailbox, signature)) : '';
  });
  block.hidden = !signature;
  if (signature) block.dataset.signatureSource = live ? 'live' : 'saved';
  else delete block.dataset.signatureSource;
}

export function showSignatureAgain({ changed = false } = {}): void {
  renderComposeSignature();
  if (changed) noteEdit();
}

/** A message carries the signature that is saved, in the form for mails. */
export function savedSignature(message: ComposeMessage): { signatureHtml: string; signaturePlain: string } | undefined {
  const mailbox = mailboxOf(message);
  if (!mailbox?.signature) return undefined;
  const draft = draftOf(mailbox, mailbox.signature);
  return { signatureHtml: signatureHtml(draft, true), signaturePlain: signaturePlain(draft) };
}
