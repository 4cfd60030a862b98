// A module that was lost on the line is lost to its page for good: most browsers remember that it could not be run, and never ask for it
// again. So while the line is in doubt, the files of whatever is loaded on first use are fetched before, as often as it takes, and run from
// the browser's cache. On a good line that would make each first press wait longer.
import { pause } from './pause.ts';
import { retry } from './retry.ts';
import { wholeAnswer } from './whole-answer.ts';

/** Whoever pressed hears of it then. Their next press asks again. */
const WAITS = [500, 2000];
const SWALLOWED_AFTER_MS = 10_000;
/** For so long after a loss the line isn't trusted. */
const DOUBT_MS = 60_000;

let lostAt = -DOUBT_MS;

/** Called by whatever got no answer. */
export function noteLostLine(): void {
  lostAt = performance.now();
}

const isInDoubt = (): boolean => !navigator.onLine || performance.now() - lostAt < DOUBT_MS;

const brought = new Map<string, Promise<void>>();

async function fetchIntoCache(address: string): Promise<void> {
  // The second question goes past the browser's cache, but its answer comes into it.
  const ask = (signal: AbortSignal, again: boolean): Promise<Response> => fetch(address, { signal, ...(again && { cache: 'reload' }) });
  const { response } = await wholeAnswer({ ask, whenSilent: 'ask again' });
  if (!response.ok) throw Object.assign(new Error(`${address} is not there`), { status: response.status });
}

function bring(address: string): Promise<void> {
  const coming = brought.get(address) ?? retry(() => fetchIntoCache(address), { waits: WAITS });
  brought.set(address, coming);
  coming.catch(() => brought.delete(address));
  return coming;
}

/** Its files are there, but the browser has lost one of them before, or still waits for it, and doesn't run it: only a new page does. */
export class LostModule extends Error {
  constructor(cause: unknown) {
    super('A part of this page was lost on the line. Load the page again to go on.', { cause });
  }
}

/** Loads what is needed now. `files` are its own, as the build names them; what the page has named already is there, or on its way. */
export async function loadPatiently<Module>(files: readonly string[] = [], load: () => Promise<Module>): Promise<Module> {
  const wanted = files.map((file) => `/${file}`);
  const isNamed = (address: string): boolean => !!document.querySelector(`[src="${address}"], [href="${address}"]`);
  if (isInDoubt()) await Promise.all(wanted.filter((address) => !isNamed(address)).map(bring));
  try {
    const loading = load();
    // The line can swallow one of them. What comes slowly is there once all have come.
    const isComing = await Promise.race([loading.then(() => true), pause(SWALLOWED_AFTER_MS)]);
    if (!isComing && wanted.length > 0) {
      await Promise.all(wanted.map(bring));
      await Promise.race([loading, pause(SWALLOWED_AFTER_MS).then(() => Promise.reject(new LostModule(undefined)))]);
    }
    return await loading;
  } catch (failure) {
    if (failure instanceof LostModule) throw failure;
    noteLostLine();
    // Safari asks again for a script, and every browser for a sheet.
    await Promise.all(wanted.map(bring));
    return load().catch((failure: unknown) => {
      throw new LostModule(failure);
    });
  }
}
