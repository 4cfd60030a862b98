import { kindWords } from '#messenger/rules/message-kinds.ts';
import type { ChatMessage } from '#messenger/rules/records.ts';

/** What a message says, for the chat list and for whoever answers it. */
export function wordsOf(message: ChatMessage): string {
  const { body, deletedAt, attachments = [] } = message;
  if (deletedAt) return 'This message was deleted';
  const words = body || kindWords(message, { isListed: true });
  if (words) return words;
  const [first] = attachments;
  if (!first) return '';
  if (first.voice) return 'Voice message';
  if (attachments.every(({ contentType }) => contentType.startsWith('image/')))
    return attachments.length === 1 ? 'Picture' : `${attachments.length} pictures`;
  return attachments.length === 1 ? first.name : `${attachments.length} files`;
}
