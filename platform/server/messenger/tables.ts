import { notesUnnamed } from '../base/files/unnamed-files.ts';
import { sealedContentsTables, sealedTables } from './sealed.ts';

/** Steps that have landed never change; a new one goes to the end. */
export const messengerTables = [
  `create table messages (id text primary key, conversation text not null, sender text not null references mailboxes on delete cascade, body text not null, sent_at text not null);
   create index messages_by_conversation on messages (conversation, sent_at);`,

  // A conversation's version changes with everything that a reader could see change. A message that others still see can be hidden
  // from one mailbox, and a whole conversation up to a moment.
  `create table conversations (id text primary key, name text not null default '', version integer not null default 1);
   create table conversation_members (conversation text not null references conversations on delete cascade, mailbox text not null references mailboxes on delete cascade,
     read_up_to text not null default '', cleared_up_to text not null default '', primary key (conversation, mailbox));
   create index conversations_of_mailbox on conversation_members (mailbox);
   insert into conversations (id) select distinct conversation from messages;
   insert into conversation_members (conversation, mailbox) select id, substr(id, 1, instr(id, '|') - 1) from conversations
     union select id, substr(id, instr(id, '|') + 1) from conversations;

   alter table messages add column person text not null default '';
   alter table messages add column edited_at text;
   alter table messages add column deleted_at text;
   alter table messages add column reply_to text;
   alter table messages add column more text not null default '{}';
   alter table messages add column client_id text;
   update messages set person = (select person from mailbox_people where mailbox = sender limit 1);
   create unique index messages_by_client_id on messages (sender, client_id);
   create index messages_by_sender on messages (sender, sent_at);
   create table hidden_messages (message text not null references messages on delete cascade, mailbox text not null, primary key (message, mailbox));
   create table message_reactions (message text not null references messages on delete cascade, mailbox text not null references mailboxes on delete cascade, emoji text not null, primary key (message, mailbox));

   create table message_uploads (id text primary key, mailbox text not null references mailboxes on delete cascade, conversation text not null, content_type text not null, size integer not null, digest text not null, at text not null);
   create table message_files (message text not null references messages on delete cascade, place integer not null, id text not null, name text not null, content_type text not null, size integer not null, digest text not null,
     voice integer not null default 0, duration real, primary key (message, place));
   create index message_files_by_digest on message_files (digest);

   create table chat_marks (mailbox text not null references mailboxes on delete cascade, kind text not null check (kind in ('pinned', 'archived')), conversation text not null, place integer not null, primary key (mailbox, kind, conversation));
   create table blocked_members (mailbox text not null references mailboxes on delete cascade, blocked text not null references mailboxes on delete cascade, primary key (mailbox, blocked));
   create table mailboxes_seen (mailbox text primary key references mailboxes on delete cascade, at text not null);
   create table rung_calls (id text primary key, conversation text not null references conversations on delete cascade, caller text not null references mailboxes on delete cascade, rang_at text not null, audio integer not null, answered integer not null default 0);
   create index rung_calls_by_conversation on rung_calls (conversation, rang_at);`,
  sealedTables,

  // Questions that another member's assistant passed on. The receiver's own assistant announces each once; then its row goes.
  'create table messages_to_announce (message text primary key references messages on delete cascade, mailbox text not null);',
  // The two sides of a business card, beside the moving picture that shows them.
  `create table message_card_sides (media text primary key, front text not null, back text not null);`,
  // Until when a call rings (milliseconds since 1970), and who has declined it in a group. A message that was hidden because its receiver
  // had blocked the sender never came to them. A group is listed from the moment it was joined, before anybody writes.
  `alter table rung_calls add column rings_until integer not null default 0;
   create table declined_calls (call text not null references rung_calls on delete cascade, mailbox text not null, primary key (call, mailbox));
   alter table hidden_messages add column was_blocked integer not null default 0;
   alter table conversation_members add column joined_at text not null default '';`,
  // A number for each mailbox that goes up with everything that its list of chats shows of the conversations.
  `create table chat_list_changes (mailbox text primary key references mailboxes on delete cascade, changes integer not null default 0);
   insert into chat_list_changes (mailbox) select distinct mailbox from conversation_members;
   create trigger chat_came after insert on conversation_members begin
     insert or ignore into chat_list_changes (mailbox) values (new.mailbox);
     update chat_list_changes set changes = changes + 1 where mailbox = new.mailbox; end;
   create trigger chat_read after update of read_up_to, cleared_up_to on conversation_members begin
     update chat_list_changes set changes = changes + 1 where mailbox = new.mailbox; end;
   create trigger chat_left after delete on conversation_members begin
     update chat_list_changes set changes = changes + 1 where mailbox = old.mailbox; end;
   create trigger chat_changed after update of version on conversations begin
     update chat_list_changes set changes = changes + 1
       where mailbox in (select mailbox from conversation_members where conversation = new.id); end;
   create index blocked_members_by_blocked on blocked_members (blocked);`,
  // Who is blocked is so with each mailbox that they have, and with the next one.
  `insert or ignore into blocked_members select blocked_members.mailbox, others.id from blocked_members
     join mailboxes on mailboxes.id = blocked join mailboxes as others on others.owner = mailboxes.owner where others.id <> blocked_members.mailbox;
   create trigger blocked_member_came after insert on mailboxes when new.owner is not null begin
     insert or ignore into blocked_members select blocked_members.mailbox, new.id from blocked_members
       join mailboxes on mailboxes.id = blocked where mailboxes.owner = new.owner; end;`,
  sealedContentsTables,
  [
    notesUnnamed('message_files', 'messages'),
    notesUnnamed('message_uploads', 'messages'),
    notesUnnamed('message_card_sides', 'message-cards', 'front'),
    notesUnnamed('message_card_sides', 'message-cards', 'back'),
  ].join('\n'),
];
