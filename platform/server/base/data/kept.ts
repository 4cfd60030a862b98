// What many requests read alike: it is made once, and made anew when a table has changed that it was read from. Every statement tells
// here what it reads and changes, so nobody who writes has to think of what is kept.

export interface Change {
  table: string;
  /** Where rows stay and only these change in them. */
  columns?: readonly string[];
}
interface Kept {
  value: unknown;
  /** The words of the statements that read it; the names of its tables and columns are among them. */
  from: ReadonlySet<string>;
  /** The last change that it is known to have seen. */
  at: number;
  mark?: string;
  /** Asked for since it was first in line to go. */
  isUsed?: boolean;
}
interface Changed {
  name: string;
  /** Its last change, the last of whole rows, and the last of each of its columns alone. */
  at: number;
  last: number;
  columns: Map<string, number>;
}
interface Book {
  /** How many there were, and the tables that they changed, the latest first. */
  changes: number;
  tables: Changed[];
  /** The first one goes first, or stands at the end again if it was used meanwhile: to move each one when it is asked for costs more. */
  values: Map<string, Kept>;
  size: number;
}

/** In bytes, so far as that is known; a record counts as a few thousand. */
const MOST_KEPT = 100_000_000;
const A_RECORD = 5000;
const sizeOf = ({ value }: Kept): number => (value instanceof Uint8Array ? value.length : A_RECORD);

const books = new WeakMap<object, Book>();
/** What is being made just now has read these. */
let reading: Set<string> | undefined;

function bookOf(database: object): Book {
  const book = books.get(database) ?? { changes: 0, tables: [], values: new Map(), size: 0 };
  books.set(database, book);
  return book;
}

export function noteRead(words: Iterable<string>): void {
  if (reading) for (const word of words) reading.add(word);
}

export function noteChange(database: object, changes: readonly Change[]): void {
  const book = bookOf(database);
  book.changes += 1;
  for (const { table: name, columns } of changes) {
    const place = book.tables.findIndex((one) => one.name === name);
    const [table] = place < 0 ? [{ name, at: 0, last: 0, columns: new Map<string, number>() }] : book.tables.splice(place, 1);
    book.tables.unshift(table!);
    table!.at = book.changes;
    if (columns) for (const column of columns) table!.columns.set(column, book.changes);
    else table!.last = book.changes;
  }
}

function isStill(kept: Kept, book: Book): boolean {
  const { from, at } = kept;
  for (const table of book.tables) {
    if (table.at <= at) break;
    if (!from.has(table.name)) continue;
    if (table.last > at) return false;
    for (const [column, last] of table.columns) if (last > at && (from.has(column) || from.has('*'))) return false;
  }
  kept.at = book.changes;
  return true;
}

function keep(book: Book, name: string, kept: Kept): void {
  drop(book, name);
  book.values.set(name, kept);
  book.size += sizeOf(kept);
  if (book.size <= MOST_KEPT) return;
  for (const [first, value] of book.values) {
    drop(book, first);
    if (value.isUsed) {
      value.isUsed = false;
      book.values.set(first, value);
      book.size += sizeOf(value);
    }
    if (book.size <= MOST_KEPT) return;
  }
}

function drop(book: Book, name: string): void {
  const known = book.values.get(name);
  if (known && book.values.delete(name)) book.size -= sizeOf(known);
}

/** Whatever is read meanwhile belongs to the value. */
function made<Value>(make: () => Value): { value: Value; from: ReadonlySet<string> } {
  const outer = reading;
  const from = new Set<string>();
  reading = from;
  try {
    return { value: make(), from };
  } finally {
    reading = outer;
    noteRead(from);
  }
}

type Database = { inTransaction: boolean };

/**
 * The value that `make` reads from the database under this name, as long as it would read the same. What it takes from elsewhere, such as
 * the day, belongs in the name, or in the mark if nobody asks for the earlier value again. Whoever gets the value changes nothing in it.
 */
export function kept<Value>(database: Database, name: string, make: () => Value, mark?: string): Value {
  // What a step has written may still be taken back.
  if (database.inTransaction) return make();
  const book = bookOf(database);
  const { changes: at } = book;
  const known = book.values.get(name);
  if (known?.mark === mark && known && isStill(known, book)) {
    noteRead(known.from);
    known.isUsed = true;
    return known.value as Value;
  }
  const now = { ...made(make), at, mark };
  keep(book, name, now);
  return now.value;
}

/**
 * For tables in which somebody writes all the time: the value stays as long as its `mark` does, which moves with every change of what
 * `make` reads.
 */
export function keptWhile<Value>(database: Database, name: string, mark: string, make: () => Value): Value {
  if (database.inTransaction) return make();
  const book = bookOf(database);
  const known = book.values.get(name);
  if (known?.mark === mark) {
    known.isUsed = true;
    return known.value as Value;
  }
  const now = { ...made(make), at: 0, mark };
  keep(book, name, now);
  return now.value;
}
