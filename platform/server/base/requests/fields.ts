// What a request says. A route names the fields that it takes and their kinds; a request that holds something else there is refused
// before the route sees it.
import type { Asked } from '../platform.ts';
import { refuse } from '../refusal.ts';

/** Reads one field. A field that is not there is `undefined`. */
export type Field<Value> = (given: unknown, name: string) => Value;
type Fields = Record<string, Field<unknown>>;
type Read<Wanted extends Fields> = { [Name in keyof Wanted]: ReturnType<Wanted[Name]> };

const odd = (field: string): never => refuse(400, 'This request could not be read.', { field });
const isAbsent = (given: unknown): given is undefined | null => given === undefined || given === null;

/** A text, empty when there is none. */
export const text: Field<string> = (given, name) => (isAbsent(given) ? '' : typeof given === 'string' ? given : odd(name));

export const textUpTo =
  (most: number): Field<string> =>
  (given, name) => {
    const read = text(given, name);
    return read.length <= most ? read : refuse(400, `This is too long. There is room for ${most} characters.`, { field: name });
  };

/** True or false; false when it is not there. */
export const flag: Field<boolean> = (given, name) => (isAbsent(given) ? false : typeof given === 'boolean' ? given : odd(name));

export const number: Field<number> = (given, name) => (Number.isFinite(given) ? (given as number) : odd(name));

export const oneOf =
  <const Choice extends string>(...choices: readonly Choice[]): Field<Choice> =>
  (given, name) =>
    choices.find((choice) => choice === given) ?? odd(name);

/** More than any page sends. Routes often look each entry up or write it down, and everybody waits meanwhile. */
const MOST_ENTRIES = 20_000;

/** A list, empty when there is none. */
export const list =
  <Value>(each: Field<Value>, most = MOST_ENTRIES): Field<Value[]> =>
  (given, name) => {
    if (isAbsent(given)) return [];
    if (!Array.isArray(given)) odd(name);
    const entries = given as unknown[];
    if (entries.length > most) refuse(413, `These are too many. Send up to ${most} at once.`, { field: name });
    return entries.map((one, index) => each(one, `${name}.${index}`));
  };

/** A record with fields of its own. One that is not there is read as an empty one. */
export const record =
  <Wanted extends Fields>(wanted: Wanted): Field<Read<Wanted>> =>
  (given, name) => {
    if (!isAbsent(given) && (typeof given !== 'object' || Array.isArray(given))) odd(name);
    const held = (given ?? {}) as Record<string, unknown>;
    const within = name && `${name}.`;
    return Object.fromEntries(
      Object.entries(wanted).map(([key, field]) => [key, field(Object.hasOwn(held, key) ? held[key] : undefined, within + key)]),
    ) as Read<Wanted>;
  };

/** For a change that leaves alone what it does not name. */
export const optional =
  <Value>(field: Field<Value>): Field<Value | undefined> =>
  (given, name) =>
    given === undefined ? undefined : field(given, name);

/** What is only kept as JSON, or handed to somebody who looks at it closely. */
export const anything: Field<unknown> = (given) => given;

/** The fields of a form that a page sends by itself. */
export async function readForm<Wanted extends Fields>(asked: Asked, wanted: Wanted): Promise<Read<Wanted>> {
  const form = await asked.req.parseBody().catch(() => odd(''));
  return record(wanted)(form, '');
}

/** The fields of a request's JSON body. */
export async function readFields<Wanted extends Fields>(asked: Asked, wanted: Wanted): Promise<Read<Wanted>> {
  return fieldsOf(await asked.req.text(), wanted);
}

const MOST_VALUES = 1_000_000;

/**
 * Whether a JSON text holds more lists, records and values than anybody sends. Millions of them take little room in a request, and many
 * seconds to make. What is long because of its texts is soon looked through.
 */
function isTooMuch(json: string): boolean {
  if (json.length < MOST_VALUES) return false;
  let values = 0;
  for (let at = 0; at < json.length && values <= MOST_VALUES; at += 1) {
    const sign = json[at];
    if (sign === ',' || sign === '[' || sign === '{') values += 1;
    else if (sign === '"') at = endOfText(json, at);
  }
  return values > MOST_VALUES;
}

function endOfText(json: string, start: number): number {
  for (let at = json.indexOf('"', start + 1); at > 0; at = json.indexOf('"', at + 1)) {
    let before = at;
    while (json[before - 1] === '\\') before -= 1;
    if ((at - before) % 2 === 0) return at;
  }
  return json.length;
}

/** The same of a JSON text that came in another way, such as in pieces. */
export function fieldsOf<Wanted extends Fields>(json: string, wanted: Wanted): Read<Wanted> {
  if (isTooMuch(json)) refuse(413, 'This is too much at once.');
  let given: unknown;
  try {
    given = json ? JSON.parse(json) : undefined;
  } catch {
    odd('');
  }
  return record(wanted)(given, '');
}
