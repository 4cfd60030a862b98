// Links to the site's services and checkouts open as windows. Every other press, and one with a key held, is the browser's.
import { isPlainPress } from '#ui/is-plain-press.ts';
import type { LaunchOptions } from './bridges.ts';
import { pageWithDesk } from './frames.ts';
import { ownAddress } from './rules/launch-address.ts';
import { checkoutName, serviceLink } from './rules/link-kinds.ts';

/** The link that was simply pressed, unless the page has answered that already. */
function linkPressed(event: MouseEvent, selector: string): HTMLAnchorElement | null | undefined {
  const { target, defaultPrevented } = event;
  if (defaultPrevented || !isPlainPress(event)) return undefined;
  return (target instanceof Element ? target : (target as Node).parentElement)?.closest<HTMLAnchorElement>(selector);
}

function launch(address: string, options: LaunchOptions): boolean {
  try {
    return !!window.zuntDesktopWindow?.(address, options);
  } catch {
    // A page's own launcher that fails opens nothing.
    return false;
  }
}

/** A link to a service that asks for a new tab gets a window of the site instead. */
export function bindServiceLinks(): void {
  window.addEventListener('click', (event) => {
    const link = linkPressed(event, 'a[href][target]');
    if (link?.target.toLowerCase() !== '_blank' || link.hasAttribute('download')) return;
    const address = ownAddress(link.getAttribute('href')!, new URL(link.baseURI));
    const service = address?.origin === location.origin ? serviceLink(address) : undefined;
    if (!service) return;
    event.preventDefault();
    const options = { name: service.name, title: link.textContent.trim(), floating: true, controls: true };
    if (launch(service.address.href, options) || window.zuntNativeDesktop?.()) return;
    const { searchParams: query } = service.address;
    if (service.name.startsWith('zunt-bank') && !query.has('from')) query.set('from', 'window');
    if (!query.has('window')) query.set('window', '1');
    window.zuntWindows?.open(`own-${service.name}`, service.address.href, options);
  });
}

/** A press on a link to a checkout opens the checkout's window, never a tab. Heard before the page's own handlers. */
export function bindCheckoutLinks(): void {
  document.addEventListener(
    'click',
    (event) => {
      const link = linkPressed(event, 'a[href]');
      if (!link || checkoutName(new URL(location.href))) return;
      if (link.hasAttribute('download') || link.origin !== location.origin) return;
      const address = new URL(link.href);
      const name = checkoutName(address);
      if (!name) return;
      link.removeAttribute('target');
      event.preventDefault();
      const options = { name, title: 'DEZEZir checkout', width: 1180, height: 820, floating: true };
      if (!launch(address.pathname + address.search, options) && !openOnDesk(address, options))
        location.assign(address.pathname + address.search + address.hash);
    },
    { capture: true },
  );
}

function openOnDesk(address: URL, options: LaunchOptions & { name: string }): boolean {
  const owner = pageWithDesk() ?? (window === window.parent ? window : undefined);
  const { pathname, searchParams } = new URL(address);
  searchParams.set('window', '1');
  try {
    return !!owner?.zuntWindows?.open(`own-${options.name}`, `${pathname}?${searchParams}`, { ...options, controls: true });
  } catch {
    return false;
  }
}
