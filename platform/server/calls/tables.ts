/** Steps that have landed never change; a new one goes to the end. */
export const callTables = [
  // A link leads to a room; several links can lead to one. A signal that was handled stays as an empty row, so that the same one is not
  // taken again; it goes with the participant whom it was for.
  `create table call_links (code text primary key, room text not null, host text not null default '', audio integer not null default 0);
   create table call_participants (id text primary key, room text not null, client text not null, name text not null, unique (room, client));
   create table call_signals (id integer primary key autoincrement, recipient text not null references call_participants on delete cascade, sender text not null,
     request text not null, type text not null, payload text not null, is_handled integer not null default 0, unique (recipient, sender, request));

   create table office_calls (id text primary key references rung_calls on delete cascade, code text not null references call_links, rings_until integer not null);
   create index office_calls_by_code on office_calls (code);
   create table office_call_answers (call text not null references office_calls on delete cascade, mailbox text not null references mailboxes on delete cascade, accepted integer not null, primary key (call, mailbox));`,

  `create table meeting_invitations (id text primary key, code text not null references call_links, inviter text not null references mailboxes on delete cascade,
     invitee text references mailboxes on delete cascade, name text not null, email text not null, phone text not null, title text not null, starts_at text not null, time_zone text not null,
     status text not null default 'open' check (status in ('open', 'accepted', 'change', 'rejected')), proposed_at text not null default '', picture text not null default '', made_at text not null);
   create index meeting_invitations_sent on meeting_invitations (inviter);
   create index meeting_invitations_received on meeting_invitations (invitee);`,
  // A private chat: the same room, with the words in front and the cameras off. Its host is the person who made it.
  "alter table call_links add column chat_host text not null default '';",
  `alter table call_participants add column device text not null default '';
   alter table call_participants add column network text not null default '';`,
];
