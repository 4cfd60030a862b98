// The applications on the company road. The register makes every move: applied, saved with its owners, paid, formed.
import { randomUUID } from 'node:crypto';
import type { CompanyApplication, CompanyHolder } from '#company/rules/records.ts';
import { addressOf } from '#company-register/rules/cards.ts';
import { fieldsOf, NEEDED } from '#company-register/rules/road.ts';
import { dialOf } from '#contacts/rules/phone-numbers.ts';
import { type Database, row, rows, run } from '../../base/database.ts';
import type { Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import type { Person } from '../../base/sessions.ts';
import { linkHouseAddress } from '../../mail/linked-addresses.ts';
import { mailboxesOf } from '../../mail/mailboxes.ts';
import { ZONE } from '../board.ts';
import { readData, SECTIONS } from '../data-form.ts';
import { takeNumber } from '../store.ts';
import { addCard, cardsOf, type Registered } from './cards.ts';
import { dueNow, transferredAt } from './fees.ts';

export const applicationTables = [
  `create table company_applications (
     id text primary key, owner text not null references people on delete cascade, record text not null, updated_at integer not null);
   create index company_applications_of_owner on company_applications (owner);`,
];

/** What is kept of an application. */
type Kept = Omit<CompanyApplication, 'id' | 'updatedAt'>;

const DESIGN_CHANGES = 10;
export const MOST_OWNERS = 20;

interface ApplicationRow {
  id: string;
  record: string;
  updated_at: number;
}

/** An application as it stands: once its fees have come in by transfer it is paid. */
function applicationIn(database: Database, { id, record, updated_at }: ApplicationRow): CompanyApplication {
  const kept = JSON.parse(record) as Kept;
  const at = kept.status === 'saved' ? transferredAt(database, kept.no) : undefined;
  const paid: Partial<Kept> | undefined = at ? { status: 'paid', paying: false, paid: { amount: dueNow(), at } } : undefined;
  return { id, ...kept, ...paid, updatedAt: new Date(updated_at).toISOString() };
}

export const applicationsOf = (database: Database, owner: string): CompanyApplication[] =>
  rows<ApplicationRow>(database, 'select * from company_applications where owner = ? order by rowid', owner).map((found) =>
    applicationIn(database, found),
  );

/** Others learn nothing of an application, not even that it is there. */
export function ownApplication(database: Database, owner: string, id: string): CompanyApplication {
  const found = row<ApplicationRow>(database, 'select * from company_applications where owner = ? and id = ?', owner, id);
  return found ? applicationIn(database, found) : refuse(404, 'This application is not among yours.');
}

/** Where any application stands, whoever asks. */
export const statusOf = (database: Database, id: string): CompanyApplication['status'] =>
  applicationIn(database, row<ApplicationRow>(database, 'select * from company_applications where id = ?', id)!).status;

export function changeApplication(database: Database, { id, updatedAt, ...before }: CompanyApplication, changed: Partial<Kept>): void {
  const record = JSON.stringify({ ...before, ...changed });
  run(database, 'update company_applications set record = ?, updated_at = ? where id = ?', record, Date.now(), id);
}

export interface Application {
  applicant: CompanyApplication['applicant'];
  data: Record<string, unknown>;
  companyEmail: { address: string; name: string; domain: string };
  design: string;
}

const isEmail = (text: string): boolean => text.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
const need = (value: string, what: string, field?: string): void => {
  if (!value.trim()) refuse(400, `Fill in: ${what}`, { field });
};
const needCountry = (code: string, what: string, field?: string): void => {
  if (!dialOf(code)) refuse(400, `Fill in: ${what}`, { field });
};

/** The addresses that prove themselves by the sign-in. */
export const ownAddresses = (platform: Platform, person: Person): string[] => [
  ...new Set(
    [person.email, ...mailboxesOf(platform, person).flatMap(({ address, sender_address }) => [address, sender_address])].filter(Boolean),
  ),
];

/** Takes an application and gives its id. */
export function apply(platform: Platform, person: Person, { applicant, data, companyEmail, design }: Application): string {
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
  const { issuer = '', issuerShort = '', legalForm = '', isic = '', description = '' } = said;

  let address = companyEmail.address.trim().toLowerCase();
  if (!address) {
    const name = companyEmail.name.trim().toLowerCase();
    if (!/^[a-z\d](?:[\w.-]{0,62}[a-z\d])?$/.test(name))
      refuse(400, 'Write a name for the company’s email, such as info', { field: 'companyEmailName' });
    if (companyEmail.domain !== settings.memberDomain) refuse(400, 'Choose a domain for the company’s email');
    address = `${name}@${companyEmail.domain}`;
    linkHouseAddress(platform, mailboxesOf(platform, person)[0]!.id, address);
  } else if (!isEmail(address)) refuse(400, 'Write the company’s email, such as office@company.example', { field: 'companyEmailAddress' });

  const { country, ...someone } = applicant;
  addCard(platform, person, { ...someone, country });
  addCard(platform, person, { name: issuer, organization: issuer, email: address });
  const kept: Kept = {
    no: '',
    companyNumber: '',
    status: 'applied',
    data: { issuer, issuerShort, legalForm, isic, description },
    applicant,
    email: { address },
    holders: [],
    design,
    designer: { own: false, left: DESIGN_CHANGES },
    zone: ZONE,
  };
  const id = randomUUID();
  run(database, 'insert into company_applications values (?, ?, ?, ?)', id, person.id, JSON.stringify(kept), Date.now());
  return id;
}

/** An owner of the address book, or somebody who is registered here. */
export interface SentOwner {
  contactId: string;
  company: boolean;
  kept: string;
  contact?: Registered;
  shares: string;
}

/** Keeps the share capital and who owns it. The first time the application gets its numbers. */
export function saveOwners(
  platform: Platform,
  person: Person,
  id: string,
  { capital: sent, holders }: { capital: Record<string, unknown>; holders: SentOwner[] },
): void {
  const { database } = platform;
  const application = ownApplication(database, person.id, id);
  if (application.status === 'formed') refuse(409, 'The company is formed. Its owners stand in the register.');
  const { currency = '', shares = '', nominal = '', shareType = '' } = readData(sent);
  need(currency, 'Currency', 'currency');
  need(shares, 'Number of shares', 'shares');
  need(nominal, 'Nominal value', 'nominal');
  if (holders.length === 0) refuse(400, 'Name at least one beneficial owner');
  if (holders.length > MOST_OWNERS) refuse(400, `At most ${MOST_OWNERS} beneficial owners`);
  const cards = cardsOf(platform, person);
  const owners = holders.map((owner): CompanyHolder => {
    const somebody = owner.contact ? registeredOwner(platform, person, owner.contact) : chosenOwner(application, cards, owner);
    if (!/^[1-9]\d{0,29}$/.test(owner.shares)) refuse(400, `${somebody.name}: write the shares as a whole number, such as 1.000`);
    return { ...somebody, shares: owner.shares };
  });
  const held = owners.reduce((sum, owner) => sum + BigInt(owner.shares), 0n);
  if (held !== BigInt(shares)) refuse(400, 'Together the owners hold all the shares, no more and no fewer');

  const number = application.no ? undefined : takeNumber(database);
  const digits = String(number ?? '').padStart(6, '0');
  const isFree = application.status === 'applied' && Number(dueNow()) === 0;
  changeApplication(database, application, {
    capital: { currency, shares, nominal, shareType: shareType || 'Ordinary shares' },
    holders: owners,
    ...(number && { no: `CR-${digits}`, companyNumber: `ENF-SBX-${digits}`, savedAt: new Date().toISOString() }),
    ...(application.status === 'applied' && { status: 'saved' }),
    ...(isFree && { status: 'paid', paid: { amount: '0.00', at: new Date().toISOString() } }),
  });
}

function registeredOwner(platform: Platform, person: Person, contact: Registered): Omit<CompanyHolder, 'shares'> {
  const { name, email, street = '', postalCode = '', city = '', country = '' } = contact;
  need(name, 'Name of the new owner');
  for (const [value, what] of [
    [street, 'Street'],
    [postalCode, 'Postal code'],
    [city, 'City'],
  ] as const) {
    need(value, `${what} of ${name}`);
  }
  needCountry(country, `Country of ${name}`);
  if (email && !isEmail(email)) refuse(400, `${name}: write an email such as office@company.example`);
  addCard(platform, person, contact);
  return { id: randomUUID(), name: name.trim(), email: email.trim(), address: addressOf({ street, postalCode, city, country }) };
}

function chosenOwner(
  { holders }: CompanyApplication,
  cards: ReturnType<typeof cardsOf>,
  { contactId, company, kept }: SentOwner,
): Omit<CompanyHolder, 'shares'> {
  const before = kept ? holders.find(({ id }) => id === kept) : undefined;
  if (before) return before;
  const card = cards.find(({ id }) => id === contactId) ?? refuse(400, 'Choose each owner from your Vadozud Evereravo');
  const name = company ? card.organization : card.name;
  return { id: randomUUID(), name, email: card.email, address: card.address };
}
