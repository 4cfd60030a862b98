import type { ChatMessage } from './records.ts';

/** Changes whenever a reader could see a change in these messages. */
export function messageMarks(messages: readonly ChatMessage[]): string {
  return messages
    .map(({ id, editedAt = '', deletedAt = '', reactions = {}, replyTo }) =>
      [id, editedAt, deletedAt, ...Object.values(reactions), replyTo?.text].join(''),
    )
    .join(',');
}
