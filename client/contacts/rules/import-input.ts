// What the readers of files make of an entry, before it is a contact.
import { readBirthday, writeBirthday } from './birthday.ts';
import type { ContactEmail, ContactPhone, ContactTexts } from './contact.ts';

/** A loose contact record, as `normalizeContact` reads it. */
export type ImportInput = Readonly<Record<string, unknown>>;

export interface ReadEntry extends Partial<ContactTexts> {
  name: string;
  emails: ContactEmail[];
  phones: ContactPhone[];
  /** Its bytes in base64. No contact holds one; it becomes the face that is shown for them. */
  photo?: string;
  [field: string]: unknown;
}

/** Each value once, in this order. */
export function eachOnce<Entry extends { value: string }>(entries: readonly (Entry | undefined)[]): Entry[] {
  const found = new Map<string, Entry>();
  for (const entry of entries) if (entry?.value && !found.has(entry.value)) found.set(entry.value, entry);
  return [...found.values()];
}

/** Other programs write a street or firm over several lines. */
export const onOneLine = (text: string): string => text.trim().replace(/(?<!\s)\s*[\r\n]+\s*/g, ', ');

/** In the form that contacts keep, where it is a date of one of the usual forms. */
export const birthdayFrom = (text: string): string => writeBirthday(readBirthday(text)) || text.trim();

/** Some programs fold a long line of a vCard within a letter. */
function withWholeLetters(bytes: Uint8Array): Uint8Array {
  const whole = new Uint8Array(bytes.length);
  let length = 0;
  for (let place = 0; place < bytes.length; place += 1) {
    const end = bytes[place] === 13 ? place + 1 : place;
    const isFold = bytes[end] === 10 && (bytes[end + 1] === 32 || bytes[end + 1] === 9);
    const isWithin = isFold && bytes[place - 1]! >= 0x80 && bytes[end + 2]! >> 6 === 2;
    if (isWithin) place = end + 1;
    else whole[length++] = bytes[place]!;
  }
  return whole.subarray(0, length);
}

/** What programs write that know no UTF-8, such as a spreadsheet's plain CSV: the signs of the device's language. */
const OWN_SIGNS: readonly [signs: string, languages: string][] = [
  ['windows-1250', 'pl cs sk hu sl hr ro'],
  ['windows-1251', 'ru uk be bg sr mk'],
  ['windows-1253', 'el'],
  ['windows-1254', 'tr az'],
  ['windows-1255', 'he'],
  ['windows-1256', 'ar fa ur'],
  ['windows-1257', 'et lv lt'],
  ['windows-874', 'th'],
  ['shift_jis', 'ja'],
  ['euc-kr', 'ko'],
  ['big5', 'zh-tw zh-hk zh-hant'],
  ['gb18030', 'zh'],
];
const ownSigns = (language: string): string =>
  OWN_SIGNS.find(([, languages]) => languages.split(' ').some((own) => language.toLowerCase().startsWith(own)))?.[0] ?? 'windows-1252';

/** The words of a file, on a device of this language. */
export function fileText(bytes: Uint8Array, language = new Intl.DateTimeFormat().resolvedOptions().locale): string {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    // One letter that was cut in two makes no other writing of a whole address book.
    const text = new TextDecoder().decode(withWholeLetters(bytes));
    const count = (signs: RegExp): number => text.match(signs)?.length ?? 0;
    return count(/[^\0-\x7f\ufffd]/g) > count(/\ufffd/g) ? text : new TextDecoder(ownSigns(language)).decode(bytes);
  }
}
