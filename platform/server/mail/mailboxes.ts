// Whose mailboxes are whose. Every subsystem that keeps something for a mailbox asks here.
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { kept } from '../base/data/kept.ts';
import { keptForOthers } from '../base/people/farewells.ts';
import { mayNotSignIn, type Person, personAt, personById, signInAddress } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { servicesOf } from '../base/services.ts';
import { holdCompanyAddresses, passOnHeldAddresses } from './company-addresses.ts';
import { formerAddress, formerAddressesOf, keepFormerAddress } from './former-addresses.ts';

export interface MailboxRow {
  id: string;
  address: string;
  display_name: string;
  sender_address: string;
  domain: string;
  is_off: number;
  letterhead: string;
  /** Whose it is, whoever else reads it. */
  owner: string | null;
  is_team: number;
}
const COLUMNS = 'mailboxes.id, address, display_name, sender_address, domain, is_off, letterhead, owner, is_team';

/** All that somebody was let into, their own first. */
export const mailboxesGivenTo = (database: Database, person: string): MailboxRow[] =>
  rows(
    database,
    `select ${COLUMNS} from mailboxes join mailbox_people on mailbox = id where person = ?1
     order by owner is not ?1, is_team, mailboxes.rowid`,
    person,
  );

/** What somebody may read now, their own first: their page opens the first. Nearly every request asks for them. */
export const mailboxesOf = ({ database }: Pick<Platform, 'database'>, { id }: Pick<Person, 'id'>): MailboxRow[] => [
  ...kept(database, `mailboxes of ${id}`, () => {
    const all = mailboxesGivenTo(database, id);
    return isBlocked(database, id) ? all.filter(({ owner }) => owner === id) : all;
  }),
];

/** Somebody's own, whoever else reads them; that of a team which they sign in for comes last. */
export const ownMailboxes = (database: Database, person: string): MailboxRow[] => [
  ...kept(database, `own mailboxes of ${person}`, () =>
    rows<MailboxRow>(database, `select ${COLUMNS} from mailboxes where owner = ? and gone_at = '' order by is_team, rowid`, person),
  ),
];

/** By them somebody is blocked: the mailbox with whose address they sign in, or all of theirs where none has it. */
export function mailboxesBehind(database: Database, { id, email }: Pick<Person, 'id' | 'email'>): MailboxRow[] {
  const own = ownMailboxes(database, id);
  const main = own.filter(({ address }) => address.toLowerCase() === email.toLowerCase());
  return main.length > 0 ? main : own;
}

/** Whoever is blocked keeps what is their own, and has no rights over others until they are let in again. */
export const isBlocked = (database: Database, person: string): boolean =>
  kept(database, `whether ${person} is blocked`, () => {
    const behind = mailboxesBehind(database, { id: person, email: signInAddress(database, person) });
    return behind.length > 0 && behind.every(({ is_off }) => is_off === 1);
  });

/** Somebody reads it, and it is neither theirs nor a team's. */
export const isOthers = ({ owner, is_team }: Pick<MailboxRow, 'owner' | 'is_team'>, person: string): boolean =>
  !is_team && !!owner && owner !== person;

/** Also of one that is gone. */
export const everHadOwnMailbox = (database: Database, person: string): boolean =>
  kept(
    database,
    `whether ${person} ever had a mailbox`,
    () => !!row(database, 'select 1 from mailboxes where owner = ?1 union select 1 from former_addresses where person = ?1', person),
  );

/** In a house of real members whoever lost theirs makes no other by themselves: an administrator gives it. Empty while they may. */
export const closedTo = ({ database, settings }: Platform, person: string): string =>
  settings.exampleData || ownMailbox(database, person) || !everHadOwnMailbox(database, person)
    ? ''
    : 'Your mailbox was closed. An administrator of the house can give you a new one.';

/** The mailbox and all others that its owner has or had: whoever means the person means each of them. */
export const mailboxesOfOwner = (database: Database, mailbox: string): string[] =>
  rows<{ id: string }>(
    database,
    'select id from mailboxes where id = ?1 or owner = (select owner from mailboxes where id = ?1)',
    mailbox,
  ).map(({ id }) => id);

/** The one in which somebody has their face, their cards and their words; none where they only read what is others'. */
export const ownMailbox = (database: Database, person: string): MailboxRow | undefined => ownMailboxes(database, person)[0];

