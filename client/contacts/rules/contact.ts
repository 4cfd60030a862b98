// The one shape of an address-book entry. Client and server turn whatever claims to be a contact into it, so they agree field by field.

export const EMAIL_LABELS = ['home', 'work', 'other'] as const;
export const PHONE_LABELS = ['mobile', 'home', 'work', 'main', 'other'] as const;
const COMMUNICATION_CHANNELS = ['email', 'phone', 'sms', 'whatsapp', 'post', 'no-phone-calls'] as const;

export type EmailLabel = (typeof EMAIL_LABELS)[number];
export type PhoneLabel = (typeof PHONE_LABELS)[number];
type CommunicationChannel = (typeof COMMUNICATION_CHANNELS)[number];

export interface ContactEmail {
  label: EmailLabel;
  value: string;
}
export interface ContactPhone {
  label: PhoneLabel;
  value: string;
}
export interface ContactMessenger {
  service: string;
  handle: string;
}

/** What a person typed about somebody, each a text of its own. */
export interface ContactTexts {
  prefix: string;
  firstName: string;
  middleName: string;
  lastName: string;
  nickname: string;
  /** The profile of a private team member. */
  teamMemberId: string;
  divisionCategory: string;
  organization: string;
  jobTitle: string;
  department: string;
  companyWebsite: string;
  street: string;
  city: string;
  region: string;
  postalCode: string;
  /** As it was shown when it was chosen. */
  country: string;
  /** `YYYY-MM-DD`, or `--MM-DD` without a year. */
  birthday: string;
  notes: string;
}

interface Consent {
  marketingOptIn: boolean;
  communicationPreferences: CommunicationChannel[];
  consentRecordedAt: string;
}

export interface Contact extends ContactTexts, Consent {
  name: string;
  emails: ContactEmail[];
  phones: ContactPhone[];
  messengers: ContactMessenger[];
  // Always worked out from the lists, for readers that want one value of a kind.
  email: string;
  secondaryEmail: string;
  mobilePhone: string;
  businessPhone: string;
  homePhone: string;
}

export type MailboxStatus = 'active' | 'registered' | 'blocked';

/** A contact as the server keeps and sends it. */
export interface StoredContact extends Contact {
  /** That of a member's mailbox begins with `directory:`, followed by its profile. */
  id: string;
  mailboxStatus?: MailboxStatus;
}

type Input = Readonly<Record<string, unknown>>;

/** Of addresses, of numbers and of handles. */
export const MOST_ENTRIES = 8;
/** In UTF-16 units, as every text is counted. */
export const LONGEST: Readonly<Record<keyof ContactTexts, number>> = {
  prefix: 20,
  firstName: 80,
  middleName: 80,
  lastName: 80,
  nickname: 40,
  teamMemberId: 80,
  divisionCategory: 60,
  organization: 160,
  jobTitle: 120,
  department: 120,
  companyWebsite: 300,
  street: 200,
  city: 100,
  region: 100,
  postalCode: 30,
  country: 100,
  birthday: 10,
  notes: 500,
};
const TEXT_FIELDS = Object.keys(LONGEST) as (keyof ContactTexts)[];

/** Where records of other origins have the same text. */
const ELSEWHERE: Partial<Record<keyof ContactTexts, string>> = {
  firstName: 'givenName',
  lastName: 'familyName',
  organization: 'org',
  jobTitle: 'title',
};
const IN_ADDRESS: Partial<Record<keyof ContactTexts, string>> = {
  street: 'addressLine',
  city: 'city',
  region: 'region',
  postalCode: 'postalCode',
  country: 'country',
};

const record = (value: unknown): Input => (value && typeof value === 'object' ? (value as Input) : {});
const first = (value: unknown): unknown => (Array.isArray(value) ? value[0] : value);

/** Of a list its first element counts; a record is no text. */
function plain(value: unknown): unknown {
  const one = first(value);
  return typeof one === 'object' ? undefined : one;
}
const text = (value: unknown, longest: number): string =>
  String(plain(value) || '')
    .trim()
    .slice(0, longest);

/** The first that holds anything, be it only a blank, which hides those behind it. */
const firstGiven = (...values: unknown[]): unknown => values.map(plain).find(Boolean);

function textOf(input: Input, field: keyof ContactTexts): string {
  const elsewhere = input[ELSEWHERE[field] ?? ''];
  const addressed = record(first(input.address))[IN_ADDRESS[field] ?? ''];
  return text(firstGiven(input[field], elsewhere, addressed), LONGEST[field]);
}

