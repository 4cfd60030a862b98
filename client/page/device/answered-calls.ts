// Who accepted or began a call here is in it at once, seen and heard. Any link can say that they did, so the device remembers it.
import { recall, remember } from './device-storage.ts';

const KEY = 'zunt-answered-calls';
/** A slow device opens the call's page so much later. */
const COUNTS_MS = 60_000;

type Noted = [code: string, at: number];

const noted = (): Noted[] => {
  const isFresh = ([, at]: Noted): boolean => Math.abs(Date.now() - at) < COUNTS_MS;
  try {
    return (JSON.parse(recall(KEY) ?? '[]') as Noted[]).filter(isFresh);
  } catch {
    return [];
  }
};

/** Said just before the call's page opens. */
export const noteAnsweredCall = (code: string): void => remember(KEY, JSON.stringify([...noted(), [code, Date.now()]]));

/** Whether that was said of this call; each time counts for one page. */
export function takeAnsweredCall(code: string): boolean {
  const all = noted();
  const place = all.findIndex(([one]) => one === code);
  if (place < 0) return false;
  all.splice(place, 1);
  remember(KEY, all.length > 0 ? JSON.stringify(all) : undefined);
  return true;
}
