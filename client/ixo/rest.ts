// Left alone he takes out a book after a while; told good night he sleeps until somebody wakes him.
import { conversation } from './conversation.ts';
import { parts } from './parts.ts';
import { stepAside } from './standing.ts';

type Mode = 'is-thinking' | 'is-sleepy';

const between = (least: number, more: number): number => least + Math.random() * more;

let dormant = false;
/** Quiet rounds since somebody last turned to him. */
let rounds = 0;
let nextRound: ReturnType<typeof setTimeout> | undefined;
let reading: ReturnType<typeof setTimeout> | undefined;

export function setMode(mode?: Mode): void {
  parts.character.classList.remove('is-thinking', 'is-sleepy');
  if (mode) parts.character.classList.add(mode);
}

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

export function scheduleRound(): void {
  clearTimeout(nextRound);
  if (dormant) return;
  nextRound = setTimeout(
    () => {
      if (dormant) return;
      // Something may have come under him meanwhile.
      stepAside();
      if (conversation.busy || parts.character.matches('.is-panel-open') || ++rounds < 3) scheduleRound();
      else enterSleepy();
    },
    between(11_000, 12_000),
  );
}

function enterSleepy(): void {
  setMode('is-sleepy');
  reading = setTimeout(wakeFromSleep, between(26_000, 10_000));
}

export function wakeFromSleep(): void {
  rounds = 0;
  if (reading === undefined) return;
  clearTimeout(reading);
  reading = undefined;
  if (parts.character.matches('.is-sleepy')) setMode();
  scheduleRound();
}

export function fallAsleep(): void {
  dormant = true;
  parts.character.classList.add('is-dormant');
}

/** True when he slept: whoever wakes him does nothing else. */
export function wakeFromDormant(): boolean {
  if (!dormant) return false;
  dormant = false;
  parts.character.classList.remove('is-dormant');
  wakeFromSleep();
  scheduleRound();
  return true;
}
