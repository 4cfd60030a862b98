/** How many messages a mailbox's list grows by. */
const LIST_STEP = 60;

/** The size of a list lasts while the same list is loaded again; any other list starts small. */
export function listSizes(): { of(list: string): number; grow(list: string): number } {
  let current = '';
  let size = LIST_STEP;
  const of = (list: string): number => {
    if (list !== current) size = LIST_STEP;
    current = list;
    return size;
  };
  return {
    of,
    grow(list) {
      size = of(list) + LIST_STEP;
      return size;
    },
  };
}
