// The editor's form: a contact is laid out in its fields, and read back from them.

import { sayAtField } from '#page/forms/say-at-field.ts';
import { h } from '#ui/h.ts';
import { writePast } from '#windows/keyboard/write-past.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { contactBirthday, setContactBirthday, startContactBirthday } from './birthday-fields.ts';
import { write } from './country-picker/form-fields.ts';
import { $ } from './dom.ts';
import {
  buildContactMultiRow,
  CONTACT_EMAIL_LABELS,
  CONTACT_PHONE_LABELS,
  collectContactMultiRows,
  contactMultiOptionsMarkup,
  nameButtons,
  renderContactMultiExtra,
} from './editor-rows.ts';
import {
  addressCountry,
  countries,
  deviceCountry,
  dialledPhone,
  dialOptions,
  isShownPhone,
  isUntouched,
  phoneIn,
  phoneWithPrefix,
  setPhoneFields,
} from './phone-fields.ts';
import { takeNamedTeamMember } from './pickers.ts';
import {
  type Contact,
  type ContactTexts,
  isEmail,
  isPhone,
  isWebAddress,
  LONGEST,
  MOST_ENTRIES,
  type StoredContact,
} from './rules/contact.ts';
import { isMailboxContact } from './rules/contact-list.ts';
import { countryNames } from './rules/country-choice.ts';
import { type ContactFields, contactDisplayName, shownNames } from './rules/edited-contact.ts';
import { phoneWays } from './rules/reach.ts';

/** The fields that hold a text just as it is typed. */
const TEXTS = {
  firstName: '#contactEditorFirstName',
  middleName: '#contactEditorMiddleName',
  lastName: '#contactEditorLastName',
  nickname: '#contactEditorNickname',
  organization: '#contactEditorOrganization',
  jobTitle: '#contactEditorJobTitle',
  department: '#contactEditorDepartment',
  companyWebsite: '#contactEditorWebsite',
  street: '#contactEditorStreet',
  city: '#contactEditorCity',
  region: '#contactEditorRegion',
  postalCode: '#contactEditorPostalCode',
  notes: '#contactEditorNotes',
} as const satisfies Partial<Record<keyof ContactTexts, string>>;
const texts = Object.entries(TEXTS) as [keyof typeof TEXTS, (typeof TEXTS)[keyof typeof TEXTS]][];

const MANAGED = 'Directory email addresses are managed by the administrator';
const inEnglish = countryNames('en');

/** Once, before the form is used. */
export function startContactForm(): void {
  for (const [field, id] of texts) $(id).maxLength = LONGEST[field];
  $('#contactEditorEmailLabel').append(...contactMultiOptionsMarkup(CONTACT_EMAIL_LABELS));
  $('#contactEditorPhoneLabel').append(...contactMultiOptionsMarkup(CONTACT_PHONE_LABELS));
  startContactBirthday();
  fillZuvedizuzCountrySelectors();
  writePast($('fieldset.reach')!);
}

/** Somebody chose the first number's calling code by hand. */
let isCodeChosen = false;

function fillZuvedizuzCountrySelectors(): void {
  const country = $('#contactEditorCountry');
  const prefix = $('#contactEditorPhonePrefix');
  country.append(
    h('option', { value: '' }, 'Choose a country'),
    ...countries.map(({ code, name }) => h('option', { value: name, dataset: { code } }, name)),
  );
  prefix.append(...dialOptions());
  prefix.value = deviceCountry;
  prefix.addEventListener('change', () => {
    isCodeChosen = true;
  });
  country.addEventListener('change', () => {
    const code = country.selectedOptions[0]?.dataset.code;
    // Who moves keeps the number: only a new one takes the new country's code.
    if (code && !isCodeChosen && !isUntouched(prefix, $('#contactEditorPhone'))) prefix.value = code;
    showFirstPhoneWays();
  });
  // From now on the page's picker stands for them.
  country.dataset.countryPicker = 'country';
  prefix.dataset.countryPicker = 'dial';
  window.zuntCountryPicker?.scan($('#contactEditorForm'));
}

/** Selects a stored country, which may be written in any language, or as its code. */
function setContactCountry(stored: string): void {
  const select = $('#contactEditorCountry');
  const text = stored.trim();
  const wanted = text.toLowerCase();
  const match = [...select.options].find(({ value, dataset: { code } }) =>
    code ? [value, code, inEnglish(code)].some((name) => name.toLowerCase() === wanted) : false,
  );
  choose(select, match?.value ?? text);
}

/** Selects a value, which becomes a choice of its own when it is none. */
function choose(select: HTMLSelectElement, value: string): void {
  if (value && ![...select.options].some((option) => option.value === value)) select.append(h('option', { value }, value));
  select.value = value;
}

