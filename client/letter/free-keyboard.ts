// What comes late, such as a text, a picture or a film, takes the keyboard only from the letter itself.
import { outermostPage } from '#windows/frames.ts';
import { fieldInUse, inUse, isKeyboardElsewhere, pageInUse } from '#windows/keyboard/keyboard.ts';
import { $ } from './dom.ts';

/** Nobody writes, and nobody has gone on to another window, be it only to read there. */
export const isKeyboardFree = (): boolean =>
  !fieldInUse() && !isKeyboardElsewhere($('#letterCreatorDialog')) && [window, outermostPage()].includes(pageInUse());

/** Does what leads the keyboard into the letter, and gives it back unless it is free. */
export function besideWhoever(work: () => void): void {
  const [isFree, element, page] = [isKeyboardFree(), inUse(), pageInUse()];
  work();
  if (isFree) return;
  if (element) element.focus({ preventScroll: true });
  else page.focus();
}
