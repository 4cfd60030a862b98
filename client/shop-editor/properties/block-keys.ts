// Keys that move and remove the chosen block.
import { arrange } from '../canvas/arrangement.ts';
import { select } from '../canvas/canvas.ts';
import { $ } from '../dom.ts';
import { tidy } from '../rules/geometry.ts';
import { geo } from '../rules/record.ts';
import { changed } from '../saving/saving.ts';
import { find, state, view } from '../working-record.ts';
import { remove } from './properties.ts';

const STEPS: Record<string, readonly [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
const FAST = 10;

function pressed(event: KeyboardEvent): void {
  const block = find(state.selected);
  const isWriting = event.target instanceof Element && event.target.matches('input, textarea, select');
  if (!block || isWriting || $('#pe').inert) return;
  const step = STEPS[event.key];
  if (event.key === 'Escape') select('');
  else if (event.key === 'Delete' || event.key === 'Backspace') {
    event.preventDefault();
    remove();
  } else if (step) {
    event.preventDefault();
    const now = view();
    const box = geo(block, now.screen);
    const far = event.shiftKey ? FAST : 1;
    box.x += step[0] * far;
    box.y += step[1] * far;
    tidy(block, now);
    arrange();
    changed();
  }
}

export const bindBlockKeys = (): void => document.addEventListener('keydown', pressed);