const setContactPrefix = (stored: string): void => choose($('#contactEditorPrefix'), stored.trim());
const setContactPhone = (stored: string): void => setPhoneFields($('#contactEditorPhonePrefix'), $('#contactEditorPhone'), stored);
const contactPhoneWithPrefix = (number: string): string => phoneWithPrefix($('#contactEditorPhonePrefix'), number);

/** Each opening has rows of its own, in which somebody may have typed. */
let opening = {};

/** Lays a contact out, or empties the form for a new one. The same one `again` leaves whoever stands in the form where they are. */
export function fillContactForm(contact: Partial<StoredContact> = {}, again = false): void {
  if (!again) {
    opening = {};
    // What was looked for belongs to the card before.
    for (const box of $('#contactEditorForm').querySelectorAll<HTMLDetailsElement>('.zunt-address-search')) {
      box.open = false;
      box.querySelector('input')!.value = '';
    }
  }
  const { emails = [], phones = [], messengers = [] } = contact;
  forgetProblem?.();
  const shown = { ...contact, ...shownNames(contact) };
  for (const [field, id] of texts) $(id).value = shown[field] ?? '';
  $('#contactEditorId').value = contact.id ?? '';
  setContactPrefix(contact.prefix ?? '');
  choose($('#contactEditorDivisionCategory'), contact.divisionCategory ?? '');
  $('#contactEditorTeamMember').value = contact.teamMemberId ?? '';
  setContactBirthday(contact.birthday ?? '');

  const email = $('#contactEditorEmail');
  email.value = emails[0]?.value ?? '';
  email.readOnly = isMailboxContact(contact);
  email.title = email.readOnly ? MANAGED : '';
  $('#contactEditorEmailLabel').value = emails[0]?.label ?? 'home';

  // The country decides between countries with one calling code, and is the one that a number without any is dialled in.
  setContactCountry(contact.country ?? '');
  $('#contactEditorPhonePrefix').value = addressCountry() || deviceCountry;
  isCodeChosen = false;
  setContactPhone(phones[0]?.value ?? '');
  $('#contactEditorPhoneLabel').value = phones[0]?.label ?? 'mobile';
  showFirstPhoneWays();

  renderContactMultiExtra($('#contactEditorEmailExtra'), 'email', emails.slice(1), opening);
  renderContactMultiExtra($('#contactEditorPhoneExtra'), 'phone', phones.slice(1), opening);
  renderContactMultiExtra($('#contactEditorMessengerExtra'), 'messenger', messengers, opening);
}

/** What the assistant fills in by himself. */
const FILLED = [
  'firstName',
  'lastName',
  'organization',
  'jobTitle',
  'department',
  'companyWebsite',
  'street',
  'city',
  'region',
  'postalCode',
  'notes',
] as const satisfies (keyof typeof TEXTS)[];

/** A mobile number takes the place of the one called so; a home or work number stays. */
function fillMobile(text: string): void {
  const [label, first, further] = [$('#contactEditorPhoneLabel'), $('#contactEditorPhone'), $('#contactEditorPhoneExtra')];
  const isMobile = label.value === 'mobile';
  const row = [...further.children].find((element) => element.querySelector<HTMLSelectElement>('.contact-multi-label')!.value === 'mobile');
  if (!isMobile && row) {
    write([[row.querySelector<HTMLInputElement>('.contact-multi-value')!, text]]);
  } else if (isMobile || !first.value.trim()) {
    label.value = 'mobile';
    write([[first, text]]);
  } else {
    const added = buildContactMultiRow('phone');
    further.append(added);
    write([[added.querySelector<HTMLInputElement>('.contact-multi-value')!, text]]);
  }
}

/** Writes into the open card as a person would; nothing is saved by it. */
export function fillOpenCard(fields: Readonly<Record<string, unknown>>): void {
  const given = (field: string, take: (text: string) => void): void => {
    if (fields[field] !== undefined && fields[field] !== null) take(String(fields[field]));
  };
  for (const field of FILLED) given(field, (text) => write([[$(TEXTS[field]), text]]));
  given('email', (text) => {
    if (!$('#contactEditorEmail').readOnly) write([[$('#contactEditorEmail'), text]]);
  });
  given('country', (text) => {
    setContactCountry(text);
    write([[$('#contactEditorCountry'), $('#contactEditorCountry').value]]);
  });
  given('birthday', setContactBirthday);
  given('mobilePhone', fillMobile);
  if ('firstName' in fields || 'lastName' in fields)
    $('#contactEditorHeading').textContent = contactDisplayName($('#contactEditorFirstName').value, $('#contactEditorLastName').value);
}

/** Somebody has begun a further row, and may be about to write in it. */
export const hasNewRow = (): boolean => !!document.querySelector('.contact-multi-rows > :not([data-key])');

