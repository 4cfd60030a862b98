import { notesUnnamed } from '../base/files/unnamed-files.ts';
import { searchTables } from './search.ts';

/** Steps that have landed never change and keep their place; a new one comes last. */
export const mailTables = [
  `create table mailboxes (id text primary key, address text not null unique collate nocase, display_name text not null, sender_address text not null default '', domain text not null);
   create table mailbox_people (mailbox text not null references mailboxes on delete cascade, person text not null references people on delete cascade, primary key (mailbox, person));
   create table mails (id text primary key, mailbox text not null references mailboxes on delete cascade, folder text not null, subject text not null, preview text not null, people text not null, body text not null,
     received_at text not null, sent_at text not null, is_read integer not null default 0, has_attachments integer not null default 0, conversation text not null default '', importance text not null default 'normal');
   create index mails_by_folder on mails (mailbox, folder, received_at desc);`,
  `alter table mails add column content_type text not null default 'html';
   alter table mails add column words text not null default '';
   create index mails_by_conversation on mails (mailbox, conversation);
   create table mail_attachments (id text primary key, mail text not null references mails on delete cascade, place integer not null, name text not null, content_type text not null, size integer not null, digest text not null, content_id text not null default '');
   create index mail_attachments_by_mail on mail_attachments (mail, place);
   create index mail_attachments_by_digest on mail_attachments (digest);
   create table purged_mails (id text primary key, mailbox text not null references mailboxes on delete cascade);
   create table blocked_senders (mailbox text not null references mailboxes on delete cascade, address text not null collate nocase, primary key (mailbox, address));`,
  searchTables,
  `create index unread_mails on mails (mailbox, folder) where is_read = 0;`,
  // An administrator can switch a mailbox off: it is still read, and nothing leaves or reaches it.
  'alter table mailboxes add column is_off integer not null default 0;',
  // The letterhead on which new letters of a mailbox begin.
  "alter table mailboxes add column letterhead text not null default '';",
  // An open list asks by this number whether anything of a mailbox's mail has changed.
  `alter table mailboxes add column mail_changes integer not null default 0;
   create trigger mail_came after insert on mails begin update mailboxes set mail_changes = mail_changes + 1 where id = new.mailbox; end;
   create trigger mail_became after update on mails begin update mailboxes set mail_changes = mail_changes + 1 where id = new.mailbox; end;
   create trigger mail_left after delete on mails begin update mailboxes set mail_changes = mail_changes + 1 where id = old.mailbox; end;`,
  // Why a mail has not left yet.
  "alter table mails add column waits text not null default '';",
  // Of a mailbox that is gone a row with its name stays, for the words that others have of it.
  "alter table mailboxes add column gone_at text not null default '';",
  // Somebody has written with it: address books tell so, and to look for a sent mail of every member would take long.
  `alter table mailboxes add column has_written integer not null default 0;
   update mailboxes set has_written = 1 where exists (select 1 from mails where mailbox = mailboxes.id and folder = 'sent');`,
  // It was written here and has not been sent, whichever folder it lies in.
  'alter table mails add column is_draft integer not null default 0;',
  // Whose a mailbox is, whoever reads it. The provisioning says whose those were that are older.
  `alter table mailboxes add column owner text references people on delete set null;
   alter table mailboxes add column is_team integer not null default 0;
   create index mailboxes_of_owner on mailboxes (owner);`,
  // Where a mail lay that was sent from here, once it is moved away.
  "alter table mails add column sent_in text not null default '';",
  notesUnnamed('mail_attachments', 'mail'),
];
