// Contacts of tables, as mail programs and spreadsheets write them.
import { writeBirthday } from './birthday.ts';
import type { ContactEmail, ContactPhone, ContactTexts, PhoneLabel } from './contact.ts';
import { ABROAD, BIRTH, dayAbroad, dayInEnglish, isMailAbroad, phoneAbroad, plainHeader, saidLabel } from './csv-field-names.ts';
import { birthdayFrom, eachOnce, onOneLine, type ReadEntry } from './import-input.ts';

/** Spreadsheets of many countries put semicolons between fields, copied tables tabs. */
function separatorOf(text: string): string {
  // On a tie the earlier sign of this list wins, since the reduce below replaces it only for a
  // greater count; a text with none of them is read with commas.
  const counts = new Map([',', ';', '\t'].map((sign) => [sign, 0]));
  // A doubled quote inside a field flips this twice and so leaves it as it was.
  let quoted = false;
  for (const sign of text) {
    if (sign === '"') quoted = !quoted;
    else if (quoted) continue;
    // A note before the table has no fields.
    else if (sign === '\n' && [...counts.values()].some(Boolean)) break;
    else if (counts.has(sign)) counts.set(sign, counts.get(sign)! + 1);
  }
  return [...counts].reduce((most, one) => (one[1] > most[1] ? one : most))[0];
}

/** One row after the other; blank ones are left out. */
function* parseCsvRows(file: string): Generator<string[]> {
  // A leading "sep=;" line is dropped, not obeyed: the separator is counted from what follows.
  const text = file.replace(/^\uFEFF/, '').replace(/^sep=.\r?\n/i, '');
  const separator = separatorOf(text);
  // Each character falls under one of the alternatives, so no text is skipped between pieces. The
  // separator is a comma, semicolon or tab and needs no escaping.
  const pieces = new RegExp(`"|\\r|\\n|${separator}|[^"\\r\\n${separator}]+`, 'g');
  let row = [''];
  const write = (words: string): void => {
    row[row.length - 1] += words;
  };
  for (let piece = pieces.exec(text); piece; piece = pieces.exec(text)) {
    const [sign] = piece;
    if (sign === '"') {
      // Reads to the closing quote by moving lastIndex itself, so separators and line breaks
      // inside stay text. A doubled quote writes one and goes on: "a ""b""" gives a "b". A quote
      // that is never closed takes the rest of the file.
      for (;;) {
        const end = text.indexOf('"', pieces.lastIndex);
        write(text.slice(pieces.lastIndex, end < 0 ? text.length : end));
        pieces.lastIndex = end < 0 ? text.length : end + 1;
        if (text[pieces.lastIndex] !== '"') break;
        write('"');
        pieces.lastIndex += 1;
      }
    } else if (sign === separator) row.push('');
    else if (sign === '\n') {
      if (row.some((cell) => cell.trim())) yield row;
      row = [''];
    } else if (sign !== '\r') write(sign);
  }
  // The last row may end without a line break.
  if (row.some((cell) => cell.trim())) yield row;
}

/**
 * Order matters: for each row the first header listed here with a filled cell gives the value, so
 * a business address comes before a home one.
 */
const TEXTS = {
  firstName: ['first name', 'given name'],
  lastName: ['last name', 'family name', 'surname'],
  name: ['name', 'full name', 'display name'],
  organization: ['organization', 'organization name', 'organization 1 - name', 'company'],
  jobTitle: ['job title', 'organization title', 'organization 1 - title', 'title'],
  street: ['address 1 - street', 'business street', 'work address', 'home street', 'home address'],
  city: ['address 1 - city', 'business city', 'work city', 'home city'],
  region: ['address 1 - region', 'business state', 'work state', 'home state'],
  postalCode: ['address 1 - postal code', 'business postal code', 'work zipcode', 'home postal code', 'home zipcode'],
  country: ['address 1 - country', 'business country/region', 'work country', 'home country/region', 'home country'],
} as const satisfies Partial<Record<keyof ContactTexts | 'name', readonly string[]>>;

