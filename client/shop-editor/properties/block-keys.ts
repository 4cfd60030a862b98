// Keys that move and remove the chosen block, and write in it.

import { isLetter } from '#ui/is-command.ts';
import { arrange } from '../canvas/arrangement.ts';
import { select } from '../canvas/canvas.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { FIRST_WORDS } from '../rules/block-kinds.ts';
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
/** What the tools write: the next words take its place. */
const FIRST = [FIRST_WORDS, config.seller.name];

const DOUBLE_TAP_MS = 500;

/** It came under the finger: the second half of a double tap means the text there, and no field of the panel. */
function leaveSecondTap(panel: HTMLElement): void {
  const leave = (touch: TouchEvent): void => touch.preventDefault();
  panel.addEventListener('touchstart', leave, { passive: false });
  setTimeout(() => panel.removeEventListener('touchstart', leave), DOUBLE_TAP_MS);
}

/** Who presses twice on a text, or types while it is chosen, writes in it: in its field beside the page. */
function writeWords(): void {
  const panel = $('#peProperties');
  const field = panel.querySelector<HTMLInputElement | HTMLTextAreaElement>('[data-words]');
  if (!field) return;
  if (!panel.checkVisibility()) {
    panel.showPopover();
    leaveSecondTap(panel);
  }
  field.focus();
  if (field.matches('input') || FIRST.includes(field.value)) field.select();
  else field.setSelectionRange(field.value.length, field.value.length);
}

function pressed(event: KeyboardEvent): void {
  const block = find(state.selected);
  const { target } = event;
  const isWriting = target instanceof Element && target.matches('input, textarea, select');
  // What floats over the page, such as the assistant, has keys of its own.
  const isElsewhere = target !== document.body && !$('#pe').contains(target as Node);
  if (event.defaultPrevented || !block || isWriting || isElsewhere || $('#pe').inert) return;
  const step = STEPS[event.key];
  // Escape puts an open panel away first.
  if (event.key === 'Escape') {
    if ($('#pe').querySelector(':popover-open')) return;
    event.preventDefault();
    select('');
  } else if (isLetter(event)) writeWords();
  else if (event.key === 'Enter' && !(target as Element).matches('button, a, summary')) {
    // It opens the words, and is none of them.
    event.preventDefault();
    writeWords();
  } else if (event.key === 'Delete' || event.key === 'Backspace') {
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

export function bindBlockKeys(): void {
  hub.writeWords = writeWords;
  document.addEventListener('keydown', pressed);
  // A press that may drag is kept from the browser, which then leaves the keyboard in the page around this one.
  $('#pe').addEventListener('pointerdown', ({ defaultPrevented }) => defaultPrevented && !document.hasFocus() && window.focus());
  $('#peCanvas').addEventListener('dblclick', writeWords);
}
