// Addresses that a mailbox can also send from: of other providers, whose passwords are kept locked, and of the own house.
import { randomUUID } from 'node:crypto';
import { isAddress } from '#composer/rules/recipients.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { lock } from '../base/data/secrets.ts';
import type { Person } from '../base/people/sessions.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, number, optional, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { companyAt } from './company-addresses.ts';
import { formerAddress, formerAddressTables, keepFormerAddress } from './former-addresses.ts';
import { isClosedAddress, isHouseAddress, isName, NAME_RULE } from './house-addresses.ts';
import { isOthers, looksAfter, mailboxById, mailboxesOf, memberBehind, organisationOfMailbox, requireMailbox } from './mailboxes.ts';

interface LinkedAddress {
  id: string;
  mailbox: string;
  email: string;
  is_active: number;
  is_in_house: number;
  needs_app_password: number;
}

export function linkedAddresses(platform: Platform, person: Person): LinkedAddress[] {
  const own = mailboxesOf(platform, person).filter((mailbox) => !isOthers(mailbox, person.id));
  const sql = 'select * from linked_addresses where mailbox in (select value from json_each(?)) order by rowid';
  return rows(platform.database, sql, JSON.stringify(own.map(({ id }) => id)));
}

/** No provider can be reached from here, so what goes to or from a linked address waits. In its place, every password but "wrong" opens it. */
const opensAtProvider = (password: string): boolean => password !== 'wrong';

export function changeLinkedPassword(platform: Platform, person: Person, id: string, password: string): void {
  const address = linkedAddresses(platform, person).find((linked) => linked.id === id);
  if (!address) refuse(404, 'This address is no longer linked.');
  if (address.is_in_house) refuse(400, 'This address opens with your sign-in.');
  if (!opensAtProvider(password)) refuse(400, `${address.email} does not open with this password.`);
  run(platform.database, 'update linked_addresses set password = ? where id = ?', lock(platform, password), id);
}

/** For this provider nobody knows the servers; the person is asked for them. */
const UNKNOWN_SERVERS = 'studio.example';
const server = optional(record({ host: textUpTo(250), port: optional(number) }));

const accountsOf = ({ database }: Platform, mailbox: string) => ({
  accounts: rows<LinkedAddress>(database, 'select * from linked_addresses where mailbox = ? order by rowid', mailbox).map(
    ({ id, email, is_active, is_in_house }) => ({
      id,
      email,
      active: is_active === 1,
      operative: true,
      operativeReason: '',
      inHouse: is_in_house === 1,
    }),
  ),
  defaultSendAddress: row<{ address: string }>(database, 'select address from default_senders where mailbox = ?', mailbox)?.address ?? '',
});

interface Link {
  mailbox: string;
  email: string;
  password: string;
  hasServers: boolean;
  by: Person;
}

/** Whether mail to this address reaches a mailbox here, or will. That of another provider reaches nobody, whoever linked it. */
export const isAddressTaken = (database: Database, email: string): boolean =>
  !!row(
    database,
    `select 1 from mailboxes where ?1 in (address collate nocase, sender_address collate nocase)
     union select 1 from linked_addresses where email = ?1 and is_in_house union select 1 from held_addresses where email = ?1`,
    email,
  );

/** Whether mail to or from this address stays in the house. */
export const isOurs = (database: Database, address: string): boolean =>
  !!row(
    database,
    'select 1 from mailboxes where domain = ? collate nocase union select 1 from linked_addresses where email = ? and is_active and is_in_house',
    address.split('@')[1] ?? '',
    address,
  );

/** What a mailbox can send from besides its own address. */
export const sendersBeside = (database: Database, mailbox: string): string[] =>
  rows<{ email: string }>(database, 'select email from linked_addresses where mailbox = ? and is_active order by rowid', mailbox).map(
    ({ email }) => email,
  );

/** Whether a mailbox may send from an address that is not its own by nature. */
export const isLinkedTo = (database: Database, mailbox: string, address: string): boolean =>
  !!row(database, 'select 1 from linked_addresses where mailbox = ? and email = ? and is_active', mailbox, address);

