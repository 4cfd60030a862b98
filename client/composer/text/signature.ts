// The signature below a message: that of the mailbox it is written as.

import { withKeptMeaning } from '#mail/rules/kept-meaning.ts';
import type { Mailbox } from '#mail/rules/records.ts';
import { restrictedMarkup } from '#page/drawing/restricted-markup.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { ARTWORK_CONTENT_ID, STANDARD_ARTWORK, signatureHtml } from '#signature/rules/block.ts';
import { normalizedDraft, type SignatureDraft, signaturePlain } from '#signature/rules/draft.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, noteEdit, shownMessage } from '../message.ts';
import type { ComposePayload } from '../rules/records.ts';
import { cleanHtml } from './clean-html.ts';
import { readPlainText } from './plain-text.ts';
import { withoutStep } from './text-history.ts';

const MAILED_ARTWORK = `cid:${ARTWORK_CONTENT_ID}`;

const mailboxOf = ({ profile }: ComposeMessage): Mailbox | undefined => state.mailboxes.find(({ id }) => id === profile);

const liveOf = ({ profile }: ComposeMessage) => services.signature?.liveSignature(profile);

const draftOf = ({ mailbox, displayName }: Mailbox, signature: Partial<SignatureDraft>): SignatureDraft =>
  normalizedDraft(signature, { name: state.identity?.name || displayName, email: mailbox }, restrictedMarkup);

/** What the mailbox's signature put into the block. Where the block differs from it, somebody wrote in it for this message alone. */
let given = '';
let source = '';

/** While it is laid out beside the message, the message shows each change. */
export function renderComposeSignature(message: ComposeMessage | undefined = shownMessage(), { isNew = true } = {}): void {
  const mailbox = message && mailboxOf(message);
  const live = message && liveOf(message);
  const signature = live ?? mailbox?.signature;
  const block = $('#composeSignature');
  const html = mailbox && signature ? signatureHtml(draftOf(mailbox, signature)) : '';
  if (isNew || html !== source) {
    withoutStep(() => {
      block.innerHTML = html;
    });
    source = html;
    given = block.innerHTML;
  }
  block.hidden = !signature;
  if (signature) block.dataset.signatureSource = live ? 'live' : 'saved';
  else delete block.dataset.signatureSource;
}

/** Another window can ask for it at any time: what was written in the signature stays unless that itself has changed. */
export function showSignatureAgain({ changed = false } = {}): void {
  renderComposeSignature(shownMessage(), { isNew: changed });
  if (changed) noteEdit();
}

type SentSignature = Pick<ComposePayload, 'signatureHtml' | 'signaturePlain' | 'signatureRemoved' | 'ownSignature'>;

/** A message carries the signature that it shows, in the form for mails, unless it was changed in the message itself. */
export function writtenSignature(message: ComposeMessage): SentSignature {
  const block = $('#composeSignature');
  const shown = readPlainText(block);
  const signatureRemoved = !!block.hidden || !shown;
  const mailbox = mailboxOf(message);
  const isOwn = !block.hidden && block.innerHTML !== given;
  // What the message shows of one that is being laid out goes with it, saved or not.
  const signature = liveOf(message) ?? mailbox?.signature;
  if (isOwn || !mailbox || !signature) {
    const whole = block.innerHTML.replaceAll(`src="${STANDARD_ARTWORK}"`, `src="${MAILED_ARTWORK}"`);
    return { signatureHtml: withKeptMeaning(whole), signaturePlain: shown, signatureRemoved, ...(isOwn && { ownSignature: true }) };
  }
  const draft = draftOf(mailbox, signature);
  return { signatureHtml: signatureHtml(draft, true), signaturePlain: signaturePlain(draft), signatureRemoved };
}

/** Shows what a draft kept of a signature that was changed in it. */
export function showOwnSignature(html: string): void {
  const content = cleanHtml(html.replaceAll(`src="${MAILED_ARTWORK}"`, `src="${STANDARD_ARTWORK}"`));
  withoutStep(() => $('#composeSignature').replaceChildren(content));
}
