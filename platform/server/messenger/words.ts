import type { ChatMessage } from '#messenger/rules/records.ts';

/** What a message says, for the chat list and for whoever answers it. */
export function wordsOf(message: ChatMessage): string {
  const { body, deletedAt, sealed, attachments = [], sticker, card, contact, call } = message;
  if (deletedAt) return 'This message was deleted';
  if (sealed) return 'Encrypted message';
  if (body) return body;
  if (call) return call.audio ? 'Voice call' : 'Video call';
  if (sticker) return 'Sticker';
  if (card) return card.name || 'Business card';
  if (contact) return contact.name;
  const [first] = attachments;
  if (!first) return '';
  if (first.voice) return 'Voice message';
  if (attachments.every(({ contentType }) => contentType.startsWith('image/')))
    return attachments.length === 1 ? 'Picture' : `${attachments.length} pictures`;
  return attachments.length === 1 ? first.name : `${attachments.length} files`;
}
