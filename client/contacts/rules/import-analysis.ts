// What would come of contacts from elsewhere: who is new, who is there already, and who cannot be used.
import { leftOut } from './card-room.ts';
import { knownPerson, normalizeContact, type StoredContact, usableContact } from './contact.ts';
import type { ImportInput } from './import-input.ts';

export interface ImportAnalysis {
  usable: ImportInput[];
  /** With markup or signs that nobody types; they are counted among the others as well. */
  unsafe: ImportInput[];
  invalid: ImportInput[];
  duplicatesExisting: ImportInput[];
  duplicatesInBatch: ImportInput[];
  fresh: ImportInput[];
  /** Those of which a part has no room on a card, each with what that is. */
  cut: ImportInput[];
}

const ODD_LINK = /javascript:|data:text\/html/i;
/** All but tab, line feed and carriage return. */
const CONTROL_SIGN = /[^\P{Cc}\t\n\r\u007f-\u009f]/u;

function isUnsafe(text: string): boolean {
  const beforeLastEnd = text.slice(0, Math.max(0, text.lastIndexOf('>')));
  return /<[a-z!/]/i.test(beforeLastEnd) || ODD_LINK.test(text) || CONTROL_SIGN.test(text);
}

function contactImportHasUnsafeContent(value: unknown): boolean {
  if (value && typeof value === 'object') return Object.values(value).some(contactImportHasUnsafeContent);
  return typeof value === 'string' && isUnsafe(value);
}

/** A step for each contact, so that the page can do other things between them. */
export function* analyzeContactImport(raw: readonly ImportInput[], stored: readonly StoredContact[]): Generator<undefined, ImportAnalysis> {
  const found: ImportAnalysis = { usable: [], unsafe: [], invalid: [], duplicatesExisting: [], duplicatesInBatch: [], fresh: [], cut: [] };
  const there = new Map<string, StoredContact>();
  for (const contact of stored) {
    there.set(knownPerson(contact), contact);
    yield;
  }
  const seen = new Set<string>();
  for (const input of raw) {
    yield;
    const { photo: _, ...words } = input;
    if (contactImportHasUnsafeContent(words)) found.unsafe.push(input);
    const contact = normalizeContact(input);
    const person = knownPerson(contact);
    if (!usableContact(contact)) found.invalid.push(input);
    else if (seen.has(person)) found.duplicatesInBatch.push(input);
    else {
      seen.add(person);
      found.usable.push(input);
      (there.has(person) ? found.duplicatesExisting : found.fresh).push(input);
      const words = leftOut(input, there.get(person));
      if (words.length > 0) found.cut.push({ name: `${contact.name}: ${words.join(', ')}` });
    }
  }
  return found;
}

const firstText = (value: unknown): string => {
  const first = Array.isArray(value) ? value[0] : value;
  return String((typeof first === 'object' ? (first as { value?: unknown } | null)?.value : first) ?? '').trim();
};

export const contactImportDisplayName = (input: ImportInput): string => {
  const { name, displayName, email, emails, mobilePhone, tel, phones } = input;
  return [name, displayName, email, emails, mobilePhone, tel, phones].map(firstText).find(Boolean) ?? 'Unnamed entry';
};

export const contactCount = (count: number): string => `${count} ${count === 1 ? 'contact' : 'contacts'}`;

export const importSummary = ({ fresh, duplicatesExisting, duplicatesInBatch, invalid }: ImportAnalysis, count: number): string =>
  `Reviewing ${contactCount(count)}: ${fresh.length} new, ${duplicatesExisting.length} already in your contacts, ` +
  `${duplicatesInBatch.length} repeated within this import, ${invalid.length} unusable.`;