/** A mailbox gets an address that nobody has, or that was its organisation's or its reader's before. */
function requireFree(platform: Platform, mailbox: string, email: string, { field, by }: { field?: string; by?: Person } = {}): void {
  const { database } = platform;
  const isLinkedHere = !!row(database, 'select 1 from linked_addresses where mailbox = ? and email = ?', mailbox, email);
  if (isLinkedHere || isAddressTaken(database, email)) refuse(409, `${email} is linked already.`, { field });
  const former = formerAddress(database, email);
  // Somebody may sign in with it who has no mailbox any more, or none yet.
  const owner = memberBehind(database, email)?.id;
  const isOwners = !!owner && mailboxById(database, mailbox)?.owner === owner;
  const organisation = organisationOfMailbox(database, mailbox);
  // An organisation's comes back through its administrator, also to whoever had it.
  const isOrganisations = former?.organisation && !(by && (former.organisation === organisation || (by.isAdmin && isOwners)));
  const isOthers = former && !former.organisation && !by?.isAdmin;
  if (isOrganisations || (!isOwners && (owner || isOthers))) refuse(409, `${email} is somebody else's.`, { field });
}

function linkAddress(platform: Platform, { mailbox, email, password, hasServers, by }: Link): void {
  const { database } = platform;
  if (!isAddress(email) || email.length > 320) refuse(400, 'Enter the email address');
  const domain = email.split('@')[1]!;
  const isInHouse =
    domain === platform.settings.memberDomain || !!row(database, 'select 1 from mailboxes where domain = ? collate nocase', domain);
  requireFree(platform, mailbox, email, { by });
  // Whoever holds such an address speaks for the house.
  if (isInHouse && !looksAfter(platform, by, mailbox)) refuse(403, `An address of ${domain} is linked by an administrator.`);
  if (isInHouse && !isName(email.split('@')[0]!)) refuse(400, NAME_RULE);
  if (isInHouse && isClosedAddress(email, by)) refuse(403, `${email} is an address of the house. Choose another name.`);
  if (!isInHouse) {
    // A contact's card asks for none: it is for nobody else to know.
    if (!password) refuse(400, `${domain} is another provider’s. ${email} is added by its owner, under "Add email account".`);
    if (domain === UNKNOWN_SERVERS && !hasServers) {
      refuse(422, `The mail servers of ${domain} were not found. Tried: mail.${domain}, imap.${domain}`, {
        code: 'needs_server_settings',
        suggestedServers: { imap: { host: `imap.${domain}` }, smtp: { host: `smtp.${domain}` } },
      });
    }
    if (!opensAtProvider(password)) refuse(400, `${email} does not open with this password.`);
  }
  run(
    database,
    'insert into linked_addresses (id, mailbox, email, is_in_house, password) values (?, ?, ?, ?, ?)',
    randomUUID(),
    mailbox,
    email,
    isInHouse ? 1 : 0,
    isInHouse ? '' : lock(platform, password),
  );
}

/** Keeps a new address of the house for a mailbox that may have it later. */
export function holdAddress(platform: Platform, mailbox: string, email: string, field: string): void {
  if (isHouseAddress(email)) refuse(400, `${email} is an address of the house. Choose another name.`, { field });
  requireFree(platform, mailbox, email, { field });
  run(platform.database, 'insert into held_addresses values (?, ?)', email, mailbox);
}

/** Nobody is to have it after all. */
export const releaseAddress = (database: Database, email: string): void =>
  void run(database, 'delete from held_addresses where email = ?', email);

const EXAMPLES = [
  { email: 'anna.berg@post.example', active: 1, inHouse: 0, appPassword: 1 },
  { email: 'berg@studio.example', active: 0, inHouse: 0, appPassword: 0 },
  { email: 'press@zunt.example', active: 1, inHouse: 1, appPassword: 0 },
];

