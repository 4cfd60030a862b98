import { isBlank, isLetter } from './is-command.ts';

/** They open a list, which then takes the keys itself until one is chosen. */
const OPENING = new Set([' ', 'Enter', 'F4']);
/** They lead to the next choice, and with Alt open the list. All others, such as the Shift of a capital, tell nothing of where somebody is. */
const LEADING = /^(?:Arrow|Home|End|Page)/;
/** As long after a letter, browsers take the next key, and a blank as well, for more of the name that is typed. */
const NAME_MS = 1000;

/**
 * Leads the keyboard on from a list or a slider, which would take the next words for another choice. Whoever goes through it by keys stays,
 * since the next of them goes on there. What it gives is called once a choice was made.
 */
export function afterChoice(control: HTMLElement, goOn: () => void): () => void {
  let byKeys = false;
  let typedAt = -NAME_MS;
  let naming: ReturnType<typeof setTimeout> | undefined;
  const endName = (): void => {
    if (naming === undefined) return;
    clearTimeout(naming);
    naming = undefined;
    removeEventListener('keydown', escapeName, { capture: true });
    control.dispatchEvent(new Event('change', { bubbles: true }));
  };
  // An Escape that puts the tools away never reaches the list. The choice would come after it, and change the whole text.
  const escapeName = ({ key }: KeyboardEvent): void => {
    if (key === 'Escape') endName();
  };
  // The 1 of 18 is no choice yet. What it led to would take the keyboard for a moment, and the 8 choose anew.
  const holdName = (event: Event): void => {
    if (!event.isTrusted || !byKeys || event.timeStamp - typedAt > NAME_MS) return;
    event.stopImmediatePropagation();
    clearTimeout(naming);
    naming = setTimeout(endName, NAME_MS);
    addEventListener('pointerdown', endName, { capture: true, once: true });
    addEventListener('keydown', escapeName, { capture: true });
  };
  control.addEventListener('change', holdName, { capture: true });
  control.addEventListener('pointerdown', () => {
    byKeys = false;
  });
  control.addEventListener('keyup', ({ key }) => {
    if (key === 'Tab') byKeys = true;
  });
  control.addEventListener('keydown', (event) => {
    const { key, altKey } = event;
    const isInName = isBlank(event) && event.timeStamp - typedAt < NAME_MS;
    if (isLetter(event) || isInName) typedAt = event.timeStamp;
    else if (key !== 'Shift') endName();
    // The list was opened and left as it was. The letter goes where the keyboard is by then.
    if (isLetter(event) && !byKeys) {
      goOn();
      // A picture leads it on into the text, once it hears of it.
      const at = document.activeElement as HTMLElement;
      if (at !== control && !at.isContentEditable && !at.matches('input'))
        at.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    } else if (OPENING.has(key)) byKeys &&= isInName;
    else if (LEADING.test(key)) {
      byKeys = !altKey;
      typedAt = -NAME_MS;
    }
  });
  return () => {
    if (byKeys) control.focus({ preventScroll: true });
    else goOn();
  };
}
