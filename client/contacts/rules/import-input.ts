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

/** The words of a file. Older programs write in the device's own signs, which are no UTF-8. */
export function fileText(bytes: Uint8Array): string {
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}