export const linkedMail: Subsystem = {
  name: 'linked-addresses',
  tables: [
    `create table linked_addresses (id text primary key, mailbox text not null references mailboxes on delete cascade, email text not null collate nocase, is_active integer not null default 1,
       is_in_house integer not null default 0, needs_app_password integer not null default 0, password text not null default '', unique (mailbox, email));`,
    'create table default_senders (mailbox text primary key references mailboxes on delete cascade, address text not null collate nocase);',
    'create table held_addresses (email text primary key collate nocase, mailbox text not null references mailboxes on delete cascade);',
    formerAddressTables,
  ],
  routes(app, platform) {
    const { database } = platform;
    function mailboxOf(asked: Asked): string {
      const id = asked.req.param('profile') ?? '';
      return looksAfter(platform, asked.get('person'), id) ? id : requireMailbox(platform, asked.get('person'), id).id;
    }

    /** Whoever reads somebody's mailbox along changes none of their addresses. */
    function changedMailboxOf(asked: Asked): string {
      const id = mailboxOf(asked);
      const person = asked.get('person');
      if (isOthers(mailboxById(database, id)!, person.id) && !looksAfter(platform, person, id))
        refuse(403, 'These addresses are changed by whoever owns the mailbox.');
      return id;
    }

    app.get('/api/mailboxes/:profile/external-accounts', (asked) => asked.json(accountsOf(platform, mailboxOf(asked))));
    app.post('/api/mailboxes/:profile/external-accounts', async (asked) => {
      const servers = optional(record({ imap: server, smtp: server, exchange: server, username: optional(textUpTo(320)) }));
      const fields = { email: text, password: textUpTo(1000), servers, requestId: textUpTo(100) };
      const { email, password, servers: given, requestId } = await readFields(asked, fields);
      const mailbox = changedMailboxOf(asked);
      const by = asked.get('person');
      const wanted = { mailbox, email: email.trim().toLowerCase(), password, hasServers: !!given, by };
      once(asked, platform, requestId, () => linkAddress(platform, wanted));
      return asked.json({});
    });
    app.put('/api/mailboxes/:profile/external-accounts/:id/active', async (asked) => {
      const { active } = await readFields(asked, { active: flag });
      const change = 'update linked_addresses set is_active = ? where mailbox = ? and id = ?';
      if (run(database, change, active ? 1 : 0, changedMailboxOf(asked), asked.req.param('id')) === 0)
        refuse(404, 'This address is no longer linked.');
      return asked.json({});
    });
    app.delete('/api/mailboxes/:profile/external-accounts/:id', (asked) => {
      const mailbox = changedMailboxOf(asked);
      inOneStep(database, () => {
        const sql = 'delete from linked_addresses where mailbox = ? and id = ? returning email, is_in_house';
        const gone = row<Pick<LinkedAddress, 'email' | 'is_in_house'>>(database, sql, mailbox, asked.req.param('id'));
        run(database, 'delete from default_senders where mailbox = ? and address = ?', mailbox, gone?.email ?? '');
        const company = gone?.is_in_house && companyAt(database, gone.email);
        if (company) refuse(409, `${gone.email} is the address of ${company.name} and stays with it. You can pause it here.`);
        const organisation = organisationOfMailbox(database, mailbox);
        if (gone?.is_in_house) keepFormerAddress(database, gone.email, { organisation, person: null });
      });
      return asked.json({});
    });
    app.put('/api/mailboxes/:profile/default-send-address', async (asked) => {
      const mailbox = changedMailboxOf(asked);
      const { address } = await readFields(asked, { address: textUpTo(320) });
      if (address && !isLinkedTo(database, mailbox, address)) refuse(404, 'This address is no longer linked.');
      run(database, 'insert or replace into default_senders values (?, ?)', mailbox, address);
      return asked.json({});
    });
  },
  seed(platform) {
    EXAMPLES.forEach(({ email, active, inHouse, appPassword }, index) => {
      run(
        platform.database,
        'insert into linked_addresses (id, mailbox, email, is_active, is_in_house, needs_app_password) values (?, ?, ?, ?, ?, ?)',
        `linked${index + 1}`,
        'member',
        email,
        active,
        inHouse,
        appPassword,
      );
    });
  },
};
