// What one member's assistant passed on to another member, until the other's assistant has told them of it.
import type { RelayedMessage } from '#ixo/rules/notices.ts';
import { inOneStep, rows, run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { SENDERS } from '../mail/house-addresses.ts';
import { nameOfMailbox } from '../mail/mailboxes.ts';
import type { Conversation } from './conversations.ts';

export function toAnnounce({ database }: Platform, { isGroup, others }: Conversation, message: string): void {
  if (!isGroup) run(database, 'insert into messages_to_announce values (?, ?)', message, others[0] ?? '');
}

/** The oldest, once, and none that was taken back, read or hidden meanwhile. The others wait for later questions. */
export function announced({ database }: Platform, mailbox: string): RelayedMessage[] {
  return inOneStep(database, () => {
    const [found] = rows<RelayedMessage & { fromBank: number | null; sent_at: number }>(
      database,
      `select sender, body, sent_at, more ->> 'fromBank' as fromBank from messages_to_announce join messages on messages.id = message
         join conversation_members as own on own.conversation = messages.conversation and own.mailbox = messages_to_announce.mailbox
       where messages_to_announce.mailbox = ? and deleted_at is null and sent_at > read_up_to
         and not exists (select 1 from hidden_messages where message = messages.id and hidden_messages.mailbox = own.mailbox)
       order by sent_at, messages.id limit 1`,
      mailbox,
    );
    // Those before it are no news any more; without one, none is.
    run(
      database,
      'delete from messages_to_announce where mailbox = ?1 and (?2 is null or message in (select id from messages where sent_at <= ?2))',
      ...[mailbox, found?.sent_at ?? null],
    );
    return (found ? [found] : []).map(({ sender, body, fromBank }) => ({
      sender: fromBank ? SENDERS.bank : (nameOfMailbox(database, sender) ?? 'Someone'),
      body,
    }));
  });
}
