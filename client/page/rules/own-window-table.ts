// The features and site pages that open in a window of their own: under which name and at which address. Each room has its rows in
// `rules/own-windows.ts`; the build joins them, because the page needs them before its first paint.
import { ROOM_WINDOWS } from './room-windows.ts';

export interface OwnWindow {
  title: string;
  width: number;
  height: number;
  /** The site page it shows. Without one the window is a second main page that shows this feature alone. */
  path?: string;
  /** How a desk tells the page that it stands there, beside what every feature's window is told. For a site page that is `window=1`. */
  onDesk?: Readonly<Record<string, string>>;
  /** What it shows is a dialog, and nothing of the page around that. */
  dialog?: true;
  /** It shows nothing until its dialog, or its chats, are there. */
  waits?: true;
}

/** The row of a window, and the room that it stands in. */
export function ownWindow(key: string): (OwnWindow & { room: keyof typeof ROOM_WINDOWS }) | undefined {
  for (const [room, rows] of Object.entries(ROOM_WINDOWS) as [keyof typeof ROOM_WINDOWS, Record<string, OwnWindow>][])
    if (Object.hasOwn(rows, key)) return { ...rows[key]!, room };
  return undefined;
}

/** Where a window is asked for. */
export interface Asking {
  origin: string;
  /** The active mailbox, empty while there is none. */
  profile: string;
}

/** The short hash of a mailbox, message or draft id in the names of its windows. */
export function ownWindowKey(value: string): string {
  let hash = 5381;
  for (const character of value) hash = (Math.imul(hash, 33) ^ character.charCodeAt(0)) >>> 0;
  return hash.toString(36);
}

/** One window for each kind and mailbox, one for each site page; a suffix tells several of one kind apart. */
export function windowName(key: string, row: OwnWindow, profile: string, suffix = ''): string {
  return [key, !row.path && profile && ownWindowKey(profile), suffix].filter(Boolean).join('-');
}

/** The address for the launcher, which adds itself how the page is shown. */
export function launchAddress(key: string, row: OwnWindow, params: Record<string, string>, { origin, profile }: Asking): URL {
  return withQuery(new URL(row.path ?? '/', origin), { ...(!row.path && { embed: key, profile }), ...params });
}

/** The address for a desk, which shows the page in a panel. */
export function deskAddress(key: string, row: OwnWindow, params: Record<string, string>, { origin, profile }: Asking): URL {
  // How the page is shown is the desk's to say, and a pairing key is only for a desk that the asking page reaches itself.
  const { own: _own, host: _host, from: _from, ...wanted } = params;
  return withQuery(new URL(row.path ?? '/', origin), { ...shownOnDesk(key, row, profile), ...wanted });
}

const shownOnDesk = (key: string, { path, onDesk }: OwnWindow, profile: string): Readonly<Record<string, string>> =>
  path ? (onDesk ?? { window: '1' }) : { embed: key, window: '1', desk: '1', ...onDesk, profile };

function withQuery(address: URL, query: Record<string, string>): URL {
  for (const [name, value] of Object.entries(query)) if (value) address.searchParams.set(name, value);
  return address;
}
