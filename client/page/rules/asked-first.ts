// What a window asks the server for first. The device remembers it for each kind of window, and asks for it next time while the
// window's script is still on its way.

export const ASKED_FIRST_KEY = 'zunt-asked-first';
/** Every window of the main page begins with these. */
const ALWAYS = '/api/mailboxes';
const MOST = 8;

/** Lists alone: to ask for a message can mark it as read, and the next time another is the newest. */
export const isAskedAhead = (path: string): boolean => /^\/api\/(?!mail\/)[\w/?&=%.-]+$/.test(path);

/** The main page shows one feature, or all. */
const windowKind = (query: URLSearchParams): string => query.get('embed') ?? '';

function read(kept: string | null): Record<string, string[] | undefined> {
  try {
    return (JSON.parse(kept || '{}') as Record<string, string[]> | null) ?? {};
  } catch {
    return {};
  }
}

/** The message that a window is for: to be read, answered, or written on. After a reload it shows what was written in it instead. */
function messageOf(query: URLSearchParams): string {
  const kind = windowKind(query);
  const [message, draft] = ['message', 'draft'].map((name) => encodeURIComponent(query.get(name) ?? ''));
  if (kind === 'message') return message!;
  if (kind !== 'compose' || query.has('written')) return '';
  return draft ? `draft/${draft}` : message!;
}

/** The addresses that a window asks for ahead, by what the device kept. The window of one message also asks for that. */
export function askedFirst(kept: string | null, query: URLSearchParams): string[] {
  const paths = read(kept)[windowKind(query)];
  const [message, profile] = [messageOf(query), query.get('profile')];
  // The last window of this kind may have shown another mailbox.
  const forMailbox = (path: string): string => (profile ? path.replace(/([?&]profile=)[^&]*/, `$1${encodeURIComponent(profile)}`) : path);
  const first = Array.isArray(paths) ? paths.filter((path) => typeof path === 'string' && isAskedAhead(path)).map(forMailbox) : [];
  if (message && profile) first.unshift(`/api/mail/${message}?${new URLSearchParams({ profile })}`);
  return [...new Set([ALWAYS, ...first])].slice(0, MOST);
}

/** What the device keeps once a window has asked for these. */
export const withAskedFirst = (kept: string | null, query: URLSearchParams, paths: Iterable<string>): string =>
  JSON.stringify({ ...read(kept), [windowKind(query)]: [...paths].slice(0, MOST) });
