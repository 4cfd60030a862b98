// One walk: his position changes at once, the sheet moves him there, and at the end of that he has arrived.
import { isCalm, setMode } from './mode.ts';
import { parts } from './parts.ts';
import { walkDuration } from './rules/motion.ts';
import type { Place } from './rules/standing.ts';

const LATE_MS = 300;

let endWalk: ((arrives: boolean) => void) | undefined;

export function moveTo({ x, bottom }: Place): void {
  const { style } = parts.character;
  style.setProperty('--ixo-x', `${x}px`);
  style.setProperty('--ixo-bottom', `${bottom}px`);
}

export function walk(from: Place, to: Place, arrived = (): void => {}): void {
  endWalk?.(false);
  const { character } = parts;
  const way = to.x - from.x;
  const duration = walkDuration(way);
  character.style.setProperty('--ixo-walk-ms', `${duration}ms`);
  moveTo(to);
  if (way === 0 || isCalm()) {
    arrived();
    return;
  }
  setMode('is-walking');
  const listening = new AbortController();
  // Where he is seen there already, as after a walk that was turned back at once, no way ends.
  const late = setTimeout(() => endWalk?.(true), duration + LATE_MS);
  endWalk = (arrives) => {
    clearTimeout(late);
    listening.abort();
    endWalk = undefined;
    setMode();
    if (arrives) arrived();
  };
  // Not of one of his parts, which move too.
  const ended = ({ target, propertyName }: TransitionEvent): void => {
    if (target === character && propertyName === 'transform') endWalk?.(true);
  };
  character.addEventListener('transitionend', ended, { signal: listening.signal });
}

/** Where he is seen now, also in the middle of a walk. */
export function seenAt(): Place {
  const { left, bottom } = parts.character.getBoundingClientRect();
  return { x: left, bottom: innerHeight - bottom };
}

export const cancelWalk = (): void => endWalk?.(false);
/** A walk that was cut short by the window reports no end. */
export const arriveNow = (): void => endWalk?.(true);
