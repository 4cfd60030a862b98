// Without a line another page of the site would come as the browser's own error page, in place of everything that is open here.
import { OUT_OF_REACH } from '#page/asking/ask-server.ts';
import { toast } from '#page/drawing/toast.ts';
import { headOf } from '#page/waiting/whole-answer.ts';

export const sayLineGone = (): void => toast(OUT_OF_REACH, 'error');

/** Keeps the page where it is as long as the device knows that it is offline. */
export function stayWhileOffline(): void {
  if (window.navigation) {
    window.navigation.addEventListener('navigate', (event) => {
      const { destination, navigationType, downloadRequest } = event;
      if (navigator.onLine || !event.cancelable || destination.sameDocument || navigationType === 'reload' || downloadRequest !== null)
        return;
      // A call or a text message needs no line.
      if (!destination.url.startsWith('http')) return;
      event.preventDefault();
      sayLineGone();
    });
    return;
  }
  addEventListener('click', (press) => {
    const link = (press.target as Element).closest<HTMLAnchorElement>('a[href]');
    if (navigator.onLine || press.defaultPrevented || !link || link.target || link.hasAttribute('download')) return;
    if (link.origin !== location.origin || link.pathname + link.search === location.pathname + location.search) return;
    press.preventDefault();
    sayLineGone();
  });
}

/** Goes to another page, and to one of the site only where that answers. */
export async function goToPage(address: string): Promise<void> {
  const isOwn = new URL(address, location.href).origin === location.origin;
  const answers = !isOwn || (await headOf(address));
  if (answers) location.assign(address);
  else sayLineGone();
}