function email(value: unknown): string {
  const address = text(value, 254).toLowerCase();
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address) ? address : '';
}

export const isEmail = (text: string): boolean => !!email(text);

const LONGEST_PHONE = 40;
const phone = (value: unknown): string => text(value, LONGEST_PHONE).replace(/[^0-9+().\-\s]/g, '');

/** Whether all that was typed of a number can be kept. Between its digits people also write a slash. */
export const isPhone = (typed: string): boolean => typed.length <= LONGEST_PHONE && /^[0-9+().\-/\s]*$/.test(typed) && /\d/.test(typed);

/** A web address in its usual form; empty for what is none. */
function webAddress(value: unknown): string {
  const address = text(value, LONGEST.companyWebsite);
  const whole = /^https?:\/\//i.test(address) ? address : `https://${address}`;
  // Browsers take a blank in a site's name for a part of it.
  return address && URL.canParse(whole) && !new URL(whole).hostname.includes('%') ? new URL(whole).href : '';
}

/** Whether a typed web address can be kept as it was meant: one of mail or files would lead elsewhere, a long one would be cut. */
export const isWebAddress = (typed: string): boolean => {
  const address = webAddress(typed);
  return !!address && address === webAddress(address) && !/^(?!https?:)[a-z][a-z\d+.-]*:(?!\d)/i.test(typed.trim());
};

/** Labelled entries, or bare values, of which those that hold nothing usable go. */
function multiEntries<Label extends string>(
  list: unknown,
  labels: readonly Label[],
  usual: Label,
  clean: (value: unknown) => string,
): { label: Label; value: string }[] {
  if (!Array.isArray(list)) return [];
  const found: { label: Label; value: string }[] = [];
  for (const entry of list) {
    const labelled = record(entry);
    const value = clean(typeof entry === 'object' ? labelled.value : entry);
    const label = text(labelled.label, 20).toLowerCase();
    if (value) found.push({ label: labels.find((known) => known === label) ?? usual, value });
  }
  return found;
}

/** Older records have single fields in place of the lists. */
function emailEntries(input: Input): ContactEmail[] {
  const listed = multiEntries(input.emails, EMAIL_LABELS, 'home', email);
  if (listed.length > 0) return listed;
  const slots = [
    { label: 'home', value: input.email },
    { label: 'other', value: input.secondaryEmail },
  ];
  return multiEntries(slots, EMAIL_LABELS, 'home', email);
}

function phoneEntries(input: Input): ContactPhone[] {
  const listed = multiEntries(input.phones, PHONE_LABELS, 'mobile', phone);
  if (listed.length > 0) return listed;
  const slots = [
    { label: 'mobile', value: input.mobilePhone ?? input.mobile ?? input.tel ?? input.phone },
    { label: 'work', value: input.businessPhone ?? input.workPhone },
    { label: 'home', value: input.homePhone },
  ];
  return multiEntries(slots, PHONE_LABELS, 'mobile', phone);
}

function messengerEntries({ messengers }: Input): ContactMessenger[] {
  if (!Array.isArray(messengers)) return [];
  return messengers
    .map((entry) => ({
      service: text(record(entry).service, 40) || 'other',
      handle: text(typeof entry === 'string' ? entry : record(entry).handle, 120),
    }))
    .filter(({ handle }) => handle);
}

/** All usable addresses, numbers and handles of a record, also those that a card has no room for. */
export const wholeLists = (claimed: object): Pick<Contact, 'emails' | 'phones' | 'messengers'> => ({
  emails: emailEntries(record(claimed)),
  phones: phoneEntries(record(claimed)),
  messengers: messengerEntries(record(claimed)),
});

const firstPhone = (phones: readonly ContactPhone[], label: PhoneLabel): string => phones.find((one) => one.label === label)?.value ?? '';
const mobileOf = (phones: readonly ContactPhone[]): string => firstPhone(phones, 'mobile') || (phones[0]?.value ?? '');

function stringList(value: unknown): CommunicationChannel[] {
  const items = Array.isArray(value) ? value : String(value ?? '').split(/[\r\n,;]+/);
  const words = new Set(items.map((item) => text(item, 60).toLowerCase()).filter(Boolean));
  return [...words]
    .slice(0, MOST_ENTRIES)
    .filter((word) => (COMMUNICATION_CHANNELS as readonly string[]).includes(word)) as CommunicationChannel[];
}