const EMAIL = ['e-mail 1 - value', 'e-mail address', 'email address', 'email', 'e-mail'];
const SECOND_EMAIL = ['e-mail 2 - value'];
const PHONES = {
  mobile: ['phone 1 - value', 'mobile phone', 'cell phone'],
  work: ['business phone', 'business phone 2', 'work phone', 'phone 2 - value'],
  home: ['home phone', 'home phone 2'],
} as const;
const FURTHER_EMAIL = /^e-?mail \d+ (?:- value|address)$/;
/**
 * The second half takes headers that end in "phone" or "phone 3", whatever stands before, such as
 * "other phone".
 */
const FURTHER_PHONE = /^phone \d+ - value$|\bphone(?: \d+)?$/;

/**
 * Work is tested first, so "business mobile phone" counts as work.
 */
const labelOf = (header: string): PhoneLabel =>
  /business|work/.test(header) ? 'work' : /home/.test(header) ? 'home' : /mobile|cell/.test(header) ? 'mobile' : 'other';

/** One table puts several values of a kind into one field. */
const values = (cell: string): string[] => cell.split(':::').map((value) => value.trim());

const KNOWN = new Set([...Object.values(TEXTS).flat(), ...EMAIL, ...Object.values(PHONES).flat(), ...Object.values(ABROAD).flat()]);
/** A note can stand before the table. */
const MOST_BEFORE = 10;

/**
 * Takes as header the first row with at least two known names and drops what stood before it.
 * Where none is found, the first row serves as header and the others already read are handed back
 * as data.
 */
function headersIn(rows: Generator<string[]>): { headers: string[]; before: string[][] } {
  const before: string[][] = [];
  // Steps by hand because leaving a for...of loop early would close the generator, and the caller
  // still reads the remaining rows from it.
  for (let row = rows.next(); !row.done; row = rows.next()) {
    const headers = row.value.map((header) => header.trim().toLowerCase());
    if (headers.filter((header) => KNOWN.has(header) || KNOWN.has(plainHeader(header))).length > 1) return { headers, before: [] };
    before.push(row.value);
    if (before.length > MOST_BEFORE) break;
  }
  // A table of names alone, say.
  const [first = [], ...others] = before;
  return { headers: first.map((header) => header.trim().toLowerCase()), before: others };
}

/** A birthday whose day, month and year stand in columns of their own. */
function inParts(firstOf: (names: readonly string[]) => string): string {
  // Day and month are both needed; a year that is not four digits is left empty. So 3, 4 and 1980
  // become 03, 04 and 1980.
  const [day, month, year] = [firstOf(BIRTH.day), firstOf(BIRTH.month), firstOf(BIRTH.year)];
  if (![day, month].every((part) => /^\d{1,2}$/.test(part))) return '';
  return writeBirthday({ day: day.padStart(2, '0'), month: month.padStart(2, '0'), year: /^\d{4}$/.test(year) ? year : '' });
}

