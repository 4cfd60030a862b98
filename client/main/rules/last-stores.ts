export interface LastStore {
  path: string;
  name: string;
  /** What the link says on hovering. */
  title: string;
  /** The picture's address, small; empty when there is none to be used. */
  picture: string;
}

const STORE = /^\/marketplace\/shop\/[^/\\\s]+(?:\/[^\\\s]*)?$/;
const OWN_PICTURE = /^\/(?![/\\])/;
const SHOWN = 3;

/** What the store pages noted, the newest first. Damaged records are passed over. */
function notedStores(noted: string | null): Record<string, unknown>[] {
  const stores = parsed(noted);
  if (!Array.isArray(stores)) return [];
  return stores.filter((store: { path?: unknown } | null) => typeof store?.path === 'string' && STORE.test(store.path)).slice(0, SHOWN);
}

/** The last stores that this device visited. */
export const lastStores = (noted: string | null): LastStore[] =>
  notedStores(noted).map((store) => {
    const name = text(store.name).slice(0, 80);
    const title = text(store.title).slice(0, 120);
    const picture = text(store.picture);
    return {
      path: text(store.path),
      name,
      title: title && title !== name ? `${name} · ${title}` : name,
      picture: OWN_PICTURE.test(picture) ? `${picture}${picture.includes('?') ? '&' : '?'}w=320` : '',
    };
  });

/** The same list once another store was visited. */
export const withVisit = (noted: string | null, visited: Pick<LastStore, 'path' | 'name' | 'picture'>): string =>
  JSON.stringify([visited, ...notedStores(noted).filter(({ path }) => path !== visited.path)].slice(0, SHOWN));

const text = (value: unknown): string => (typeof value === 'string' ? value : '');

function parsed(noted: string | null): unknown {
  try {
    return JSON.parse(noted ?? '[]');
  } catch {
    return undefined;
  }
}
