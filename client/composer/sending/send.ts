// Sends messages, one after the other. A send goes on when the composer is closed or shows another message, and always ends with words:
// in the composer while it shows the message, else in a notice; what was not sent is kept as a draft.
import { api } from '#page/asking/api.ts';
import { mailConfirmation, sealsMail } from '#page/page-settings.ts';
import { waitOrOnline } from '#page/waiting/retry.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { $ } from '../dom.ts';
import { type ComposeMessage, isShown, noteEdit, noteSettled, shownMessage } from '../message.ts';
import { askFor, composeNotice } from '../notice.ts';
import { recipientHistoryKey, rememberRecipients } from '../people/history.ts';
import { allRecipients, setAllRecipients } from '../people/recipients.ts';
import { usualSender } from '../people/sender.ts';
import { confirmComposeRecipients } from '../people/typed-recipients.ts';
import { CONTENT_UNAVAILABLE, withNames } from '../rules/kept-contents.ts';
import { payloadText } from '../rules/payload-text.ts';
import { type PieceSender, pieceSender } from '../rules/pieces.ts';
import { entriesOf } from '../rules/recipients.ts';
import type { ComposePayload, SendRequest, SendResult } from '../rules/records.ts';
import { CANNOT_SEAL, DELIVERY_UNCONFIRMED, DRAFT_SENT, type Judgement, judgeSend, withoutReached } from '../rules/send-answer.ts';
import { finishSent, finishUnsent, refreshList } from './close.ts';
import { forgetCopy } from './device-copies.ts';
import { endSaves, OUTLIVES_PAGE, saveAtEnd, sizeOf, standFor } from './drafts.ts';
import { showSending } from './send-button.ts';
import { type Written, withQuote, writtenMessage } from './written.ts';

/** Each message goes on where its last send stopped. */
const senders = new WeakMap<ComposeMessage, PieceSender>();
function senderOf(message: ComposeMessage): PieceSender {
  const sender = senders.get(message) ?? pieceSender({ api, wait: waitOrOnline });
  senders.set(message, sender);
  return sender;
}

/** What is on its way. */
const underWay = new Map<ComposeMessage, Written>();

/** Should the page go before these have arrived, a draft stays of them. The server drops it when it has sent the message after all. */
unfinished({
  keep() {
    for (const [message, written] of underWay) saveAtEnd(message, written, true);
  },
  isAtRisk: () => underWay.size > 0,
});

/** The end of the send that was asked for last. They follow each other. */
let lastSend: Promise<unknown> | undefined;

/** The Send button. */
export async function sendCompose(): Promise<void> {
  const message = shownMessage();
  if (!message || message.sending === 'running' || message.sending === 'waiting') return;
  if (message.sending === 'unconfirmed') return composeNotice(DELIVERY_UNCONFIRMED, true);
  if (message.comingFiles.size > 0) return composeNotice('Wait until all forwarded attachments finish loading.', true);
  let written: Written;
  try {
    written = readyToSend(message);
  } catch (failure) {
    return composeNotice((failure as Error).message, true);
  }
  message.sending = lastSend ? 'waiting' : 'running';
  underWay.set(message, written);
  composeNotice(lastSend ? 'Another message is still being sent. This one goes next.' : 'Sending…');
  showSending(message);
  // The page's own close waits; that of the composer does not.
  const end = window.zuntWindowClose?.begin(document.createElement('div'));
  const sending = Promise.resolve(lastSend).then(() => send(message, written));
  lastSend = sending;
  message.sent = sending;
  await sending;
  message.sent = undefined;
  if (lastSend === sending) lastSend = undefined;
  end?.();
}

function readyToSend(message: ComposeMessage): Written {
  confirmComposeRecipients('composeTo', true);
  confirmComposeRecipients('composeCc');
  confirmComposeRecipients('composeBcc');
  const written = writtenMessage(message);
  const { subject, body, attachments, bodyHtml } = written.fields;
  if (!subject.trim()) askFor($('#composeSubject'), 'Enter a subject before sending.');
  if (!body && attachments.length === 0 && !bodyHtml.includes('<img'))
    askFor($('#composeBodyEditor'), 'Enter your message before sending.');
  if (written.fields.encrypted && !sealsMail) {
    $('#composeEncrypted').focus();
    throw new Error(CANNOT_SEAL);
  }
  return written;
}

async function send(message: ComposeMessage, written: Written): Promise<void> {
  message.sending = 'running';
  if (isShown(message)) composeNotice('Sending…');
  await endSaves(message);
  written.fields.fromAddress ||= message.fromAddress ?? (await usualSender(message));
  const judgement = await deliver(message, written);
  underWay.delete(message);
  if (judgement.done) {
    message.sending = 'done';
    forgetCopy(message);
    rememberThem(written);
    refreshList('sent', 'outbox', 'drafts');
    finishSent(message, judgement.notice);
    return;
  }
  message.sending = judgement.unconfirmed ? 'unconfirmed' : 'no';
  if (judgement.reached) leaveReached(message, written, judgement.reached);
  if (!isShown(message)) return finishUnsent(message, written, judgement.reason);
  showSending(message);
  composeNotice(judgement.reason, true);
  noteSettled(message);
}

/** Who has the message does not get it a second time with the next Send. */
function leaveReached(message: ComposeMessage, written: Written, reached: readonly string[]): void {
  if (isShown(message)) {
    setAllRecipients(withoutReached(allRecipients(), reached));
    noteEdit(message);
    return;
  }
  const { to, cc, bcc } = written.fields;
  const left = withoutReached({ to: entriesOf(to), cc: entriesOf(cc), bcc: entriesOf(bcc) }, reached);
  for (const field of ['to', 'cc', 'bcc'] as const) written.fields[field] = left[field].join('; ');
  message.edits += 1;
  written.edits = message.edits;
}

async function deliver(message: ComposeMessage, written: Written): Promise<Judgement> {
  const { id, draft, knowsSent = false } = message;
  const from = { draftId: draft?.id ?? '', draftVersion: draft?.version ?? '', knowsSent };
  const about = { message: id, ...from, confirmation_phrase: mailConfirmation };
  const send = async (payload: ComposePayload): Promise<SendResult> => {
    const { kept } = message;
    try {
      const text = payloadText<ComposePayload & SendRequest>({ ...(kept ? withNames(payload, kept) : payload), ...about });
      if (sizeOf(text) >= OUTLIVES_PAGE) standFor(message, written);
      return await senderOf(message).sendInPieces(text);
    } catch (failure) {
      if (!kept || (failure as { code?: string }).code !== CONTENT_UNAVAILABLE) throw failure;
      message.kept = undefined;
      return send(payload);
    }
  };
  try {
    return judgeSend(await withQuote(written, send));
  } catch (failure) {
    // From now on it is a message of its own.
    if ((failure as { code?: string }).code === DRAFT_SENT) Object.assign(message, { draft: undefined, knowsSent: true });
    return { done: false, reason: (failure as Error).message };
  }
}

function rememberThem({ fields: { profile, to, cc, bcc } }: Written): void {
  const people = [to, cc, bcc].flatMap(entriesOf).map((address) => ({ address }));
  rememberRecipients(people, recipientHistoryKey(profile));
}
