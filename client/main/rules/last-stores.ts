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

/** The last stores that this device visited, from what the store pages noted. Damaged records are passed over. */
export function lastStores(noted: string | null): LastStore[] {
  const stores = parsed(noted);
  if (!Array.isArray(stores)) return [];
  return stores
    .filter((store: { path?: unknown } | null) => typeof store?.path === 'string' && STORE.test(store.path))
    .slice(0, SHOWN)
    .map((store: Record<string, unknown>) => {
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
}

const text = (value: unknown): string => (typeof value === 'string' ? value : '');

function parsed(noted: string | null): unknown {
  try {
    return JSON.parse(noted ?? '[]');
  } catch {
    return undefined;
  }
}
