// The rules that read what people write know nothing of who else is waiting: a long text is read beside the others, and not for long.
import { refuse } from '../refusal.ts';
import { inThreadFor } from './in-thread.ts';

/** Read at once. */
const SHORT = 50_000;
const LONGEST_MS = 1000;

const lengthOf = (given: unknown): number =>
  typeof given === 'string'
    ? given.length
    : given && typeof given === 'object'
      ? Object.values(given).reduce((sum: number, one) => sum + lengthOf(one), 0)
      : 0;

/** Calls `work`, which `module` exports under its own name. */
export async function readText<Given extends unknown[], Answer>(
  module: URL,
  work: (...given: Given) => Answer,
  ...given: Given
): Promise<Answer> {
  if (lengthOf(given) <= SHORT) return work(...given);
  const read = await inThreadFor<(...given: Given) => Answer>(LONGEST_MS, module, work.name, ...given);
  return read ? (read.answer as Answer) : refuse(413, 'This text is too long to be read at once. Try a part of it.');
}
