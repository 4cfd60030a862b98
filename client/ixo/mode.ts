// What he is about. One thing at a time, and the last one counts; the drawing and the figure in space both show it.
import { parts } from './parts.ts';

type Mode = 'is-walking' | 'is-talking' | 'is-thinking' | 'is-sleepy';
export type AvatarState = 'idle' | 'walk' | 'think' | 'talk' | 'listen';

const MODES = ['is-walking', 'is-talking', 'is-thinking', 'is-sleepy'];
const STATES: Partial<Record<Mode, AvatarState>> = { 'is-walking': 'walk', 'is-talking': 'talk', 'is-thinking': 'think' };

/** The figure in space, as far as others move it. */
export interface Avatar {
  setState(state: AvatarState): void;
  orbit(angle: number): void;
  speakStart(text: string): void;
  boundary(index: number): void;
  speakEnd(): void;
  look(x: number, y: number): void;
  dispose(): void;
}

export const body = { avatar: undefined as Avatar | undefined, state: 'idle' as AvatarState, angle: 0 };

export function setState(state: AvatarState): void {
  body.state = state;
  body.avatar?.setState(state);
}

export function setMode(mode?: Mode): void {
  const { classList } = parts.character;
  classList.remove(...MODES);
  if (mode) classList.add(mode);
  setState((mode && STATES[mode]) || 'idle');
}

export const isBusyWith = (mode: Mode): boolean => parts.character.classList.contains(mode);
/** About nothing, or on his way. */
export const isAtRest = (): boolean => !parts.character.matches('.is-talking, .is-thinking, .is-sleepy');
export const isCalm = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;