export function collectContactEditorFields(): ContactFields {
  const typed = Object.fromEntries(texts.map(([field, id]) => [field, $(id).value.trim()])) as Record<keyof typeof TEXTS, string>;
  const email = { label: $('#contactEditorEmailLabel').value, value: $('#contactEditorEmail').value.trim() } as Contact['emails'][number];
  const phone = {
    label: $('#contactEditorPhoneLabel').value,
    value: phoneIn($('#contactEditorPhonePrefix'), $('#contactEditorPhone')),
  } as Contact['phones'][number];
  return {
    ...typed,
    prefix: $('#contactEditorPrefix').value,
    teamMemberId: $('#contactEditorTeamMember').value,
    divisionCategory: $('#contactEditorDivisionCategory').value,
    birthday: contactBirthday(),
    country: $('#contactEditorCountry').value,
    emails: [email, ...collectContactMultiRows($('#contactEditorEmailExtra'), 'email')].filter(({ value }) => value),
    phones: [phone, ...collectContactMultiRows($('#contactEditorPhoneExtra'), 'phone')].filter(({ value }) => value),
    messengers: collectContactMultiRows($('#contactEditorMessengerExtra'), 'messenger'),
  };
}

interface Unusable {
  field: HTMLInputElement;
  reason: string;
}

/** What stands in one of the form's lists: its first entry has a field of its own, the messengers have none. */
const entryFields = (rows: HTMLElement, first?: HTMLInputElement): HTMLInputElement[] =>
  [...(first ? [first] : []), ...rows.querySelectorAll<HTMLInputElement>('.contact-multi-value')].filter(({ value }) => value.trim());

function unusableField(): Unusable | undefined {
  takeNamedTeamMember();
  const member = $('#contactEditorTeamMemberSearch');
  if (member.value.trim()) return { field: member, reason: 'Choose somebody from the list, or empty the field.' };
  const emails = entryFields($('#contactEditorEmailExtra'), $('#contactEditorEmail'));
  const phones = entryFields($('#contactEditorPhoneExtra'), $('#contactEditorPhone'));
  const email = emails.find(({ value }) => !isEmail(value));
  if (email) return { field: email, reason: `"${email.value.trim()}" is not a whole email address.` };
  const phone = phones.find((field) => !isShownPhone(field) && !isPhone(field.value.trim()));
  if (phone)
    return { field: phone, reason: `"${phone.value.trim()}" is not a phone number: only digits, spaces and + ( ) . - can be kept.` };
  const website = $('#contactEditorWebsite');
  if (website.value.trim() && !isWebAddress(website.value))
    return { field: website, reason: `"${website.value.trim()}" is not a web address.` };
  const lists = { 'email addresses': emails, 'phone numbers': phones, messengers: entryFields($('#contactEditorMessengerExtra')) };
  for (const [words, { [MOST_ENTRIES]: field }] of Object.entries(lists))
    if (field) return { field, reason: `A contact has room for ${MOST_ENTRIES} ${words}.` };
  return undefined;
}

let forgetProblem: (() => void) | undefined;

/** Whether all that was typed can be kept. What can't is told at its field: nobody should learn of it after "saved". */
export function isUsable(): boolean {
  forgetProblem?.();
  const odd = unusableField();
  forgetProblem = odd && sayAtField(odd.field, odd.reason);
  return !odd;
}

const ADDRESS = [
  ['street', '#contactEditorStreet'],
  ['city', '#contactEditorCity'],
  ['postalCode', '#contactEditorPostalCode'],
  ['country', '#contactEditorCountry'],
] as const;
export const lacksAddress = (contact: Partial<Contact>): boolean => ADDRESS.some(([field]) => !contact[field]);

/** A letter waits for the whole address: leads to what is missing first, and says why. */
export function askForAddress(contact: Partial<Contact>): void {
  const missing = ADDRESS.find(([field]) => !contact[field]);
  forgetProblem?.();
  if (!missing) return;
  const field = $(missing[1]);
  const words = `${contact.name || 'That contact'}'s address isn't fully on file - opened for you to complete.`;
  forgetProblem = sayAtField(field, words, mayTakeKeyboard());
  // What comes above it a moment later, such as the person's face, moves it down.
  field.scrollIntoView({ block: 'center' });
}

/** The editor's first number, when it can be reached. */
export function firstPhoneNumber(): string {
  const number = dialledPhone(contactPhoneWithPrefix($('#contactEditorPhone').value));
  return phoneWays(number) ? number : '';
}

export function showFirstPhoneWays(): void {
  $('#contactEditorPhoneWays').hidden = !firstPhoneNumber();
  nameButtons($('#contactEditorPhone').parentElement!);
}
