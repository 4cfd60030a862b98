// Tells the platform about failures on people's devices. Imported first of all, so that it also hears of what fails while the
// page sets itself up.

import { fetchAsOwner } from './page-owner.ts';

const MOST_REPORTS = 10;
const SLOW_FIRST_LOOK_MS = 8000;

let clientErrorsSent = 0;

/** Sends one small report and forgets about it. A page caught in a loop of failures stops after ten. */
function reportClientError(message: unknown, where = ''): void {
  if (clientErrorsSent >= MOST_REPORTS) return;
  clientErrorsSent += 1;
  try {
    const report = { message: String(message ?? '').slice(0, 300), where: where.slice(0, 200), page: location.pathname };
    void fetchAsOwner('/api/client-errors', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(report),
      keepalive: true,
    }).catch(() => {});
  } catch {
    // A report must never be a failure of its own.
  }
}

/** The message of a failure, or the thrown value itself when it carries none. */
export const failureText = (failure: unknown): unknown => (failure as { message?: unknown } | undefined | null)?.message || failure;

/** Reports a step of the start that failed, with the innermost place of the failure. */
export function reportStartFailure(step: string, failure: unknown): void {
  const place = (failure as Error | undefined)?.stack?.split('\n')[1]?.trim() ?? '';
  reportClientError(failureText(failure), `startup ${step}: ${place}`);
}

/** What browsers tell of the line, where they do. */
interface Line {
  effectiveType?: string;
  saveData?: boolean;
}

/** Reports a first load that took long, with what is known of the line and the device. */
export function reportSlowFirstLook(): void {
  const [visit] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  if (!visit || visit.loadEventEnd < SLOW_FIRST_LOOK_MS) return;
  const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  const bytes = [visit, ...files].reduce((sum, { transferSize }) => sum + (transferSize || 0), 0);
  const line = (navigator as { connection?: Line }).connection;
  reportClientError(
    `slow first look: ${(visit.loadEventEnd / 1000).toFixed(1)} s, ${Math.round(bytes / 1024)} kB, ${line?.effectiveType || 'line unknown'}${
      line?.saveData ? ' saving data' : ''
    }, ${navigator.hardwareConcurrency || '?'} cores`,
    'speed',
  );
}

addEventListener('error', ({ message, filename, lineno, colno }) => reportClientError(message, `${filename}:${lineno}:${colno}`));
addEventListener('unhandledrejection', ({ reason }) => reportClientError(failureText(reason), 'promise'));
// The load event must have ended before its time can be read.
addEventListener('load', () => setTimeout(reportSlowFirstLook, 0), { once: true });
