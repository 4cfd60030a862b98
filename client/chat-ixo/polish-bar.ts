// Three buttons over the writing box, there when somebody pauses in writing and gone when nobody wants them.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { field } from './box.ts';
import { chat } from './given.ts';
import { rewrite, undoButton } from './rewrite.ts';
import type { Rewriting } from './rules/records.ts';

const PAUSE_MS = 1200;
const FADE_MS = 7000;
const LOOK_AGAIN_MS = 2000;
const GOING_MS = 240;

const button = (task: Rewriting, picture: SVGSVGElement, name: string): HTMLButtonElement =>
  h('button', { type: 'button', 'data-polish': task, onclick: () => void polishWith(task) }, picture, name);

const buttons = [
  button('improve', icon('i-sparkles'), 'Improve'),
  button('rewrite', icon('i-pencil'), 'Rewrite'),
  button('translate', icon('i-languages'), 'Translate'),
];
const bar = h('div', { id: 'chatPolish', class: 'chat-polish', role: 'group', 'aria-label': 'IXO', hidden: true }, buttons, undoButton);

let pausing = 0;
let fading = 0;
let going = 0;

export function installPolishBar(): void {
  chat.$('#teamMessageForm').before(bar);
  field().addEventListener('input', followWriting);
  // Whoever presses with a pointer writes on.
  bar.addEventListener(
    'click',
    ({ detail }) => detail > 0 && !matchMedia('(pointer: coarse)').matches && field().focus({ preventScroll: true }),
  );
}

const isBlank = (): boolean => !field().value.trim();

/** Also for words that the page itself put there or took away. */
export function hideWhenBlank(): void {
  if (!isBlank()) return;
  clearTimeout(pausing);
  polishShown(false);
}

function followWriting(): void {
  clearTimeout(pausing);
  if (isBlank()) polishShown(false);
  else pausing = window.setTimeout(() => isBlank() || polishShown(true), PAUSE_MS);
}

function polishShown(on: boolean): void {
  clearTimeout(fading);
  clearTimeout(going);
  if (on) {
    bar.classList.remove('is-going');
    bar.hidden = false;
    fading = window.setTimeout(fadeUnlessWanted, FADE_MS);
  } else if (!bar.hidden) {
    bar.classList.add('is-going');
    going = window.setTimeout(() => {
      bar.hidden = true;
      bar.classList.remove('is-going');
    }, GOING_MS);
  }
}

function fadeUnlessWanted(): void {
  if (bar.matches(':hover, :focus-within, :has(.is-busy)')) fading = window.setTimeout(fadeUnlessWanted, LOOK_AGAIN_MS);
  else polishShown(false);
}

export async function polishWith(task: Rewriting): Promise<void> {
  const pressed = buttons.find(({ dataset }) => dataset.polish === task)!;
  if (bar.querySelector('.is-busy')) return;
  const show = (isBusy: boolean): void => {
    pressed.classList.toggle('is-busy', isBusy);
    pressed.setAttribute('aria-busy', String(isBusy));
  };
  show(true);
  await rewrite(task, true);
  show(false);
}
