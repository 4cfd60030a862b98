// Draws the open message.

import { addressLine, formatDate, withoutTurns } from '#page/drawing/format.ts';
import { showAvatar } from '#page/people/avatar.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { printAlone } from '#windows/print-alone.ts';
import { $ } from './dom.ts';
import { bringsBack, deleteLabel, nameButton, selectedMessageIsInDeleted, spamAction } from './folder-actions.ts';
import { heldUpThePage } from './held-up.ts';
import { combinedMail } from './mailbox.ts';
import { showMessageFrame, wholeOnPaper } from './message-frame.ts';
import { isHtml, othersInMessage } from './message-text.ts';
import { showMessageWords } from './message-words.ts';
import { showReader } from './reader-pane.ts';
import type { MailMessage, MailSummary } from './rules/records.ts';
import { answeredAddresses, isOwnMail } from './rules/reply-addresses.ts';
import { state } from './state.ts';

printAlone({
  part: () => {
    const reader = $('#messageReader');
    const isCovered = !!document.querySelector('dialog[open]');
    return !isCovered && reader.checkVisibility() ? reader : undefined;
  },
  prepare: () => wholeOnPaper($('#messageBodyWrap'), $('.reader-head')!),
});

/** Shows a message. What it gives back ends once the cards of its attachments stand there. */
export function renderReader(message: MailMessage): Promise<void> | undefined {
  const { subject, from, receivedAt, sentAt } = message;
  const sender = withoutTurns(from?.name || from?.address);
  const date = receivedAt || sentAt;
  $('#messageSubject').textContent = subject;
  $('#messageTime').textContent = formatDate(date, true);
  $('#messageTime').dateTime = date;
  showAvatar($('#senderFace'), { name: withoutTurns(from?.name), address: from?.address });
  $('#senderName').textContent = sender || 'Unknown sender';
  $('#senderAddress').textContent = withoutTurns(from?.address);
  // Without a name the address stands in its place already.
  $('#senderAddress').hidden = !from?.name;
  $('#replyAllButton').hidden = !services.composer || othersInMessage(message, answeredAddresses(message, state.mailboxes)).length === 0;
  $('#blockSenderButton').hidden = isOwnMail(message, state.mailboxes);
  $('#starButton').classList.remove('active');
  $('#messageWaits').hidden = !message.waits;
  $('#messageWaits span')!.textContent = message.waits ?? '';
  showFolderActions();
  renderRecipientDetails(message);
  renderBody(message);
  showReader();
  return services.attachments?.renderAttachments(message);
}

/** A button that brings the message back stands beside the one that deletes it. */
function showFolderActions(): void {
  const { symbol, label } = spamAction(state.folder);
  const button = $('#spamButton');
  button.replaceChildren(icon(symbol), label);
  button.classList.toggle('button', bringsBack(state.folder));
  if (bringsBack(state.folder)) $('#deleteButton').before(button);
  else $('#readerMore').prepend(button);
  nameButton($('#deleteButton'), deleteLabel(selectedMessageIsInDeleted()));
}

function renderRecipientDetails({ from, to, cc, bcc, mailbox }: MailSummary): void {
  const people = [...(to ?? []), ...(cc ?? []), ...(bcc ?? [])];
  const isRecipient = people.some(({ address }) => address?.toLowerCase() === mailbox?.toLowerCase());
  const lines: [term: string, value: string | undefined][] = [
    ['From', from && addressLine([from])],
    ['To', addressLine(to)],
    ['Cc', addressLine(cc)],
    ['Bcc', addressLine(bcc)],
    // Says how a blind copy came here.
    ['Mailbox', combinedMail() && !isRecipient ? mailbox : undefined],
  ];
  $('#recipientDetails').replaceChildren(...lines.flatMap(([term, value]) => (value ? [h('dt', {}, term), h('dd', {}, value)] : [])));
}

function renderBody(message: MailMessage): void {
  const place = $('#messageBodyWrap');
  place.classList.remove('loading');
  if (isHtml(message) && heldUpThePage(message.id)) void showMessageWords(place, message, () => showMessageFrame(place, message));
  else if (isHtml(message)) showMessageFrame(place, message);
  else place.replaceChildren(h('div', { class: 'plain-message' }, message.body?.content || message.preview));
}
