// Whom a recipient field suggests while somebody types.
import { hasShortWords, placeOfWords, searchable } from '#page/rules/searchable.ts';
import { isAddress } from './recipients.ts';

export interface Suggestion {
  address: string;
  name: string;
  nickname: string;
  /** The card that has the address; empty where it is known from mail alone. */
  card: string;
}

const MOST_SHOWN = 8;
const SHORTEST_QUERY = 2;
/** Two letters are in too many names; they find nicknames alone. */
const SHORTEST_ANYWHERE = 3;

const collator = new Intl.Collator();

interface Known extends Suggestion {
  /** All names met, each in its line: somebody who has changed theirs, or shares their address, is found by either. */
  names: string;
}

/** Known people by address, each with the first name and nickname met. */
function merged(people: Iterable<Partial<Suggestion>>): Known[] {
  const known = new Map<string, Known>();
  for (const { address = '', name = '', nickname = '', card = '' } of people) {
    const key = address.trim().toLowerCase();
    const met = known.get(key);
    if (met) {
      met.name ||= name;
      met.nickname ||= nickname;
      met.names += `\n${name}`;
    } else if (isAddress(key)) known.set(key, { address: key, name, nickname, card, names: name });
  }
  return [...known.values()];
}

export const queryOf = (typed: string): string => {
  const query = typed
    .replace(/[;,\s]+$/, '')
    .trim()
    .toLowerCase();
  return (query.length < SHORTEST_QUERY && !hasShortWords(query)) || /[;,\n]/.test(query) ? '' : query;
};

const isNamed = ({ names, nickname }: Known, words: string): boolean => searchable(`${nickname}\n${names}`).split('\n').includes(words);

/** The people whom a query finds: those of that very name first, then those whose address begins with it, then those with a name that does. */
export function suggestionsFor(query: string, people: Iterable<Partial<Suggestion>>, chosen: readonly string[]): Known[] {
  if (!query) return [];
  const words = searchable(query);
  const taken = new Set(chosen);
  const nearness = ({ address, names, nickname }: Known): number =>
    address.startsWith(query) ? 2 : Number(searchable(`\n${nickname}\n${names}`).replace(/\s/g, ' ').includes(` ${words}`));
  const found = merged(people).filter(({ address, names, nickname }) => {
    if (taken.has(address)) return false;
    if (searchable(nickname).startsWith(words)) return true;
    return (query.length >= SHORTEST_ANYWHERE || hasShortWords(query)) && searchable(`${nickname} ${names} ${address}`).includes(words);
  });
  const named = found.filter((one) => isNamed(one, words));
  const others = found
    .filter((one) => !named.includes(one))
    .sort((one, other) => nearness(other) - nearness(one) || collator.compare(other.address, one.address));
  return [...named, ...others].slice(0, MOST_SHOWN);
}

/** The people of the very name that was typed, each by one address. Those of the address book hide whoever is known from mail alone. */
export function namedAmong(found: readonly Known[], query: string): string[] {
  const named = found.filter((one) => isNamed(one, searchable(query)));
  const carded = named.filter(({ card }, at) => card && named.findIndex((one) => one.card === card) === at);
  return (carded.length > 0 ? carded : named).map(({ address }) => address);
}

/**
 * What Enter takes: the first suggestion, unless the typed text is an address of its own that this one does not begin with.
 * `ann@firm.example` must not become `joann@firm.example`.
 */
export function entryTaken(typed: string, [first]: readonly string[]): string {
  const own = typed.trim().toLowerCase();
  return first === undefined || (isAddress(own) && !first.startsWith(own)) ? typed : first;
}

/** A suggestion's two lines. */
export function suggestionLines({ address, name, nickname }: Suggestion): [first: string, second: string] {
  return [nickname ? `${nickname} · ${name || address}` : name || address, name ? address : ''];
}

/** A text in three pieces, the second of which the query matched: at the beginning of a word the whole word. */
export function matchedPart(text: string, query: string): [before: string, matched: string, after: string] {
  const place = placeOfWords(text, searchable(query));
  if (!place) return [text, '', ''];
  const at = place.from;
  const atWord = at === 0 || /\s/.test(text[at - 1]!);
  const rest = text.slice(at).search(/\s/);
  const end = atWord ? (rest < 0 ? text.length : Math.max(at + rest, place.to)) : place.to;
  return [text.slice(0, at), text.slice(at, end), text.slice(end)];
}
