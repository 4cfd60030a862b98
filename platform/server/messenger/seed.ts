import { rows, run } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';
import { conversationOf } from './store.ts';

const LINES = [
  'Are you taking the early train on Friday?',
  'Yes, the 14:20. I booked two seats facing forward.',
  'Perfect. See you at the platform then.',
  'The render is up. The light over the atrium is much better.',
  'I saw it. Marta likes the second one.',
  'Then we take the second one.',
];

/** A talk between two example members, each line an hour after the one before; a later series lies further back. */
export function addConversation({ database }: Platform, series: string, count: number): void {
  const { first } = rows<{ first: string | null }>(database, 'select min(sent_at) as first from messages')[0]!;
  const end = first ? Date.parse(first) : Date.now();
  for (let index = 0; index < count; index += 1) {
    const sender = index % 2 === 0 ? 'second' : 'member';
    const sentAt = new Date(end - (count - index) * 3_600_000).toISOString();
    const line = LINES[index % LINES.length]!;
    run(
      database,
      'insert into messages values (?, ?, ?, ?, ?)',
      `${series}-${index + 1}`,
      conversationOf('member', 'second'),
      sender,
      line,
      sentAt,
    );
  }
}
