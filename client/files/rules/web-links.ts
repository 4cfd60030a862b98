// The links of a received message that may be opened: whole web addresses, nothing else.

export interface WebLink {
  address: string;
  /** Where it leads, with what it says when that adds something. */
  name: string;
}
const MOST_LINKS = 100;
const LONGEST_LABEL = 120;

export function safeWebAddress(address: string): URL | undefined {
  const text = address.trim();
  if (!/^https?:\/\//i.test(text) || !URL.canParse(text)) return undefined;
  const url = new URL(text);
  return url.hostname && !url.username && !url.password ? url : undefined;
}

/** Signs that turn the text after them round, and with it the host that a link really leads to. */
const TURNING = /[\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/** Each address once, with the label that came first. */
export function listWebLinks(links: Iterable<{ address: string; label: string }>): WebLink[] {
  const found = new Map<string, WebLink>();
  for (const { address, label } of links) {
    if (found.size === MOST_LINKS) break;
    const url = safeWebAddress(address);
    if (!url || found.has(url.href)) continue;
    const text = label.replace(TURNING, '').replace(/\s+/g, ' ').trim().slice(0, LONGEST_LABEL);
    const says = text && text !== url.href && text !== address.trim();
    found.set(url.href, { address: url.href, name: says ? `${text} — ${url.host}` : url.host });
  }
  return [...found.values()];
}
