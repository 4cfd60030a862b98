// What staff ask of a member: in their mail and in their chats, where their assistant announces it, and again until it is done.
import { directConversationKey } from '#messenger/rules/conversations.ts';
import { run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { writeFromHouse } from '../mail/house-addresses.ts';
import { type MailboxRow, ownMailboxes, readers } from '../mail/mailboxes.ts';
import { toAnnounce } from './announced.ts';
import { requireConversation } from './conversations.ts';
import { addMessage } from './store.ts';

export const REMINDS_EACH_MS = 3 * 86_400_000;

/** If possible where nobody else reads along. */
function quietMailbox({ database }: Platform, person: string): MailboxRow | undefined {
  const own = ownMailboxes(database, person);
  if (own.length < 2) return own[0];
  const shared = new Set(readers(database).flatMap(({ mailbox, person: reader }) => (reader === person ? [] : mailbox)));
  return own.find(({ id }) => !shared.has(id)) ?? own[0];
}

interface FromStaff {
  /** Who asks; the member can answer them. */
  by: string;
  person: string;
  subject: string;
  text: string;
}

export function tellMember(platform: Platform, { by, person, subject, text }: FromStaff): void {
  const [from, to] = [quietMailbox(platform, by), quietMailbox(platform, person)];
  if (!to) return;
  writeFromHouse(platform, 'bank', to.address, subject, text);
  if (!from || from.id === to.id) return;
  const conversation = requireConversation(platform, from.id, directConversationKey(to.id));
  toAnnounce(platform, conversation, addMessage(platform, conversation, { person: by, body: `${subject}. ${text}`, fromBank: true }));
}

/** What was asked of a member is done: their assistant has nothing more to announce of it. */
export function askNoMore({ database }: Platform, person: string, subject: string): void {
  run(
    database,
    `delete from messages_to_announce where mailbox in (select value from json_each(?))
       and exists (select 1 from messages where id = message and more ->> 'fromBank' and body like ?)`,
    ...[JSON.stringify(ownMailboxes(database, person).map(({ id }) => id)), `${subject}. %`],
  );
}
