import { state } from '../state.ts';

/**
 * The mailbox that a piece of work began with. Take it once, at the press, and use only this; `check` ends the work when the
 * person has moved on to another mailbox, so that nothing lands in the wrong one.
 */
export function mailboxWork(): { profile: string; check(): void } {
  const { profile } = state;
  return {
    profile,
    check() {
      if (state.profile !== profile) throw new Error('The selected mailbox changed before this finished.');
    },
  };
}
