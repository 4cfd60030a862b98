// A page that was lost on the line comes again into its frame. The browser shows one of its own then, which nobody can read, like another
// site's; the server tells whether the address leads to such a site, or to a page that stands in no frame.
import { pageIn } from '../frames.ts';
import { HEARD_WITHIN, waitOrOnline } from './lost-line.ts';

const TRIES = 5;
const LONGEST_PAUSE = 10_000;

/**
 * Where the page that a frame was to begin with was lost on the line, calls `again` once the server has it, and `waits` as long as that gives no
 * answer.
 */
export function whenPageLost(
  frame: HTMLIFrameElement,
  again = (): void => frame.setAttribute('src', frame.src),
  waits = (): void => {},
): void {
  let tries = 0;
  let pause = 600;
  const look = async (): Promise<void> => {
    const page = pageIn(frame);
    if (page?.location.href === 'about:blank' || !frame.isConnected) return;
    const [arrival] = (page?.performance.getEntriesByType('navigation') ?? []) as PerformanceNavigationTiming[];
    if (page && !((arrival?.responseStatus ?? 0) >= 500)) {
      frame.removeEventListener('load', look);
      return;
    }
    await waitOrOnline(pause);
    pause = Math.min(LONGEST_PAUSE, pause * 2);
    const answer = await fetch(frame.src, { method: 'HEAD', redirect: 'manual', signal: AbortSignal.timeout(HEARD_WITHIN) }).catch(
      () => undefined,
    );
    // The line can be gone for long; another site never answers.
    if (answer || new URL(frame.src).origin !== location.origin) tries += 1;
    else waits();
    const forbidden = /deny/i.test(answer?.headers.get('X-Frame-Options') ?? '');
    if (answer?.type === 'opaqueredirect' || forbidden || tries > TRIES) return;
    if (answer?.ok) again();
    else void look();
  };
  frame.addEventListener('load', look);
  void look();
}