export function* parseCsvContacts(text: string): Generator<ReadEntry> {
  const table = parseCsvRows(text);
  const { headers, before } = headersIn(table);
  // Rows that the header search took come first, so the table keeps its order.
  const rows = (function* () {
    yield* before;
    yield* table;
  })();
  const columns = new Map<string, number>();
  // Of columns with the same header the first counts.
  for (const [column, header] of headers.entries()) if (!columns.has(header)) columns.set(header, column);
  // Beside a job's it is that of the person, such as "Mr.".
  if (columns.has('job title')) columns.delete('title');
  // Keyed by plain headers, for the names in other languages. Headers that become equal this way
  // leave the later column.
  const abroad = new Map([...columns].map(([header, column]) => [plainHeader(header), column]));
  const further = (pattern: RegExp): string[] => [...columns.keys()].filter((header) => pattern.test(header));
  // Gets the whole text, as a single date with a day after the 12th settles the order for each
  // row.
  const inEnglish = dayInEnglish(text);
  const [furtherEmails, furtherPhones] = [further(FURTHER_EMAIL), further(FURTHER_PHONE)];

  for (const row of rows) {
    // A header that the table lacks and a row that is too short both give an empty text.
    const cell = (header: string): string => row[columns.get(header) ?? -1]?.trim() ?? '';
    const first = (names: readonly string[]): string => names.map(cell).find(Boolean) ?? '';
    const firstOf = (names: readonly string[]): string =>
      names.map((header) => row[abroad.get(header) ?? -1]?.trim() ?? '').find(Boolean) ?? '';
    const firstAbroad = (field: keyof typeof ABROAD): string => firstOf(ABROAD[field]);
    // English headers are tried before those of other languages, field by field.
    const texts = Object.fromEntries(
      Object.entries(TEXTS).map(([field, names]) => [field, onOneLine(first(names) || firstAbroad(field as keyof typeof TEXTS))]),
    ) as Record<keyof typeof TEXTS, string>;
    // Beside a "Vorname" a "Name" is the family's.
    if (texts.firstName && !texts.lastName && !first(TEXTS.firstName) && texts.name && !texts.name.includes(texts.firstName))
      Object.assign(texts, { lastName: texts.name, name: '' });
    const name = texts.name || [texts.firstName, texts.lastName].filter(Boolean).join(' ') || texts.organization || 'Contact';

    const email = (label: ContactEmail['label'], written: string) => values(written).map((value) => ({ label, value }));
    const phone = (label: PhoneLabel, written: string) => values(written).map((value): ContactPhone => ({ label, value }));
    /** Some tables say beside a value what it is. */
    const labelBeside = (header: string): PhoneLabel | undefined =>
      saidLabel(cell(header.replace(/ - value$/, ' - label')) || cell(header.replace(/ - value$/, ' - type')));
    // A label beside the value wins over the usual one, but an address knows only work and home,
    // so a label such as "mobile" becomes other.
    const emailIn = (usual: ContactEmail['label'], header = '') => {
      const said = header.endsWith(' - value') ? labelBeside(header) : undefined;
      return email(said === 'work' || said === 'home' ? said : said ? 'other' : usual, cell(header));
    };
    const phoneIn = (usual: PhoneLabel, header = '') => phone((header.endsWith(' - value') && labelBeside(header)) || usual, cell(header));
    // Searches for the header with a filled cell, not for the value, because the label beside it
    // is found through the header.
    const emails = [...emailIn('home', EMAIL.find(cell)), ...emailIn('other', SECOND_EMAIL.find(cell))];
    const phones = Object.entries(PHONES).flatMap(([label, names]) => phoneIn(label as PhoneLabel, names.find(cell)));
    // Patterns catch columns that no list names. English headers such as "e-mail address" match
    // too, so one value can be gathered twice before eachOnce gets the list.
    for (const [header, column] of abroad) {
      const written = row[column]?.trim() ?? '';
      if (isMailAbroad(header, written)) emails.push(...email('other', written));
      const label = phoneAbroad(header, written);
      if (label) phones.push(...phone(label, written));
    }
    if (name === 'Contact' && !emails[0]?.value && !phones[0]?.value) continue;
    // The name worked out above replaces the one in texts, which may be empty. A birthday in
    // separate columns goes before the English column, and that before those of other languages.
    yield {
      ...texts,
      name,
      emails: eachOnce([...emails, ...furtherEmails.flatMap((header) => emailIn('other', header))]),
      phones: eachOnce([...phones, ...furtherPhones.flatMap((header) => phoneIn(labelOf(header), header))]),
      birthday: inParts(firstOf) || birthdayFrom(inEnglish(cell('birthday')) || dayAbroad(firstAbroad('birthday'))),
      notes: cell('notes') || firstAbroad('notes'),
    };
  }
}
