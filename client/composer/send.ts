// Sends messages, one after the other. A send goes on when the composer is closed or shows another message, and always ends with words:
// in the composer while it shows the message, else in a notice; what was not sent is kept as a draft.
import { api } from '#page/api.ts';
import { mailConfirmation } from '#page/page-settings.ts';
import { pause } from '#page/pause.ts';
import { waitOrOnline } from '#page/retry.ts';
import { finishSent, finishUnsent, refreshList } from './close.ts';
import { $ } from './dom.ts';
import { endSaves, saveDraft } from './drafts.ts';
import { recipientHistoryKey, rememberRecipients } from './history.ts';
import { type ComposeMessage, isShown, shownMessage } from './message.ts';
import { composeNotice } from './notice.ts';
import { confirmComposeRecipients } from './recipients.ts';
import { payloadText } from './rules/payload-text.ts';
import { type PieceSender, pieceSender } from './rules/pieces.ts';
import { entriesOf } from './rules/recipients.ts';
import type { ComposePayload, SendRequest } from './rules/records.ts';
import { DELIVERY_UNCONFIRMED, type Judgement, judgeSend } from './rules/send-answer.ts';
import { showSending } from './send-button.ts';
import { type Written, withQuote, writtenMessage } from './written.ts';

/** Each message goes on where its last send stopped. */
const senders = new WeakMap<ComposeMessage, PieceSender>();
function senderOf(message: ComposeMessage): PieceSender {
  const sender = senders.get(message) ?? pieceSender({ api, wait: waitOrOnline });
  senders.set(message, sender);
  return sender;
}

const CLEANING = 1000;

/** What is on its way. */
const underWay = new Map<ComposeMessage, Written>();

/** The page goes before these have arrived: better a draft too many than a message too few. */
export function keepUnsent(): void {
  for (const [message, written] of underWay) void saveDraft(message, written);
}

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
  if (!subject.trim()) {
    $('#composeSubject').focus();
    throw new Error('Enter a subject before sending.');
  }
  if (!body && attachments.length === 0 && !bodyHtml.includes('<img')) {
    $('#composeBodyEditor').focus();
    throw new Error('Enter your message before sending.');
  }
  return written;
}

async function send(message: ComposeMessage, written: Written): Promise<void> {
  message.sending = 'running';
  if (isShown(message)) composeNotice('Sending…');
  await endSaves(message);
  underWay.set(message, written);
  const judgement = await deliver(message, written);
  underWay.delete(message);
  if (judgement.done) {
    message.sending = 'done';
    // The lists that are loaded now show the draft no more; nobody waits long for that.
    await Promise.race([cleanUp(message, written), pause(CLEANING)]);
    refreshList('sent', 'outbox', 'drafts');
    finishSent(message, judgement.notice);
    return;
  }
  message.sending = judgement.unconfirmed ? 'unconfirmed' : 'no';
  if (!isShown(message)) return finishUnsent(message, written, judgement.reason);
  showSending(message);
  composeNotice(judgement.reason, true);
}

async function deliver(message: ComposeMessage, written: Written): Promise<Judgement> {
  try {
    const send = (payload: ComposePayload) =>
      senderOf(message).sendInPieces(payloadText<ComposePayload & SendRequest>({ ...payload, confirmation_phrase: mailConfirmation }));
    return judgeSend(await withQuote(written, send));
  } catch (failure) {
    return { done: false, reason: (failure as Error).message };
  }
}

/** A sent message needs no draft any more, and its recipients are remembered. */
async function cleanUp({ draft }: ComposeMessage, { fields: { profile, to, cc, bcc } }: Written): Promise<void> {
  const people = [to, cc, bcc].flatMap(entriesOf).map((address) => ({ address }));
  rememberRecipients(people, recipientHistoryKey(profile));
  if (!draft) return;
  const address = `/api/mail/draft/${encodeURIComponent(draft.id)}?${new URLSearchParams({ profile: draft.profile })}`;
  await api(address, { method: 'DELETE', signal: AbortSignal.timeout(10_000), keepalive: true }).catch(() => {});
}
