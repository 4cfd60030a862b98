import { notesUnnamed } from '../base/files/unnamed-files.ts';

export const shopTables = [
  `create table shops (id text primary key, name text not null);
   create table shop_keepers (shop text not null references shops on delete cascade, person text not null references people on delete cascade, primary key (shop, person));
   create table shop_pages (shop text not null references shops on delete cascade, slug text not null, name text not null, is_extra integer not null default 0, place integer not null default 0,
     draft text not null, draft_at text not null default '', version integer not null default 1, live text, live_at text not null default '', primary key (shop, slug));
   create table shop_folders (id text primary key, shop text not null references shops on delete cascade, name text not null, kind text not null default 'own', place integer not null);
   create table shop_pictures (id text primary key, shop text not null references shops on delete cascade, folder text references shop_folders on delete set null, name text not null, type text not null, digest text not null, place integer not null);
   create index shop_pictures_of_shop on shop_pictures (shop, place);
   create table shop_documents (id text primary key, shop text not null references shops on delete cascade, folder text references shop_folders on delete set null, name text not null, type text not null, digest text not null, cover text not null default '', excerpt text not null default '', place integer not null);
   create index shop_documents_of_shop on shop_documents (shop, place);
   create table shop_products (shop text not null references shops on delete cascade, slug text not null, place integer not null, product text not null, primary key (shop, slug));
   create table shop_carousels (id text primary key, shop text not null references shops on delete cascade, place integer not null, title text not null, picture text not null);`,
  `create table shop_studied (shop text not null references shops on delete cascade, picture text not null, look text not null, primary key (shop, picture));
   create table shop_readings (shop text not null references shops on delete cascade, slug text not null, read_at integer not null, primary key (shop, slug));`,
  "alter table shops add column owner text not null default ''; update shops set owner = 'seller' where id = 'elena-rossi';",
  // A shop goes with its owner, also where the owner went before.
  `${notesUnnamed('shop_pictures', 'shop-pictures')}
   ${notesUnnamed('shop_documents', 'shop-documents')}
   ${notesUnnamed('shop_documents', 'shop-covers', 'cover')}
   create index shop_pictures_by_digest on shop_pictures (digest);
   create index shop_documents_by_digest on shop_documents (digest);
   create index shop_documents_by_cover on shop_documents (cover);
   delete from shops where owner <> '' and owner not in (select id from people);`,
  // With all that cameras note in them.
  `create table shop_pictures_as_sent (shop text not null, id text not null, primary key (shop, id)) without rowid;
   insert into shop_pictures_as_sent select shop, id from shop_pictures;
   alter table shop_documents add column ending text not null default '';`,
  // Some show the words that the file can't be shown.
  "update shop_documents set cover = '' where type not in ('application/pdf', 'text/plain');",
];
