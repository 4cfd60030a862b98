import { isLetter } from '#ui/is-command.ts';
import { isWrittenIn } from './keyboard.ts';

const BUTTONS = 'button:not([role], [aria-haspopup="listbox"]), summary';
const FIELDS = 'input, select, textarea, [contenteditable="true"]';

/**
 * Whoever fills a form with Tab alone and comes to a button between two fields writes in the next one. On the button the words would be
 * lost, and a blank in them would press it.
 */
export function writePast(around: HTMLElement): void {
  around.addEventListener('keydown', (event) => {
    const from = event.target as HTMLElement;
    if (!isLetter(event) || !from.matches(BUTTONS)) return;
    const fields = [...(from.closest('form, dialog') ?? document).querySelectorAll<HTMLInputElement>(FIELDS)];
    const isNext = (field: HTMLElement): boolean =>
      !!(from.compareDocumentPosition(field) & Node.DOCUMENT_POSITION_FOLLOWING) && field.checkVisibility();
    const next = fields.find(isNext);
    if (!next || !isWrittenIn(next)) return;
    next.focus();
    // As the Tab key does.
    next.select?.();
  });
}
