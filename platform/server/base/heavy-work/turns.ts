// Heavy work, such as reading a document that somebody sent: few pieces of it at the same time, and of each asker one after the other.
// Who sends much waits for himself.
import { AsyncLocalStorage } from 'node:async_hooks';
import { refuse } from '../refusal.ts';

/** The work shares its threads with the reading of files, which every answer needs. */
const MOST_AT_ONCE = 3;
const MOST_WAITING = 200;

const askers = new AsyncLocalStorage<() => string>();
/** Whatever `work` does by and by is done for this asker, who is looked up where a turn is needed. */
export const doneFor = <Result>(asker: () => string, work: () => Result): Result => askers.run(asker, work);

const atWork = new Set<string>();
/** Whoever had a turn stands at the end again. */
const waiting = new Map<string, (() => void)[]>();

function goOn(): void {
  for (const [asker, own] of waiting) {
    if (atWork.size >= MOST_AT_ONCE) return;
    if (atWork.has(asker)) continue;
    waiting.delete(asker);
    const begin = own.shift()!;
    if (own.length > 0) waiting.set(asker, own);
    atWork.add(asker);
    begin();
  }
}

/** Does `work` when it is its turn. It must not wait for another turn itself. */
export async function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const asker = askers.getStore()?.() ?? '';
  const own = waiting.get(asker) ?? [];
  if (own.length >= MOST_WAITING) refuse(503, 'Much of yours is being read just now. Please try again in a moment.');
  await new Promise<void>((begin) => {
    waiting.set(asker, [...own, begin]);
    goOn();
  });
  try {
    return await work();
  } finally {
    atWork.delete(asker);
    goOn();
  }
}
