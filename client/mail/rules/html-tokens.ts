// Cuts HTML into text and tags in one scan forward. Nothing here looks at the same stretch twice, whatever the input:
// a mail that is made to be slow to read must not hold up the page or the server.

interface Tag {
  /** In lower case. */
  name: string;
  closing: boolean;
  selfClosing: boolean;
  /** What stands between the name and the end, to be read by `parseAttributes`. */
  attributes: string;
}

/** Texts come as they stand. Comments, declarations and tags without a name are left out. */
export function* htmlTokens(html: string): Generator<string | Tag, void> {
  let at = 0;
  while (at < html.length) {
    const start = html.indexOf('<', at);
    if (start !== at) yield html.slice(at, start < 0 ? undefined : start);
    if (start < 0) return;
    if (html.startsWith('<!--', start)) {
      const end = html.indexOf('-->', start + 4);
      if (end < 0) return;
      at = end + 3;
      continue;
    }
    const end = tagEnd(html, start + 1);
    if (end < 0) {
      yield html.slice(start);
      return;
    }
    const tag = readTag(html.slice(start, end));
    if (tag) yield tag;
    at = end + 1;
  }
}

/** Where the first ">" outside quotes stands. */
function tagEnd(html: string, from: number): number {
  for (let at = from; at < html.length; at += 1) {
    const character = html[at]!;
    if (character === '>') return at;
    if (character === '"' || character === "'") {
      at = html.indexOf(character, at + 1);
      if (at < 0) return -1;
    }
  }
  return -1;
}

const TAG_START = /^<\s*(?:(\/)\s*)?([a-z][a-z\d]*)/i;

function readTag(source: string): Tag | undefined {
  const start = TAG_START.exec(source);
  if (!start) return undefined;
  const rest = source.slice(start[0].length).trimEnd();
  const selfClosing = rest.endsWith('/');
  return {
    name: start[2]!.toLowerCase(),
    closing: start[1] === '/',
    selfClosing,
    attributes: selfClosing ? rest.slice(0, -1) : rest,
  };
}

const NAME = /[^\s=/>]+/g;
const EQUALS = /\s*=\s*/y;
const BARE_VALUE = /[^\s"'=<>`]+/y;

/** The attributes by their names in lower case, the last of a name; listeners are left out. Values keep their references. */
export function parseAttributes(source: string): Map<string, string> {
  const attributes = new Map<string, string>();
  let at = 0;
  while (at < source.length) {
    NAME.lastIndex = at;
    const found = NAME.exec(source);
    if (!found) break;
    at = NAME.lastIndex;
    let value = '';
    EQUALS.lastIndex = at;
    if (EQUALS.test(source)) {
      const start = EQUALS.lastIndex;
      const quote = source[start];
      if (quote === '"' || quote === "'") {
        const end = source.indexOf(quote, start + 1);
        if (end > 0) {
          value = source.slice(start + 1, end);
          at = end + 1;
        }
      } else {
        BARE_VALUE.lastIndex = start;
        value = BARE_VALUE.exec(source)?.[0] ?? '';
        if (value) at = BARE_VALUE.lastIndex;
      }
    }
    const name = found[0].toLowerCase();
    if (!name.startsWith('on')) attributes.set(name, value);
  }
  return attributes;
}

/** Counts open elements beside their stack, so that a mail of stray closing tags is not searched for each of them. */
export function countNames() {
  const counts = new Map<string, number>();
  let total = 0;
  const has = (name: string): boolean => (counts.get(name) ?? 0) > 0;
  const change = (name: string, by: number): void => {
    counts.set(name, (counts.get(name) ?? 0) + by);
    total += by;
  };
  return {
    has,
    total: (): number => total,
    add: (name: string): void => change(name, 1),
    remove(name: string): void {
      if (has(name)) change(name, -1);
    },
  };
}

/** Replaces every tag of sanitised HTML, in which "<" always begins one. */
export function replaceTags(html: string, replacement: (tag: string) => string): string {
  const pieces: string[] = [];
  let at = 0;
  for (;;) {
    const start = html.indexOf('<', at);
    const end = start < 0 ? -1 : html.indexOf('>', start);
    if (end < 0) break;
    pieces.push(html.slice(at, start), replacement(html.slice(start, end + 1)));
    at = end + 1;
  }
  pieces.push(html.slice(at));
  return pieces.join('');
}
