// Opens one of the site's pages as a window of its own: in the desktop app as one of the app's, else as a panel of the desk.
import type { DesktopApp } from './apps/app-bridges.ts';
import type { LaunchOptions } from './bridges.ts';
import { nativeTitle } from './desk/desk.ts';
import { pagesAround, pageWithDesk } from './frames.ts';
import {
  bankTerminal,
  windowName as cleanName,
  isComposer,
  newProductSeller,
  ownAddress,
  panelAddress,
  windowTitle,
} from './rules/launch-address.ts';

declare global {
  interface Window {
    zuntDraftWindows?: Record<string, string>;
    zuntDraftWindowsChannel?: BroadcastChannel;
  }
}

/** The app's bridge of the outermost page of this site that has one. */
export function nativeDesktop(): DesktopApp | null {
  return pagesAround().findLast((page) => page.zuntDesktop?.openWindow)?.zuntDesktop ?? null;
}

export function openWindow(path: string, options: LaunchOptions = {}): boolean | null {
  const page = new URL(location.href);
  const { publicSite = '', bankService = '' } = document.documentElement.dataset;
  const terminal = bankTerminal(path, page, { publicSite, bankService });
  const address = terminal ?? ownAddress(path, page);
  if (!address) return null;

  const wanted: LaunchOptions = { ...options, ...(address.pathname === '/app' && { width: 520, height: 300, floating: true }) };
  const owner = pageWithDesk();
  const host = owner ?? window;
  const seller = newProductSeller(address);
  let name = cleanName(options.name);
  if (seller !== undefined) {
    // Drafts are kept where they outlive the panel that asks.
    if (host !== window && host.zuntDesktopWindow) return host.zuntDesktopWindow(address.href, options);
    const draft = draftOf(seller, address.searchParams.get('draft'));
    address.searchParams.set('draft', draft);
    name = `product-new-${draft}`;
  }

  // How a composer is shown is said anew for each place.
  if (isComposer(address)) for (const parameter of ['window', 'desk']) address.searchParams.delete(parameter);
  const app = window.zuntNativeDesktop?.();
  if (app?.openWindow) {
    address.searchParams.set('own', '1');
    return app.openWindow(address.href, { name, title: nativeTitle(host), width: wanted.width, height: wanted.height }) !== false;
  }
  const framed = window !== window.parent;
  if (terminal || (framed && !owner) || !host.zuntWindows?.open) return false;
  return !!host.zuntWindows.open(`own-${name}`, panelAddress(address).href, {
    ...wanted,
    title: windowTitle(options.title),
    controls: true,
  });
}

/** The unsaved new product of a seller: pressed again, its editor comes to the front instead of a second one. */
function draftOf(seller: string, asked: string | null): string {
  window.zuntDraftWindows ??= Object.create(null) as Record<string, string>;
  const drafts = window.zuntDraftWindows;
  if (!window.zuntDraftWindowsChannel && 'BroadcastChannel' in window) {
    window.zuntDraftWindowsChannel = new BroadcastChannel('zunt-admin-windows');
    window.zuntDraftWindowsChannel.onmessage = ({ data }) => {
      if (data?.type !== 'product-changed') return;
      for (const [owner, draft] of Object.entries(drafts)) if (draft === data.draft) delete drafts[owner];
    };
  }
  drafts[seller] ||= asked || `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 9)}`;
  return drafts[seller];
}
