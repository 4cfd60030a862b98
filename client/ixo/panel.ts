// The panel to type in: beside him, in a small window of its own, or, on his own page, always there.
import { letBackUndo } from '#windows/back/back-steps.ts';
import { fieldInUse, inUse } from '#windows/keyboard/keyboard.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { conversation } from './conversation.ts';
import { parts } from './parts.ts';
import { scheduleNextWalk, wakeFromDormant, wakeFromSleep } from './rest.ts';
import { placePanel, standWithPanel } from './standing.ts';
import { rememberWriting, writeOn } from './writing-place.ts';

/** His own page: nothing but him. */
export const isWorkspace = (): boolean => document.body.dataset.ixoWorkspace === '1';

/** The small window that holds the panel, while there is one. */
let floating: Window | undefined;

export const floatIn = (shown: Window | undefined): void => {
  floating = shown;
};

export const isPanelOpen = (): boolean => !parts.panel.hidden;

export function closeFloating(): boolean {
  if (!floating || floating.closed) return false;
  floating.close();
  return true;
}

/** Whoever writes on the page meanwhile keeps the cursor; where an answer comes late, whoever does anything there. */
export function focusInput(isLate = false): void {
  const isFree = isLate ? !inUse() : mayTakeKeyboard();
  if (isFree || [parts.panel, parts.character].some((own) => own.contains(document.activeElement))) parts.input.focus();
}

/** What was pressed in his panel goes: whoever pressed it types on to him. A phone's keyboard stays away. */
export function leaveKeyboardHere(box: HTMLElement): void {
  if (box.contains(document.activeElement)) typeOn();
}

export function typeOn(): void {
  if (!matchMedia('(pointer: coarse)').matches) parts.input.focus();
}

let forgetStep: (() => void) | undefined;

/** A sleeping assistant only wakes. */
export function openPanel({ isLate = false }: { isLate?: boolean } = {}): void {
  if (wakeFromDormant()) return;
  const { character, figure, panel } = parts;
  const opens = panel.hidden;
  // It would lie over what somebody has gone on to write, and is there when they turn to him.
  if (isLate && opens && fillsScreen() && fieldInUse()) return;
  if (opens) rememberWriting();
  panel.hidden = false;
  wakeFromSleep();
  character.classList.add('is-panel-open');
  figure.ariaExpanded = 'true';
  if (!isWorkspace()) {
    if (opens) {
      placePanel();
      forgetStep = letBackUndo(closePanel);
    }
    if (!staysPut) standWithPanel();
  }
  focusInput(isLate);
}

/** Half a double press opened it: he goes to the panel once the other half can no longer come. */
let staysPut = false;
export function openPanelUnderPress(within: number): void {
  staysPut = true;
  openPanel();
  staysPut = false;
  setTimeout(() => isPanelOpen() && standWithPanel(), within);
}

export function closePanel(): void {
  if (!isWorkspace()) conversation.takesWords = false;
  if (closeFloating() || isWorkspace()) return;
  forgetStep?.();
  const { character, figure, panel, typeToggle } = parts;
  const hasKeyboard = panel.contains(document.activeElement);
  if (hasKeyboard) (typeToggle.checkVisibility() ? typeToggle : figure).focus();
  panel.hidden = true;
  if (hasKeyboard) writeOn();
  character.classList.remove('is-panel-open');
  figure.ariaExpanded = 'false';
  standWithPanel();
  scheduleNextWalk();
}

const fillsScreen = (): boolean => matchMedia('(max-width: 640px)').matches;

/** A phone shows a window, such as an accepted call or an attachment, on its whole screen, and his panel would lie on its buttons. */
export function leaveScreen(): void {
  if (isPanelOpen() && fillsScreen()) closePanel();
}
