// vCards as programs write them: of versions 2.1 to 4.0, with folded lines, grouped properties and signs in several codings.
import type { ContactEmail, ContactPhone } from './contact.ts';
import { birthdayFrom, eachOnce, fileText, onOneLine, type ReadEntry } from './import-input.ts';

interface Property {
  name: string;
  /** In capitals. */
  parameters: string;
  value: string;
}

const isQuotedPrintable = (line: string): boolean => /^[^:]*QUOTED-PRINTABLE/i.test(line.slice(0, 200));

/** The file's lines, each in one piece. */
function* wholeLines(text: string): Generator<string> {
  const ending = text.includes('\n') ? '\n' : '\r';
  let line = '';
  let goesOn = false;
  for (let start = 0; start < text.length; ) {
    const end = text.indexOf(ending, start);
    const next = text.slice(start, end < 0 ? text.length : end).replace(/\r$/, '');
    start = end < 0 ? text.length : end + 1;
    if (goesOn) line = line.slice(0, -1) + next;
    else if (/^[ \t]/.test(next)) line += next.slice(1);
    else {
      if (line) yield line;
      line = next;
    }
    goesOn = next.endsWith('=') && isQuotedPrintable(line);
  }
  if (line) yield line;
}

/** Where the value begins: a parameter in quotes may hold a colon as well. */
function colonOf(line: string): number {
  const first = line.indexOf(':');
  if (!line.slice(0, first).includes('"')) return first;
  let quoted = false;
  for (let place = 0; place < line.length; place += 1) {
    if (line[place] === '"') quoted = !quoted;
    else if (line[place] === ':' && !quoted) return place;
  }
  return first;
}

function fromQuotedPrintable(text: string, parameters: string): string {
  const coding = /CHARSET="?([\w-]+)/.exec(parameters)?.[1];
  return text.replace(/(?:=[\dA-F]{2})+/gi, (signs) => {
    const bytes = Uint8Array.from(signs.slice(1).split('='), (pair) => Number.parseInt(pair, 16));
    try {
      return coding && coding !== 'UTF-8' ? new TextDecoder(coding).decode(bytes) : fileText(bytes);
    } catch {
      return fileText(bytes);
    }
  });
}

const READ = new Set(['FN', 'N', 'ORG', 'TITLE', 'EMAIL', 'TEL', 'ADR', 'BDAY', 'NOTE', 'PHOTO']);

function property(line: string): Property | undefined {
  const colon = colonOf(line);
  if (colon < 0) return undefined;
  const [, name = '', parameters = ''] = /^(?:[\w-]+\.)?([\w-]+)(?:;(.*))?$/s.exec(line.slice(0, colon).trim().toUpperCase()) ?? [];
  if (!READ.has(name)) return undefined;
  const value = line.slice(colon + 1).trim();
  return { name, parameters, value: isQuotedPrintable(line) ? fromQuotedPrintable(value, parameters) : value };
}
const unescaped = (text: string): string =>
  text.replace(/\\([\\,;:n])/gi, (_, sign: string) => (sign.toLowerCase() === 'n' ? '\n' : sign)).replaceAll('\r\n', '\n');

/** The parts between semicolons that are not escaped. */
function partsOf(value = ''): string[] {
  const parts = [''];
  for (const piece of value.match(/\\.|;|[^\\;]+|\\$/gs) ?? []) {
    if (piece === ';') parts.push('');
    else parts[parts.length - 1] += piece;
  }
  return parts.map((part) => onOneLine(unescaped(part)));
}

/** Newer versions write numbers and addresses as links. */
const withoutScheme = (text: string): string =>
  unescaped(text)
    .replace(/^(?:tel|mailto):/i, '')
    .replace(/;ext=/i, ' ')
    .trim();

function emailsOf(properties: readonly Property[]): ContactEmail[] {
  const entries = properties.map(({ parameters, value }): ContactEmail & { isMain: boolean } => ({
    label: parameters.includes('WORK') ? 'work' : parameters.includes('HOME') ? 'home' : 'other',
    value: withoutScheme(value),
    isMain: parameters.includes('INTERNET'),
  }));
  return eachOnce([entries.find(({ isMain }) => isMain), ...entries]).map(({ label, value }) => ({ label, value }));
}

const PHONE_TYPES = [
  ['CELL', 'mobile'],
  ['FAX', 'other'],
  ['WORK', 'work'],
  ['HOME', 'home'],
  ['MAIN', 'main'],
] as const;

/** The number that counts as the mobile one comes first, then one of the firm and one at home, then all others. */
function phonesOf(properties: readonly Property[]): ContactPhone[] {
  const entries = properties.map(({ parameters, value }): ContactPhone => {
    const label = PHONE_TYPES.find(([type]) => parameters.includes(type))?.[1] ?? 'other';
    return { label, value: withoutScheme(value) };
  });
  const first = (label: string) => entries.find((entry) => entry.label === label);
  return eachOnce([first('mobile') ?? entries[0], first('work'), first('home'), ...entries]);
}

/** A photograph that the card holds itself. Any other would have to be fetched from whoever wrote the card. */
function photoOf(properties: readonly Property[]): string | undefined {
  for (const { parameters, value } of properties) {
    const [address] = /^data:image\/[^,]*;?base64\\?,/i.exec(value) ?? [];
    if (address) return value.slice(address.length);
    if (/ENCODING="?B|(?:^|;)BASE64/.test(parameters)) return value;
  }
  return undefined;
}

function entryOf(properties: readonly Property[]): ReadEntry {
  const all = (name: string) => properties.filter((one) => one.name === name && one.value);
  const text = (name: string): string => unescaped(all(name)[0]?.value ?? '');
  const [lastName = '', firstName = ''] = partsOf(all('N')[0]?.value);
  const [, , street = '', city = '', region = '', postalCode = '', country = ''] = partsOf(all('ADR')[0]?.value);
  const [organization = '', ...departments] = partsOf(all('ORG')[0]?.value);
  const birthday = birthdayFrom(text('BDAY'));
  return {
    name: onOneLine(text('FN')) || [firstName, lastName].filter(Boolean).join(' ') || organization || 'Contact',
    firstName,
    lastName,
    organization,
    department: departments.filter(Boolean).join(', '),
    jobTitle: onOneLine(text('TITLE')),
    emails: emailsOf(all('EMAIL')),
    phones: phonesOf(all('TEL')),
    street,
    city,
    region,
    postalCode,
    country,
    birthday: all('BDAY')[0]?.parameters.includes('OMIT-YEAR') ? birthday.replace(/^\d{4}/, '-') : birthday,
    notes: text('NOTE').trim(),
    photo: photoOf(all('PHOTO')),
  };
}

/** One entry after the other, so that the page can do other things between them. */
export function* parseVcards(text: string): Generator<ReadEntry> {
  let properties: Property[] = [];
  let isInCard = false;
  for (const line of wholeLines(text.replace(/^\uFEFF/, ''))) {
    const [, edge] = /^\s*(BEGIN|END):VCARD\s*$/i.exec(line) ?? [];
    if (edge) {
      // A file may have lost the end of a card.
      if (properties.length > 0) yield entryOf(properties);
      properties = [];
      isInCard = edge.toUpperCase() === 'BEGIN';
    } else if (isInCard) {
      const read = property(line);
      if (read) properties.push(read);
    }
  }
  if (properties.length > 0) yield entryOf(properties);
}
