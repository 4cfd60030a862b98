// A list whose entries come and go while somebody writes beside it: their money goes to whoever was chosen.

/** What was chosen in a list that has lost its last entry. */
const emptied = new WeakMap<Element, string>();

/**
 * Called before a list's entries are drawn anew, with what that drawing begins with. What it gives is called afterwards: what was chosen is
 * still chosen, whatever came in above it. Where it has gone, the list shows nothing and the browser asks for a choice, where by itself
 * it takes the first entry. A list that begins anew, since it follows another one, is another element: give it another key.
 */
export function holdChoice(list: Element, begins?: string): () => void {
  if (!(list instanceof HTMLSelectElement) || list.multiple) return () => {};
  const value = list.length ? list.value : emptied.get(list);
  const isUntouched = value === undefined || !!list.selectedOptions[0]?.defaultSelected;
  return () => {
    if (!list.length) {
      if (value !== undefined) emptied.set(list, value);
      return;
    }
    const isThere = value === undefined || [...list.options].some((entry) => entry.value === value);
    const chosen = !isThere ? '' : isUntouched ? begins : value;
    if (chosen !== undefined && list.value !== chosen) list.value = chosen;
    if (list.selectedIndex < 0) list.required = true;
  };
}
