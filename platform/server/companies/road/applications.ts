// The applications on the company road. The register makes every move: applied, saved with its owners, paid, formed.
import { randomUUID } from 'node:crypto';
import { APPLICATION_KEYS, picked } from '#company/rules/application-fields.ts';
import type { CompanyApplication } from '#company/rules/records.ts';
import { fieldsOf, NEEDED } from '#company-register/rules/road.ts';
import { dialOf } from '#contacts/rules/phone-numbers.ts';
import { type Database, row, rows, run } from '../../base/data/database.ts';
import type { Person } from '../../base/people/sessions.ts';
import type { Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { linkHeldAddress } from '../../mail/company-addresses.ts';
import { holdAddress, releaseAddress } from '../../mail/linked-addresses.ts';
import { ownMailbox, ownMailboxes } from '../../mail/mailboxes.ts';
import { ZONE } from '../board.ts';
import { readData, SECTIONS } from '../data-form.ts';
import { companyById, companyName } from '../store.ts';
import { addCard } from './cards.ts';
import { dueNow, transferredFees } from './fees.ts';

export const applicationTables = [
  `create table company_applications (
     id text primary key, owner text not null references people on delete cascade, record text not null, updated_at integer not null);
   create index company_applications_of_owner on company_applications (owner);`,
  // Whoever applied for a company could once have an address of the house by it.
  `delete from linked_addresses where is_in_house and exists (
     select 1 from company_applications where lower(record ->> '$.email.address') = lower(linked_addresses.email))
   and replace(replace(replace(lower(substr(email, 1, instr(email, '@') - 1)), '.', ''), '-', ''), '_', '')
     in ('abuse', 'admin', 'administrator', 'hostmaster', 'noreply', 'postmaster', 'root', 'security', 'support', 'webmaster');`,
  `delete from default_senders where address <> '' and address not in (select email from linked_addresses);`,
  `update companies set record = json_set(record, '$.formation.name', (
     select company_applications.record ->> '$.data.issuer' from company_applications where company_applications.record ->> '$.companyId' = companies.id))
   where id in (select record ->> '$.companyId' from company_applications);`,
];

/** What is kept of an application. */
type Kept = Omit<CompanyApplication, 'id' | 'updatedAt'>;

const DESIGN_CHANGES = 10;
export const MOST_OWNERS = 20;

interface ApplicationRow {
  id: string;
  owner: string;
  record: string;
  updated_at: number;
}

/** An application as it stands: once its fees have come in by transfer it is paid. */
function applicationIn(database: Database, { id, owner, record, updated_at }: ApplicationRow): CompanyApplication {
  const kept = JSON.parse(record) as Kept;
  const came = kept.status === 'saved' ? transferredFees(database, owner, id, keptOf(database, owner)) : undefined;
  const paid: Partial<Kept> | undefined = came && { status: 'paid', paying: false, paid: { amount: dueNow(), ...came } };
  // One from before a field was added says nothing in it.
  const data = picked(kept.data, APPLICATION_KEYS);
  return { id, ...kept, data, ...paid, updatedAt: new Date(updated_at).toISOString() };
}

const keptOf = (database: Database, owner: string): (Kept & { id: string })[] =>
  rows<ApplicationRow>(database, 'select * from company_applications where owner = ?', owner).map(({ id, record }) => ({
    ...(JSON.parse(record) as Kept),
    id,
  }));

export const applicationsOf = (database: Database, owner: string): CompanyApplication[] =>
  rows<ApplicationRow>(database, 'select * from company_applications where owner = ? order by rowid', owner).map((found) =>
    applicationIn(database, found),
  );

/** Others learn nothing of an application, not even that it is there. */
export function ownApplication(database: Database, owner: string, id: string): CompanyApplication {
  const found = row<ApplicationRow>(database, 'select * from company_applications where owner = ? and id = ?', owner, id);
  return found ? applicationIn(database, found) : refuse(404, 'This application is not among yours.');
}

/** The company whose own address this is. */
export function companyAt(database: Database, email: string): { name: string; owner: string } | undefined {
  const found = row<ApplicationRow>(
    database,
    `select * from company_applications where lower(record ->> '$.email.address') = lower(?) and record ->> '$.status' in ('paid', 'formed')`,
    email,
  );
  if (!found) return undefined;
  const { companyId = '', data } = JSON.parse(found.record) as Kept;
  const company = companyById(database, companyId);
  return { name: (company && companyName(company)) || data.issuer, owner: company?.owner ?? found.owner };
}

/** Whose applications wait for their fees. */
export const unpaidApplicants = (database: Database): string[] =>
  rows<{ owner: string }>(database, `select distinct owner from company_applications where record ->> '$.status' = 'saved'`).map(
    ({ owner }) => owner,
  );

/** Where any application stands, whoever asks. */
export const statusOf = (database: Database, id: string): CompanyApplication['status'] =>
  applicationIn(database, row<ApplicationRow>(database, 'select * from company_applications where id = ?', id)!).status;

const isPaid = ({ status }: Pick<Kept, 'status'>): boolean => status === 'paid' || status === 'formed';

export function changeApplication(database: Database, { id, updatedAt, ...before }: CompanyApplication, changed: Partial<Kept>): void {
  const next = { ...before, ...changed };
  const { address, held } = next.email;
  // Once the fees are there, the address that was held for the company is its own.
  if (held && isPaid(next)) linkHeldAddress(database, address);
  const record = JSON.stringify({ ...next, email: { address, ...(held && !isPaid(next) && { held }) } });
  run(database, 'update company_applications set record = ?, updated_at = ? where id = ?', record, Date.now(), id);
}

interface Application {
  applicant: CompanyApplication['applicant'];
  data: Record<string, unknown>;
  companyEmail: { address: string; name: string; domain: string };
  design: string;
}

export const isEmail = (text: string): boolean => text.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
export const need = (value: string, what: string, field?: string): void => {
  if (!value.trim()) refuse(400, `Fill in: ${what}`, { field });
};
export const needCountry = (code: string, what: string, field?: string): void => {
  if (!dialOf(code)) refuse(400, `Fill in: ${what}`, { field });
};

/** The addresses that prove themselves by the sign-in. */
export const ownAddresses = (platform: Platform, person: Person): string[] => [
  ...new Set(
    [
      person.email,
      ...ownMailboxes(platform.database, person.id).flatMap(({ address, sender_address }) => [address, sender_address]),
    ].filter(Boolean),
  ),
];

/** What an application says, once it can be taken. A new address is held for its company, in place of one that was held before. */
function readApplication(
  platform: Platform,
  person: Person,
  { applicant, data, companyEmail }: Application,
  before?: Kept['email'],
): Pick<Kept, 'applicant' | 'data' | 'email'> {
  const { database, settings } = platform;
  need(applicant.name, 'Your name', 'applicantName');
  need(applicant.street, 'Street', 'applicantStreet');
  need(applicant.postalCode, 'Postal code', 'applicantPostalCode');
  need(applicant.city, 'City', 'applicantCity');
  needCountry(applicant.country, 'Country', 'applicantCountry');
  if (!applicant.phones.some(({ value }) => value.trim())) refuse(400, 'Fill in: Phone', { field: 'applicantPhone' });
  if (!ownAddresses(platform, person).includes(applicant.email)) refuse(400, 'Choose one of your own email addresses');
  const said = readData(data);
  for (const { key, label } of fieldsOf(SECTIONS, NEEDED)) need(said[key] ?? '', label, key);

  let address = companyEmail.address.trim().toLowerCase();
  const isNew = !address;
  if (isNew) {
    const name = companyEmail.name.trim().toLowerCase();
    if (!/^[a-z\d](?:[\w.-]{0,62}[a-z\d])?$/.test(name))
      refuse(400, 'Write a name for the company’s email, such as info', { field: 'companyEmailName' });
    if (companyEmail.domain !== settings.memberDomain) refuse(400, 'Choose a domain for the company’s email');
    address = `${name}@${companyEmail.domain}`;
  } else if (!isEmail(address)) refuse(400, 'Write the company’s email, such as office@company.example', { field: 'companyEmailAddress' });
  let email = before;
  if (email?.address !== address) {
    if (email?.held) releaseAddress(database, email.address);
    const own = ownMailbox(database, person.id);
    if (isNew && !own) refuse(409, 'The company’s email needs a mailbox of your own. Register yours in the address book first.');
    if (isNew && own) holdAddress(platform, own.id, address, 'companyEmailName');
    email = { address, held: isNew };
  }
  return { applicant, data: picked(said, APPLICATION_KEYS), email };
}

function addCards(platform: Platform, person: Person, { applicant, data: { issuer }, email }: ReturnType<typeof readApplication>): void {
  addCard(platform, person, applicant);
  addCard(platform, person, { name: issuer, organization: issuer, email: email.address });
}

/** Takes an application and gives its id. */
export function apply(platform: Platform, person: Person, application: Application, requestId: string): string {
  const said = readApplication(platform, person, application);
  addCards(platform, person, said);
  const kept: Kept = {
    ...{ no: '', companyNumber: '', status: 'applied', ...said, holders: [], design: application.design },
    designer: { own: false, left: DESIGN_CHANGES },
    zone: ZONE,
    requestId,
  };
  const id = randomUUID();
  run(platform.database, 'insert into company_applications values (?, ?, ?, ?)', id, person.id, JSON.stringify(kept), Date.now());
  return id;
}

/** The answer to an application was lost, and it comes again: with what its member has changed in it since. */
export function applyAgain(platform: Platform, person: Person, id: string, application: Application): void {
  const before = ownApplication(platform.database, person.id, id);
  const said = readApplication(platform, person, application, before.email);
  const { applicant, data, email } = before;
  if (JSON.stringify(said) === JSON.stringify({ applicant, data, email })) return;
  if (before.status !== 'applied') refuse(409, `${data.issuer} is in the register already, and further on its road. Open it in the list.`);
  addCards(platform, person, said);
  changeApplication(platform.database, before, said);
}
