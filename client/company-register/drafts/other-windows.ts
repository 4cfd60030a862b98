// Another window, or another device, may have gone on with a step, or brought it to its end.

import { whenHandsAreFree } from '#windows/keyboard/free-hands.ts';
import { whenBack } from '../coming-back.ts';
import { type Entries, reconciled } from '../rules/drafts.ts';
import type { KeptSteps } from './kept-steps.ts';
import { readDrafts } from './server-drafts.ts';

/** `taken` hears of the steps that others knew better. What is read elsewhere of theirs goes to the function given back. */
export function followOthers(steps: KeptSteps, taken: (keys: string[]) => void): (theirs: Entries) => void {
  const told: Entries[] = [];
  // A word that is being composed is somebody's own before it is compared with what others have told.
  const takeTold = whenHandsAreFree(() => {
    for (const theirs of told.splice(0)) taken(steps.takeOver(theirs));
  });
  function hear(theirs: Entries): void {
    told.push(theirs);
    takeTold();
  }

  let isLooking = false;
  async function lookAgain(): Promise<void> {
    hear(steps.readDevice());
    // Whoever comes back is told so twice.
    if (isLooking) return;
    isLooking = true;
    const drafts = await readDrafts(steps.owner, '').catch(() => undefined);
    isLooking = false;
    if (drafts) hear(reconciled({}, drafts));
  }

  steps.whenWritten(hear);
  whenBack(lookAgain);
  document.addEventListener('visibilitychange', () => void (document.hidden || lookAgain()));
  return hear;
}
