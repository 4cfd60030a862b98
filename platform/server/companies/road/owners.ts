// The share capital of an application, and who owns it. Several windows may have them open, so a save says what it changed.
import { randomUUID } from 'node:crypto';
import { CAPITAL_KEYS, picked } from '#company/rules/application-fields.ts';
import type { CompanyApplication, CompanyHolder } from '#company/rules/records.ts';
import { addressOf } from '#company-register/rules/cards.ts';
import type { Change } from '#page/rules/record-changes.ts';
import type { Person } from '../../base/people/sessions.ts';
import type { Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { merged } from '../../base/requests/record-changes.ts';
import { readData } from '../data-form.ts';
import { takeNumber } from '../store.ts';
import { changeApplication, isEmail, MOST_OWNERS, need, needCountry, ownApplication } from './applications.ts';
import { addCard, cardsOf, type Registered } from './cards.ts';
import { dueNow } from './fees.ts';

/** An owner of the address book, or somebody who is registered here. */
interface SentOwner {
  contactId: string;
  company: boolean;
  /** A saved owner who keeps the name under which they were saved. */
  kept: string;
  contact?: Registered;
  shares: string;
}

type Capital = Record<string, string>;

interface Asked {
  platform: Platform;
  person: Person;
  application: CompanyApplication;
}

function openApplication(platform: Platform, person: Person, id: string): Asked {
  const application = ownApplication(platform.database, person.id, id);
  if (application.status === 'formed') refuse(409, 'The company is formed. Its owners stand in the register.');
  return { platform, person, application };
}

/** Takes all that a form says: these are the owners, and no others. */
export function saveOwners(
  platform: Platform,
  person: Person,
  id: string,
  { capital, holders }: { capital: Record<string, unknown>; holders: readonly SentOwner[] },
): void {
  const asked = openApplication(platform, person, id);
  keep(
    asked,
    readData(capital),
    holders.map((owner) => readOwner(asked, randomUUID(), owner)),
  );
}

/** Lays what was changed over the application as it is now. Where somebody else changed the same, the member is asked whose counts. */
export function changeOwners(
  platform: Platform,
  person: Person,
  id: string,
  changes: readonly Change[],
  ownerIn: (sent: unknown) => SentOwner,
): void {
  const asked = openApplication(platform, person, id);
  const { capital, holders } = asked.application;
  const kept = picked(capital ?? {}, CAPITAL_KEYS);
  const readChange = ({ path, from, to }: Change): Change => {
    const [part, name = '', field] = path;
    const odd = (): never => refuse(400, 'This request could not be read.');
    if (part === 'capital' && path.length === 2) return { path, from, to: readData({ [name]: to ?? '' })[name] ?? odd() };
    if (part !== 'holders') return odd();
    // The order of the owners.
    if (!name) return path.length === 2 ? { path, from, to } : odd();
    if (path.length === 2) return { path, from, ...(to !== undefined && { to: { ...readOwner(asked, name, ownerIn(to)), id: name } }) };
    return field === 'shares' && path.length === 3 ? { path, from, to: String(to) } : odd();
  };
  const next = merged({ capital: kept, holders }, changes.map(readChange));
  keep(asked, next.capital, next.holders);
}

/** The first time the application gets its numbers. */
function keep({ platform: { database }, application }: Asked, capital: Capital, owners: readonly CompanyHolder[]): void {
  const { currency = '', shares = '', nominal = '', shareType = '' } = capital;
  need(currency, 'Currency', 'currency');
  need(shares, 'Number of shares', 'shares');
  need(nominal, 'Nominal value', 'nominal');
  if (owners.length === 0) refuse(400, 'Name at least one beneficial owner');
  if (owners.length > MOST_OWNERS) refuse(400, `At most ${MOST_OWNERS} beneficial owners`);
  for (const { name, shares: own } of owners)
    if (!/^[1-9]\d{0,29}$/.test(own)) refuse(400, `${name}: write the shares as a whole number, such as 1.000`);
  const held = owners.reduce((sum, owner) => sum + BigInt(owner.shares), 0n);
  if (held !== BigInt(shares)) refuse(400, 'Together the owners hold all the shares, no more and no fewer');

  const number = application.no ? undefined : takeNumber(database);
  const digits = String(number ?? '').padStart(6, '0');
  const isFree = application.status === 'applied' && Number(dueNow()) === 0;
  changeApplication(database, application, {
    capital: { currency, shares, nominal, shareType: shareType || 'Ordinary shares' },
    holders: [...owners],
    ...(number && { no: `CR-${digits}`, companyNumber: `ENF-SBX-${digits}`, savedAt: new Date().toISOString() }),
    ...(application.status === 'applied' && { status: 'saved' }),
    ...(isFree && { status: 'paid', paid: { amount: '0.00', at: new Date().toISOString() } }),
  });
}

const readOwner = (asked: Asked, id: string, owner: SentOwner): CompanyHolder => ({
  id,
  ...(owner.contact ? registeredOwner(asked, owner.contact) : chosenOwner(asked, owner)),
  shares: owner.shares,
});

type Somebody = Pick<CompanyHolder, 'name' | 'email' | 'address'> & { id?: string };

function registeredOwner({ platform, person }: Asked, contact: Registered): Somebody {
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
  return { name: name.trim(), email: email.trim(), address: addressOf({ street, postalCode, city, country }) };
}

function chosenOwner({ platform, person, application }: Asked, { contactId, company, kept }: SentOwner): Somebody {
  const before = kept ? application.holders.find(({ id }) => id === kept) : undefined;
  if (before) return before;
  const card = cardsOf(platform, person).find(({ id }) => id === contactId) ?? refuse(400, 'Choose each owner from your Vadozud Evereravo');
  return { name: company ? card.organization : card.name, email: card.email, address: card.address };
}
