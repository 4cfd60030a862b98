import { meantBy, namedAs, namedFirst } from '#page/rules/named.ts';
import { writesByTouch } from '../phone.ts';
import { shownName } from '../rules/new-chat.ts';
import type { ChatEntry } from '../rules/records.ts';
import { state } from '../state.ts';

/**
 * Enter in a search opens or ticks whoever has that very name, or else whom it found first; Tab only whom the name means alone. Of several
 * people of one name Enter asks which one is meant.
 */
export function openFoundByKeys(
  search: HTMLInputElement,
  listed: () => readonly ChatEntry[],
  open: (entry: ChatEntry) => unknown,
  ask: () => unknown,
): void {
  let isTyped = false;
  search.addEventListener('input', () => {
    isTyped = true;
  });
  search.addEventListener('blur', () => {
    isTyped = false;
  });
  search.addEventListener('keydown', (event) => {
    const { key, shiftKey } = event;
    const isLeft = key === 'Tab' && !shiftKey && isTyped;
    // On a touch screen Enter puts the keyboard away, and what is forwarded goes out by a press alone.
    if (!(key === 'Enter' || isLeft) || !search.value.trim() || writesByTouch() || state.forwarding) return;
    // Somebody with a nickname is also called by their own name.
    const found = listed().map((entry) => ({ entry, name: namedAs(search.value, [entry])[0]?.name ?? shownName(entry) }));
    // Whoever is named and can't be written to is nobody with a longer name.
    const isOther =
      found.length > 0 && namedAs(search.value, found).length === 0 && namedAs(search.value, state.contacts).some(({ email }) => !email);
    const chosen = isLeft ? !isOther && meantBy(search.value, found) : namedFirst(search.value, found)[0];
    if (isLeft && !chosen) return;
    event.preventDefault();
    const people = found.filter(({ entry: { kind } }) => kind === 'member' || kind === 'contact');
    if (!isLeft && (isOther || namedAs(search.value, people).length > 1)) ask();
    else if (chosen) void open(chosen.entry);
    isTyped = false;
    // Whoever was ticked leaves the field to the next name.
    if (document.activeElement === search) search.select();
  });
}
