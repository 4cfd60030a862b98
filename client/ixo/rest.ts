// Left alone he goes for a walk now and then, and after the third takes out a book; told good night he sleeps until somebody wakes him.
import { conversation } from './conversation.ts';
import { isBusyWith, setMode } from './mode.ts';
import { parts } from './parts.ts';
import { wander } from './standing.ts';
import { hush } from './voice/hush.ts';
import { startListening } from './voice/listening.ts';

const between = (least: number, more: number): number => least + Math.random() * more;

let dormant = false;
/** Walks since somebody last turned to him. */
let walks = 0;
let nextWalk: ReturnType<typeof setTimeout> | undefined;
let reading: ReturnType<typeof setTimeout> | undefined;

export function startBlinking(): void {
  setTimeout(
    () => {
      if (document.visibilityState === 'visible') {
        parts.character.classList.add('is-blinking');
        setTimeout(() => parts.character.classList.remove('is-blinking'), 140);
      }
      startBlinking();
    },
    between(3200, 2600),
  );
}

export function scheduleNextWalk(): void {
  clearTimeout(nextWalk);
  if (dormant) return;
  nextWalk = setTimeout(
    () => {
      if (dormant) return;
      scheduleNextWalk();
      if (!conversation.busy && !parts.character.matches('.is-panel-open')) wander(++walks < 3 ? undefined : enterSleepy);
    },
    between(11_000, 12_000),
  );
}

function enterSleepy(): void {
  if (dormant || conversation.busy || parts.character.matches('.is-panel-open')) return;
  clearTimeout(nextWalk);
  clearTimeout(reading);
  setMode('is-sleepy');
  reading = setTimeout(wakeFromSleep, between(26_000, 10_000));
}

export function wakeFromSleep(): void {
  walks = 0;
  if (reading === undefined) return;
  clearTimeout(reading);
  reading = undefined;
  if (isBusyWith('is-sleepy')) setMode();
  scheduleNextWalk();
}

export function fallAsleep(): void {
  dormant = true;
  conversation.takesWords = false;
  parts.character.classList.add('is-dormant');
  hush();
}

/** True when he slept: whoever wakes him does nothing else. */
export function wakeFromDormant(): boolean {
  if (!dormant) return false;
  dormant = false;
  parts.character.classList.remove('is-dormant');
  wakeFromSleep();
  scheduleNextWalk();
  startListening();
  return true;
}
