// What somebody writes into a recipient field, and which of it is an address.

const MOST_RECIPIENTS = 25;
export const TOO_MANY_RECIPIENTS = `Maximum ${MOST_RECIPIENTS} recipients per field.`;

const ADDRESS = /^[^\s@<>]+@[^\s@<>]+\.[^\s@<>]+$/;
export const isAddress = (text: string): boolean => ADDRESS.test(text);

/** An entry as it counts: of a name with an address in angle brackets the address, in lower case. */
export function addressOf(entry: string): string {
  const text = entry.trim();
  const opening = text.endsWith('>') ? text.lastIndexOf('<') : -1;
  return (opening < 0 ? text : text.slice(opening + 1, -1)).trim().toLowerCase();
}

/** The entries of a text, as they were written. A name in quotes can hold a comma. */
export const entriesOf = (text: string): string[] =>
  (text.match(/(?:"[^"\r\n]*"|[^;,\r\n])+/g) ?? []).map((entry) => entry.trim()).filter(Boolean);

/** The text ends within a name in quotes. */
export const isInQuotes = (text: string): boolean => text.split('"').length % 2 === 0;

interface RecipientField {
  /** The confirmed addresses: lower case, without repeats. */
  chips: string[];
  /** What is no address yet. */
  typed: string;
  /** How many addresses found no place. */
  leftOut: number;
}

export function readRecipients(text: string): RecipientField {
  const entries = entriesOf(text).map(addressOf).filter(Boolean);
  const addresses = [...new Set(entries.filter(isAddress))];
  return {
    chips: addresses.slice(0, MOST_RECIPIENTS),
    typed: entries.filter((entry) => !isAddress(entry)).join(' '),
    leftOut: Math.max(0, addresses.length - MOST_RECIPIENTS),
  };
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
  const wrong = entries.find((entry) => !isAddress(addressOf(entry)));
  if (wrong !== undefined) throw new Error(`Invalid recipient: ${wrong}. Enter a complete email address.`);
  const all = entries.map(addressOf).reduce(withRecipient, [...chips]);
  if (required && all.length === 0) throw new Error('Enter at least one To email address.');
  return all;
}

/** What the switch between To and the two other fields counts. */
export const copyCount = (fields: readonly { chips: readonly string[]; typed: string }[]): number =>
  fields.reduce((count, { chips, typed }) => count + chips.length + typed.split(/[;,\s]+/).filter(Boolean).length, 0);