/** A number for each of somebody's mailboxes that goes up with each change of its mail. */
export function mailChangesOf(database: Database, person: string): Record<string, number> {
  const read = mailboxesOf({ database }, { id: person }).map(({ id }) => id);
  const sql = 'select id, mail_changes as changes from mailboxes where id in (select value from json_each(?))';
  return Object.fromEntries(
    rows<{ id: string; changes: number }>(database, sql, JSON.stringify(read)).map(({ id, changes }) => [id, changes]),
  );
}

/** The mailbox that a request names, when the person who asks may use it. */
export function requireMailbox(platform: Platform, person: Person, id: string | undefined): MailboxRow {
  return (
    mailboxesOf(platform, person).find((mailbox) => mailbox.id === id) ??
    refuse(403, 'This mailbox is not yours.', { code: 'PROFILE_FORBIDDEN' })
  );
}

declare module '../base/services.ts' {
  interface Services {
    organisations: {
      /** Who looks after mailboxes that they do not read, besides the platform's administrators. */
      looksAfter(person: Person, mailbox: string): boolean;
      organisationOf(mailbox: string): string;
      /** How much a mailbox may keep in its folders. */
      gigabytesOf(mailbox: string): number;
      /** Whether somebody has a mailbox of their own there that is switched on. */
      worksIn(person: string, organisation: string): boolean;
      /** The one that a setting gives somebody to administer. */
      givenTo(person: string): string;
    };
  }
}
export const looksAfter = ({ database }: Platform, person: Person, mailbox: string): boolean =>
  person.isAdmin ? !!mailboxById(database, mailbox) : !!servicesOf(database).organisations?.looksAfter(person, mailbox);
/** The organisation that a mailbox belongs to; empty when it belongs to none. */
export const organisationOfMailbox = (database: Database, mailbox: string): string =>
  servicesOf(database).organisations?.organisationOf(mailbox) ?? '';

export const mailboxById = (database: Database, id: string): MailboxRow | undefined =>
  row(database, "select * from mailboxes where id = ? and gone_at = ''", id);

/** Everybody's, also of mailboxes that are gone. */
export const namesOfMailboxes = (database: Database): ReadonlyMap<string, string> =>
  kept(
    database,
    'names of mailboxes',
    () =>
      new Map(
        rows<{ id: string; name: string }>(database, 'select id, display_name as name from mailboxes').map(({ id, name }) => [id, name]),
      ),
  );

/** Also of a mailbox that is gone. */
export const nameOfMailbox = (database: Database, id: string): string | undefined =>
  row<{ name: string }>(database, 'select display_name as name from mailboxes where id = ?', id)?.name;

export const mailboxAt = (database: Database, address: string): MailboxRow | undefined =>
  row(database, 'select * from mailboxes where address = ? collate nocase', address);

export const allMailboxes = (database: Database): MailboxRow[] =>
  rows(database, "select * from mailboxes where gone_at = '' order by rowid");

/** The most used first. */
export const domainsOfMailboxes = (database: Database): string[] =>
  rows<{ domain: string }>(
    database,
    "select lower(domain) as domain from mailboxes where gone_at = '' group by 1 order by count(*) desc, 1",
  ).map(({ domain }) => domain);

/** Who reads which mailbox, the first reader of each first. */
export const readers = (database: Database): { mailbox: string; person: string }[] =>
  rows(database, 'select mailbox, person from mailbox_people order by rowid');

/**
 * The member behind an address: who signs in with it, else who owns its mailbox, else who had it last. Nobody is known by a mailbox that
 * they only read, or by an address that they linked.
 */
export function memberBehind(database: Database, address: string): Person | undefined {
  const wanted = address.trim();
  if (!wanted) return undefined;
  const known = personAt(database, wanted);
  if (known) return known;
  const mailbox = row<{ owner: string | null }>(
    database,
    'select owner from mailboxes where address = ?1 collate nocase or sender_address = ?1 collate nocase',
    wanted,
  );
  const { owner } = mailbox ?? { owner: formerAddress(database, wanted)?.person };
  return owner ? personById(database, owner) : undefined;
}

/** What members see of each other, in the order of their names. */
export const memberList = (database: Database): { id: string; name: string; address: string }[] =>
  rows(database, "select id, display_name as name, address from mailboxes where gone_at = '' order by name collate nocase");

/** The mailboxes with which somebody has written. */
export const usedMailboxes = (database: Database): Set<string> =>
  new Set(rows<{ id: string }>(database, 'select id from mailboxes where has_written = 1').map(({ id }) => id));

