// What the office desk tells the chat column, as far as it can be used.

export interface MeetingPerson {
  id: string;
  name: string;
}

const MOST_PEOPLE = 12;
const LONGEST_NAME = 80;

export function meetingPeople(list: unknown): MeetingPerson[] {
  if (!Array.isArray(list)) return [];
  return list.slice(0, MOST_PEOPLE).map((person: Partial<Record<'id' | 'name', unknown>> | null) => ({
    id: String(person?.id ?? ''),
    name: String(person?.name ?? '').slice(0, LONGEST_NAME),
  }));
}

/** The desk's own picture, blurred, and where it lies behind the column. */
export interface DeskPhoto {
  photo: string;
  x: number;
  y: number;
  w: number;
  h: number;
}

export function isDeskPhoto(value: unknown): value is DeskPhoto {
  const { photo, x, y, w, h } = (value ?? {}) as Partial<DeskPhoto>;
  if (typeof photo !== 'string' || !/^blob:[\w:/.%-]+$/.test(photo)) return false;
  return [x, y, w, h].every(Number.isFinite) && w! > 0 && h! > 0;
}

/** Has something come in since the list was last drawn? An empty list, as at first, wakes nobody. */
export function isNews(before: string, now: string): boolean {
  return before !== '' && now !== '' && before !== now;
}
