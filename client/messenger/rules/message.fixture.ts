// For tests: a message of Jonas, unless told otherwise.
import type { ChatMessage } from './records.ts';

export const message = (id: string, more: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  senderId: 'jonas',
  senderProfileId: 'jonas',
  sender: 'Jonas',
  body: id,
  sentAt: '2026-05-04T10:00:00Z',
  ...more,
});

export const picture = (id: string, more: Partial<ChatMessage> = {}): ChatMessage =>
  message(id, { body: '', attachments: [{ name: `${id}.jpg`, contentType: 'image/jpeg', media: id }], ...more });