/** Said once: whatever reads it is kept until it changes. */
export const noteWritten = (database: Database, id: string): number =>
  run(database, 'update mailboxes set has_written = 1 where id = ? and has_written = 0', id);

/** Those that are switched off, or that nobody may read: of those who share one, somebody may be blocked. */
export function blockedMailboxes(database: Database): Set<string> {
  const blocked = mayNotSignIn(database);
  const off = rows<{ id: string }>(database, 'select id from mailboxes where is_off').map(({ id }) => id);
  const all = readers(database);
  const read = new Set(all.filter(({ person }) => !blocked.has(person)).map(({ mailbox }) => mailbox));
  return new Set([...off, ...all.map(({ mailbox }) => mailbox).filter((mailbox) => !read.has(mailbox))]);
}

/** Every address by which somebody is meant, also of mailboxes that they had. */
export function addressesOf(database: Database, { id, email }: Pick<Person, 'id' | 'email'>): string[] {
  const own = ownMailboxes(database, id).flatMap(({ address, sender_address }) => [address, sender_address]);
  const all = new Set([email, ...own, ...formerAddressesOf(database, id)]);
  return [...all].filter((address) => memberBehind(database, address)?.id === id);
}

interface NewMailbox {
  id: string;
  address: string;
  name: string;
  /** Empty for one that is nobody's own. */
  owner: string;
  /** Who reads it besides. */
  readers?: Iterable<string>;
  isTeam?: boolean;
}
export function addMailbox({ database }: Platform, { id, address, name, owner, readers: others = [], isTeam = false }: NewMailbox): void {
  run(
    database,
    'insert into mailboxes (id, address, display_name, sender_address, domain, owner, is_team) values (?, ?, ?, ?, ?, ?, ?)',
    ...[id, address, name, address, address.split('@')[1]!, owner || null, isTeam ? 1 : 0],
  );
  setReaders(database, id, [...(owner ? [owner] : []), ...others]);
  passOnHeldAddresses(database);
}

export function changeMailbox(database: Database, id: string, { name, isOff }: { name: string; isOff: boolean }): void {
  run(database, 'update mailboxes set display_name = ?, is_off = ? where id = ?', name, isOff ? 1 : 0, id);
}

/** New letters of a mailbox begin on this letterhead; with `instead` only where they began on that one. */
export function setLetterhead(database: Database, id: string, letterhead: string, instead?: string): void {
  run(database, 'update mailboxes set letterhead = ? where id = ? and letterhead = ifnull(?, letterhead)', letterhead, id, instead ?? null);
}

export function setReaders(database: Database, id: string, people: Iterable<string>): void {
  run(database, 'delete from mailbox_people where mailbox = ?', id);
  for (const person of new Set(people)) run(database, 'insert into mailbox_people values (?, ?)', id, person);
}

export const leaveMailbox = (database: Database, id: string, person: string): number =>
  run(database, 'delete from mailbox_people where mailbox = ? and person = ?', id, person);

/**
 * With everything that is kept for it. What others have too stays, such as their chats with it; and its addresses go to nobody else.
 */
export function removeMailbox(database: Database, id: string): void {
  const mailbox = mailboxById(database, id);
  if (!mailbox) return;
  const organisation = organisationOfMailbox(database, id);
  const { address, sender_address } = mailbox;
  const person = memberBehind(database, address)?.id ?? null;
  inOneStep(database, () => {
    holdCompanyAddresses(database, id);
    for (const { email } of rows<{ email: string }>(database, 'select email from linked_addresses where mailbox = ? and is_in_house', id))
      keepFormerAddress(database, email, { organisation, person: null });
    for (const own of [sender_address, address]) keepFormerAddress(database, own, { organisation, person });
    const staying = keptForOthers(database, id).add('held_addresses');
    const named = rows<{ place: string; field: string }>(
      database,
      `select tables.name as place, keys."from" as field from sqlite_schema as tables, pragma_foreign_key_list(tables.name) as keys
       where tables.type = 'table' and keys."table" = 'mailboxes'`,
    );
    for (const { place, field } of named) if (!staying.has(place)) run(database, `delete from "${place}" where "${field}" = ?`, id);
    // Nothing is sent to this address, and no other mailbox has it.
    const gone = "update mailboxes set gone_at = ?, address = 'gone ' || id, sender_address = '', is_off = 1 where id = ?";
    run(database, gone, new Date().toISOString(), id);
    passOnHeldAddresses(database);
  });
}
