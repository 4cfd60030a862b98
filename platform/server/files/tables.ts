import { notesUnnamed } from '../base/files/unnamed-files.ts';
import { sharedPictureTable } from './shared-pictures.ts';

/** Steps that have landed never change; a new one comes last. */
export const fileTables = [
  `create table cloud_items (id integer primary key autoincrement, mailbox text not null references mailboxes on delete cascade, parent integer references cloud_items on delete cascade,
     name text not null, kind text not null check (kind in ('folder', 'file')), size integer not null default 0, digest text not null default '', content_type text not null default '',
     created_at text not null, modified_at text not null, tags text not null default '[]', words text not null);
   create unique index cloud_items_by_place on cloud_items (mailbox, ifnull(parent, 0), name);
   create index cloud_items_by_parent on cloud_items (parent);
   create index cloud_items_by_digest on cloud_items (digest) where digest <> '';
   create index cloud_items_by_age on cloud_items (mailbox, modified_at desc) where kind = 'file';
   create table cloud_former_names (mailbox text not null references mailboxes on delete cascade, parent integer not null, name text not null, item integer not null references cloud_items on delete cascade, until integer not null,
     primary key (mailbox, parent, name));
   create table filed_documents (id text primary key, mailbox text not null references mailboxes on delete cascade, file_name text not null, project_name text not null, project_code text not null, category_code text not null, country text not null,
     reason text not null, editor text not null, repository text not null check (repository in ('museum', 'private')), content_type text not null, size integer not null, digest text not null, created_at text not null);
   create table filed_document_access (document text not null references filed_documents on delete cascade, mailbox text not null references mailboxes on delete cascade, place integer not null, primary key (document, mailbox));`,
  `create table drive_devices (id text primary key, mailbox text not null references mailboxes on delete cascade, key text not null, kind text not null default '', folder text not null default '', computer text not null default '',
     state text not null default '', files integer not null default 0, reported_at text not null default '');
   create index drive_devices_by_mailbox on drive_devices (mailbox);`,
  // Each listing tells every folder, every tag and the room left.
  `create index cloud_folders on cloud_items (mailbox, parent, name) where kind = 'folder';
   create index cloud_items_with_tags on cloud_items (mailbox, tags) where tags <> '[]';
   create index cloud_items_by_size on cloud_items (mailbox, size);`,
  sharedPictureTable,
  // Which names of a folder changed lately, so that a window that shows it needs no others.
  `create table cloud_changes (no integer primary key autoincrement, mailbox text not null references mailboxes on delete cascade, parent integer not null, name text not null);
   create index cloud_changes_of_folder on cloud_changes (mailbox, parent, no);
   create trigger cloud_came after insert on cloud_items begin
     insert into cloud_changes (mailbox, parent, name) values (new.mailbox, ifnull(new.parent, 0), new.name); end;
   create trigger cloud_became after update of parent, name, size, digest, content_type, modified_at, tags on cloud_items begin
     insert into cloud_changes (mailbox, parent, name) values (old.mailbox, ifnull(old.parent, 0), old.name), (new.mailbox, ifnull(new.parent, 0), new.name); end;
   create trigger cloud_left after delete on cloud_items begin
     insert into cloud_changes (mailbox, parent, name) values (old.mailbox, ifnull(old.parent, 0), old.name); end;`,
  `${notesUnnamed('cloud_items', 'cloud')}
   ${notesUnnamed('filed_documents', 'documents')}
   create index filed_documents_by_digest on filed_documents (digest);`,
  // What is saved from the chats is filed, and lies in the folders as well. Those from before get their place at the next start.
  `create table filed_in_folders (item integer primary key references cloud_items on delete cascade, document text not null references filed_documents on delete cascade);
   create index filed_in_folders_by_document on filed_in_folders (document);
   create table documents_to_place (document text primary key references filed_documents on delete cascade);
   insert into documents_to_place select id from filed_documents where category_code = 'CA-100' and repository = 'private';`,
];
