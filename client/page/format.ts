/** What a person's avatar shows when there is no picture. */
export function initials(value: string | undefined): string {
  return (value || 'A')
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => [...word][0])
    .join('')
    .toUpperCase();
}

export interface Address {
  name?: string;
  address: string;
}

export function addressLine(items: readonly Address[] | undefined): string {
  return (items ?? [])
    .map(({ name, address }) => (name ? `${name} <${address}>` : address))
    .filter(Boolean)
    .join(', ');
}

/** A date as the reader's own calendar shows it: the time today, else month and day; `full` gives both. */
export function formatDate(value: string | undefined, full = false, now: Date = new Date()): string {
  const date = new Date(value || Number.NaN);
  if (Number.isNaN(date.getTime())) return '';
  if (full) return date.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' });
  if (date.toDateString() === now.toDateString()) return date.toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' });
  return date.toLocaleDateString(undefined, { month: 'short', day: 'numeric' });
}

/** The value of a date-and-time field for a moment, in the reader's time zone. */
export function localDateTimeValue(date: Date): string {
  const local = new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
  return local.toISOString().slice(0, 16);
}
