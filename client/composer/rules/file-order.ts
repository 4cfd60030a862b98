/** The list with one entry moved to the place of another; the same list when there is nothing to move. */
export function moved<Item>(list: readonly Item[], from: number, to: number): readonly Item[] {
  if (from === to || !(from in list) || !(to in list)) return list;
  const others = list.toSpliced(from, 1);
  return others.toSpliced(to, 0, list[from]!);
}
