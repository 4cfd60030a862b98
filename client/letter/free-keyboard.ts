// What comes late, such as a text, a picture or a film, takes the keyboard only from the letter itself.
import { fieldInUse, hasKeyboard } from '#windows/frames.ts';
import { $ } from './dom.ts';

/** Nobody writes, and nobody has gone on to another window. */
export const isKeyboardFree = (): boolean => !fieldInUse() && hasKeyboard($('#letterCreatorDialog'));
