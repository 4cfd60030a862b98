import { PosRefusal } from '#bank/rules/pos-engine.ts';
import { refuse } from '../../base/refusal.ts';

/** What the terminal's engine refuses, in its words. */
export function orRefuse<Answer>(work: () => Answer): Answer {
  try {
    return work();
  } catch (failure) {
    if (failure instanceof PosRefusal) refuse(failure.status as 400, failure.message);
    throw failure;
  }
}
