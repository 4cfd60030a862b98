/** On a Mac and an iPad, Option writes characters, such as the @ of a German keyboard. Elsewhere Alt leads to the menus. */
const optionWrites = (): boolean => /^(?:Mac|iP)/.test(navigator.platform);

/** Whether the keys choose all there is. On a Mac, Ctrl+A leads to the start of the line. */
export const choosesAll = ({ key, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  key.toLowerCase() === 'a' && (optionWrites() ? metaKey : ctrlKey);

/** Whether a key is held with others as a command, and writes nothing. What AltGr writes comes without Ctrl and Alt. */
export const isCommand = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean =>
  ctrlKey || metaKey || (altKey && !(key.length === 1 && optionWrites()));

/** Whether it is the space bar, which presses buttons and opens lists. With Option, a Mac gives another blank for it. */
export const isBlank = ({ key, altKey }: KeyboardEvent): boolean => key === ' ' || (altKey && key === '\u00a0');

/** Whether it writes a letter, a figure or a sign. A blank does not count: it presses the button that has the keyboard. */
export const isLetter = (event: KeyboardEvent): boolean => event.key.length === 1 && !isBlank(event) && !isCommand(event);

/** Whether it leads the caret on by as much as is seen. On a Mac these keys only scroll. */
export const leadsOnByView = ({ key }: KeyboardEvent): boolean => /^Page(?:Up|Down)$/.test(key) && !optionWrites();
