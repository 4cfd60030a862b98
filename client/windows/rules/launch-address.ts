// Which addresses may open as windows of the site, under which name, and how a page learns there that it stands in a window.

/** The deployment's own addresses. */
interface Sites {
  /** The origin of the platform's public site, which answers under `www.` as well. */
  publicSite: string;
  bankService: string;
}

/** An address of the page's own site that carries nobody's name or password; null for any other. */
export function ownAddress(link: string, page: URL): URL | null {
  const address = resolve(link, page);
  return address?.origin === page.origin && isPlain(address) ? address : null;
}

const resolve = (link: string, page: URL): URL | null => (URL.canParse(link, page.href) ? new URL(link, page) : null);

function isPlain({ protocol, username, password }: URL): boolean {
  return /^https?:$/.test(protocol) && !username && !password;
}

/** The bank's terminal stands on a site of its own and opens in the desktop app alone. */
export function bankTerminal(link: string, page: URL, { publicSite, bankService }: Sites): URL | null {
  const fromSite = !!bankService && page.origin.replace('://www.', '://') === publicSite;
  const address = fromSite ? resolve(link, page) : null;
  const known = address?.origin === bankService && address.pathname === '/fin-terminal' && !address.hash && isPlain(address);
  return known && ['', '?own=1'].includes(address.search) ? address : null;
}

export const windowName = (name: unknown): string =>
  String(name || 'window')
    .toLowerCase()
    .replace(/[^a-z0-9-]/g, '-')
    .slice(0, 31);

export const windowTitle = (title: unknown): string => String(title || 'ZUNT Land').slice(0, 80);

/** The same address with what tells its page that it stands in a panel. What the caller says itself stays. */
export function panelAddress(address: URL): URL {
  const shown = new URL(address);
  const query = shown.searchParams;
  query.delete('own');
  for (const [name, value] of Object.entries(shownInPanel(shown.pathname))) if (!query.has(name)) query.set(name, value);
  return shown;
}

function shownInPanel(path: string): Record<string, string> {
  if (path === '/') return { window: '1', desk: '1' };
  if (path === '/admin') return { embed: '1', desk: '1' };
  if (path.startsWith('/admin/bank') || path === '/marketplace/hall/holvant/bank') return { from: 'window' };
  return { window: '1' };
}

export const isComposer = ({ pathname, searchParams }: URL): boolean => pathname === '/' && searchParams.get('embed') === 'compose';

/** The seller for whom an editor of a new product is asked; undefined for any other page. */
export function newProductSeller({ pathname, searchParams }: URL): string | undefined {
  const asked = pathname === '/admin' && searchParams.get('window') === 'product' && searchParams.get('product') === 'new';
  return asked ? (searchParams.get('seller') ?? '') : undefined;
}

/** The key that a panel is marked with. */
export const panelKey = (key: string): string => key.replace(/[^a-zA-Z0-9_-]/g, '-').slice(0, 100) || 'service';

/**
 * Tells panels apart: the same page under the same key is one panel, in whatever order its parameters come. So is a call, whichever way leads
 * to it: a second page would take the place of the first in it, which would then hang up.
 */
export function panelIdentity(key: string, address: URL): string {
  if (address.pathname.startsWith('/c/')) return address.pathname;
  const canonical = new URL(address);
  canonical.searchParams.sort();
  return JSON.stringify([key, canonical.href]);
}
