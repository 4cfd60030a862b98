/** The browser closes these by Escape itself, once the page has seen the key, and by a press beside them. */
export const OPEN_POPOVER = ':is([popover=""], [popover="auto"]):popover-open';

/** Escape that nothing in front has a use for: no field, no choice of words still being written, no open menu. */
export const isFreeEscape = ({ key, defaultPrevented, isComposing }: KeyboardEvent): boolean =>
  key === 'Escape' && !defaultPrevented && !isComposing && !document.querySelector(OPEN_POPOVER);
