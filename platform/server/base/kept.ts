// What many requests read alike: it is made once, and made anew when a table has changed that it was read from. Every statement tells
// here what it reads and changes, so nobody who writes has to think of what is kept.

interface Kept {
  value: unknown;
  /** The words of the statements that read it; the names of its tables are among them. */
  from: ReadonlySet<string>;
  /** The last change that it is known to have seen. */
  at: number;
}
interface Book {
  /** How many changes there were, and which of them was each table's last. */
  changes: number;
  tables: Map<string, number>;
  /** The longest unasked comes first and goes first. */
  values: Map<string, Kept>;
}

/** A text of some 50 kB each at most. */
const MOST_KEPT = 3000;
const books = new WeakMap<object, Book>();
/** What is being made just now has read these. */
let reading: Set<string> | undefined;

function bookOf(database: object): Book {
  const book = books.get(database) ?? { changes: 0, tables: new Map(), values: new Map() };
  books.set(database, book);
  return book;
}

export function noteRead(words: Iterable<string>): void {
  if (reading) for (const word of words) reading.add(word);
}

export function noteChange(database: object, tables: readonly string[]): void {
  const book = bookOf(database);
  book.changes += 1;
  for (const table of tables) book.tables.set(table, book.changes);
}

function isStill(kept: Kept, book: Book): boolean {
  if (kept.at === book.changes) return true;
  for (const word of kept.from) if ((book.tables.get(word) ?? 0) > kept.at) return false;
  kept.at = book.changes;
  return true;
}

/**
 * The value that `make` reads from the database under this name, as long as it would read the same. What it takes from elsewhere, such as
 * the day, belongs in the name. Whoever gets the value changes nothing in it.
 */
export function kept<Value>(database: { inTransaction: boolean }, name: string, make: () => Value): Value {
  // What a step has written may still be taken back.
  if (database.inTransaction) return make();
  const book = bookOf(database);
  const known = book.values.get(name);
  if (known && isStill(known, book)) {
    keep(book.values, name, known);
    noteRead(known.from);
    return known.value as Value;
  }
  const outer = reading;
  const from = new Set<string>();
  const at = book.changes;
  reading = from;
  let value: Value;
  try {
    value = make();
  } finally {
    reading = outer;
  }
  noteRead(from);
  keep(book.values, name, { value, from, at });
  return value;
}

function keep<Value>(values: Map<string, Value>, name: string, value: Value): void {
  values.delete(name);
  values.set(name, value);
  if (values.size > MOST_KEPT) values.delete(values.keys().next().value!);
}

const marked = new WeakMap<object, Map<string, { mark: string; value: unknown }>>();

/**
 * For tables in which somebody writes all the time: the value stays as long as its `mark` does, which moves with every change of what
 * `make` reads.
 */
export function keptWhile<Value>(database: { inTransaction: boolean }, name: string, mark: string, make: () => Value): Value {
  if (database.inTransaction) return make();
  const values = marked.get(database) ?? new Map<string, { mark: string; value: unknown }>();
  marked.set(database, values);
  const known = values.get(name);
  const now = known?.mark === mark ? known : { mark, value: make() };
  keep(values, name, now);
  return now.value as Value;
}
