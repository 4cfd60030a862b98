// What must hold before the first paint, decided from the launch address and the device.

import { ownWindow } from '#page/rules/own-window-table.ts';
import { isHandheld } from '#windows/rules/device.ts';

const APP_TOKEN = 'ZUNTLandApp';
/** The desktop app adds this to the token of the platform's own apps. */
const DESKTOP_APP_TOKEN = 'ZUNTLandDesk';

export interface Launch {
  query: URLSearchParams;
  /** The page runs inside a frame. */
  framed: boolean;
  userAgent: string;
  platform: string;
  touchPoints: number;
  /** The page around shows this frame over its own address book. */
  overPage(): boolean;
}

interface Marks {
  root: string[];
  body: string[];
  title?: string;
  /** The assistant stays away from this page. */
  withoutAssistant: boolean;
  /** A spinner stands in for the window's content until that shows. */
  waits: boolean;
}

/** The marks by which the page's styles show one feature and nothing else. */
export function ownWindowMarks({ query, framed, userAgent, platform, touchPoints, overPage }: Launch): Marks {
  const key = query.get('embed') ?? '';
  const on = (name: string): boolean => query.get(name) === '1';
  const marks: Marks = { root: [], body: [], withoutAssistant: false, waits: false };
  const row = ownWindow(key);
  if (!row || row.path) return marks;
  const { root, body } = marks;

  if (key === 'contacts') {
    body.push('embed-contact-incubator');
    if (framed && !on('window') && (isHandheld(userAgent, platform, touchPoints) || overPage())) root.push('embed-over-page');
  } else {
    body.push('embed-window', `embed-${key}`);
  }
  if (row.dialog) body.push('embed-dialog');
  if (key === 'messages') {
    body.push('zunt-loading');
    if (query.get('cockpit') !== 'one') body.push('chat-liquid');
    else if (framed && on('desk')) root.push('cockpit', 'cockpit-one');
  }
  if (!framed || on('window')) {
    body.push('embed-desktop-window');
    marks.title = row.title;
  }
  const besideDeviceButtons = key === 'message' || key === 'compose' || (key === 'messages' && !framed);
  if (besideDeviceButtons && tabletOrMacApp(userAgent)) body.push('ipad-app-window');
  if (framed && on('window')) body.push('embed-in-page');
  marks.withoutAssistant = key === 'contacts' || on('room') || (framed && on('window') && !on('float'));
  marks.waits = !!row.waits;
  return marks;
}

const tabletOrMacApp = (userAgent: string): boolean =>
  userAgent.includes(APP_TOKEN) && /iPad|Macintosh/.test(userAgent) && !userAgent.includes(DESKTOP_APP_TOKEN);

/** Is this address what an installed app opens from its icon? */
export const plainAddress = (query: URLSearchParams): boolean => [...query.keys()].every((name) => name === 'app' || name === 'profile');

/** The bank page that the person came from, as a path of this site; nothing when what was kept is no such page. */
export function bankReturn(kept: string | null, origin: string): string | undefined {
  if (!kept || !URL.canParse(kept, origin)) return undefined;
  const { origin: site, pathname, search, searchParams } = new URL(kept, origin);
  const bank =
    /^\/(?:bank|marketplace\/hall\/[a-z0-9-]+\/bank|admin\/bank\/[a-z0-9-]+)$/.test(pathname) ||
    (pathname === '/admin' && searchParams.get('page') === 'bank');
  return site === origin && bank ? pathname + search : undefined;
}

/** The first size of an installed app's own window: smaller than what the device gave it, and still usable. */
export const compactSize = (width: number, height: number): [width: number, height: number] => [
  Math.max(480, Math.round(width * 0.7)),
  Math.max(400, Math.round(height * 0.7)),
];