/** Consent counts only where a person gave it by hand; it never comes in from elsewhere. */
function consentOf(input: Input, allowed: boolean, now: () => Date): Consent {
  if (!allowed) return { marketingOptIn: false, communicationPreferences: [], consentRecordedAt: '' };
  const marketingOptIn = !!input.marketingOptIn;
  return {
    marketingOptIn,
    communicationPreferences: stringList(input.communicationPreferences),
    consentRecordedAt: marketingOptIn ? text(input.consentRecordedAt, 40) || now().toISOString() : '',
  };
}

function nameOf(input: Input): string {
  const typed = [textOf(input, 'firstName'), textOf(input, 'lastName')].filter(Boolean).join(' ');
  return text(firstGiven(input.name, input.displayName, typed, 'Contact'), 160);
}

/** The contact in any record. What does not fit is left out; `allowConsent` where a person saves contacts by hand. */
export function normalizeContact(
  claimed: object | null | undefined,
  { allowConsent = false, now = () => new Date() }: { allowConsent?: boolean; now?: () => Date } = {},
): Contact {
  const input = record(claimed);
  const texts = Object.fromEntries(TEXT_FIELDS.map((field) => [field, textOf(input, field)])) as unknown as ContactTexts;
  const emails = emailEntries(input).slice(0, MOST_ENTRIES);
  const phones = phoneEntries(input).slice(0, MOST_ENTRIES);
  return {
    name: nameOf(input),
    ...texts,
    companyWebsite: webAddress(input.companyWebsite),
    emails,
    phones,
    messengers: messengerEntries(input).slice(0, MOST_ENTRIES),
    email: emails[0]?.value ?? '',
    secondaryEmail: emails[1]?.value ?? '',
    mobilePhone: mobileOf(phones),
    businessPhone: firstPhone(phones, 'work'),
    homePhone: firstPhone(phones, 'home'),
    ...consentOf(input, allowConsent, now),
  };
}

function mergeArrayField<Entry>(kept: readonly Entry[], more: readonly Entry[], key: (entry: Entry) => string): Entry[] {
  const there = new Set(kept.map(key));
  const fresh = more.filter((entry) => !there.has(key(entry)) && there.add(key(entry)));
  return [...kept, ...fresh].slice(0, MOST_ENTRIES);
}

const labelled = ({ label, value }: ContactEmail | ContactPhone): string => `${label}|${value}`;

/** Two cards of one person in one: everything that `primary` says, and from `secondary` what it leaves open. */
export function mergeContacts(primary: object, secondary: object): Contact {
  const kept = normalizeContact(primary, { allowConsent: true });
  const other = normalizeContact(secondary);
  const texts = Object.fromEntries(TEXT_FIELDS.map((field) => [field, kept[field] || other[field]]));
  return normalizeContact(
    {
      ...kept,
      ...texts,
      emails: mergeArrayField(kept.emails, other.emails, labelled),
      phones: mergeArrayField(kept.phones, other.phones, labelled),
      messengers: mergeArrayField(kept.messengers, other.messengers, ({ service, handle }) => `${service}|${handle}`),
    },
    { allowConsent: true },
  );
}

/** What two cards of one person have in common: the first address, else the first number, else name and organisation. */
export function contactIdentity(contact: object): string {
  const input = record(contact);
  const address = emailEntries(input)[0]?.value;
  if (address) return address;
  // Any number at all stands for a missing mobile one.
  const number = mobileOf(phoneEntries(input));
  if (number) return number;
  return `${nameOf(input)}|${textOf(input, 'organization')}`.toLowerCase();
}

/** Other programs write a number with other blanks. */
export const plainNumber = (number: string): string => number.replace(/[\s().\-/]/g, '');

/** Whom a card from elsewhere may stand for. Families and firms share a number, so beside one the name has to agree as well. */
export function knownPerson(contact: object): string {
  const input = record(contact);
  const number = mobileOf(phoneEntries(input));
  if (!number || emailEntries(input).length > 0) return contactIdentity(input);
  return `${plainNumber(number)}|${nameOf(input).normalize().toLowerCase().replace(/\s+/g, ' ')}`;
}

/** Can this contact be reached? */
export function usableContact(contact: object): boolean {
  const input = record(contact);
  return emailEntries(input).length > 0 || phoneEntries(input).length > 0;
}
