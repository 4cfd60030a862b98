// What somebody writes into a recipient field, and which of it is an address.

export const MOST_RECIPIENTS = 25;
export const TOO_MANY_RECIPIENTS = `Maximum ${MOST_RECIPIENTS} recipients per field.`;

/** By field. */
export type Recipients = Record<'to' | 'cc' | 'bcc', readonly string[]>;

const ADDRESS = /^[^\s@<>]+@[^\s@<>]+\.[^\s@<>]+$/;
export const isAddress = (text: string): boolean => ADDRESS.test(text);

/** An entry as it counts: of a name with an address in angle brackets the address, in lower case. */
export function addressOf(entry: string): string {
  const text = entry.trim();
  const opening = text.endsWith('>') ? text.lastIndexOf('<') : -1;
  return (opening < 0 ? text : text.slice(opening + 1, -1)).trim().toLowerCase();
}

/** An address, as it stands or behind a name. */
export const hasAddress = (entry: string): boolean => isAddress(addressOf(entry));

/** Addresses with nothing but blanks between them are several, and so are those with names: a list of lines is pasted so. */
function partedAtBlanks(entry: string): string[] {
  const parts = entry.split(/\s+/).filter(Boolean);
  return parts.every(isAddress) ? parts : entry.trim().split(/(?<=@\S+>)\s+/);
}

/** The entries of a text, as they were written. A name in quotes can hold a comma. */
export const entriesOf = (text: string): string[] => (text.match(/(?:"[^"\r\n]*"|[^;,\r\n])+/g) ?? []).flatMap(partedAtBlanks);

/** What parts names from the address below that is theirs: in the address book somebody else may have them. */
const BELOW_NAMES = /(?<!(\t.*|@[^,;\r\n]*)\r?)[\r\n]\s*(?=([^@]*[\r\n]\s*)?\S+@\S+\s*$)/gm;

/** What a pasted text means in a field of one line: in each row of a table the cells with addresses, or else its words. */
export function listedRecipients(text: string): string {
  const rows = text.replace(BELOW_NAMES, ' ').split(/[\r\n]+/);
  const recipients = rows.map((row) => {
    const addresses = row.split('\t').filter((cell) => cell.includes('@'));
    return (addresses.length > 0 ? addresses : [row]).join('; ').trim();
  });
  return recipients.filter(Boolean).join('; ');
}

/** The text ends within a name in quotes. */
const isInQuotes = (text: string): boolean => text.split('"').length % 2 === 0;

interface RecipientField {
  /** The confirmed addresses: lower case, without repeats. */
  chips: string[];
  /** Addresses that found no place. */
  others: string[];
  /** What is no address yet. */
  typed: string;
}

/** Every address of a text, however many: lower case, without repeats. */
export const addressesIn = (text: string): string[] => [...new Set(entriesOf(text).map(addressOf).filter(isAddress))];

/** Who is named in a text without an address, such as one of several people of a name, or is typed by half. */
const othersIn = (text: string): string[] =>
  entriesOf(text)
    .filter((entry) => !isAddress(addressOf(entry)))
    .map((entry) => entry.trim())
    .filter(Boolean);

/** Everybody whom a draft keeps. */
export const recipientsIn = (text: string): string[] => [...addressesIn(text), ...othersIn(text)];

export function readRecipients(text: string): RecipientField {
  const addresses = addressesIn(text);
  return {
    chips: addresses.slice(0, MOST_RECIPIENTS),
    others: addresses.slice(MOST_RECIPIENTS),
    typed: othersIn(text).join('; '),
  };
}

/** What the last separator of a typed text ends, and what follows it; nothing where there is none. */
export function endedEntries(typed: string): { ended: string; rest: string } | undefined {
  const at = Math.max(typed.lastIndexOf(','), typed.lastIndexOf(';'));
  if (at < 0 || isInQuotes(typed.slice(0, at))) return undefined;
  return { ended: typed.slice(0, at), rest: typed.slice(at + 1).trimStart() };
}

/** The chips with one more address. Fails when there is no place for it. */
export function withRecipient(chips: readonly string[], address: string): string[] {
  if (chips.includes(address)) return [...chips];
  if (chips.length >= MOST_RECIPIENTS) throw new Error(TOO_MANY_RECIPIENTS);
  return [...chips, address];
}

/** The chips with all that is typed. Fails with words for the person when something is no address or finds no place. */
export function confirmedRecipients(chips: readonly string[], typed: string, required: boolean): string[] {
  const entries = entriesOf(typed);
  const wrong = entries.find((entry) => !hasAddress(entry));
  if (wrong !== undefined) throw new Error(`Invalid recipient: ${wrong}. Enter a complete email address.`);
  const all = entries.map(addressOf).reduce(withRecipient, [...chips]);
  if (required && all.length === 0) throw new Error('Enter at least one To email address.');
  return all;
}

/** What the switch between To and the two other fields counts. */
export const copyCount = (fields: readonly { chips: readonly string[]; typed: string }[]): number =>
  fields.reduce((count, { chips, typed }) => count + chips.length + typed.split(/[;,\s]+/).filter(Boolean).length, 0);
