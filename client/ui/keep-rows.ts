/** Safari moves what somebody reads when a row comes above it. What is returned brings it back to its place. */
export function keepRows(list: Element, row: string): () => void {
  if (CSS.supports('overflow-anchor', 'auto') || list.scrollTop === 0) return () => {};
  const { left, top, width, height } = list.getBoundingClientRect();
  // The row at the top may itself be drawn anew or move away: then the one in the middle tells.
  const read = [top + 8, top + height / 2]
    .flatMap((y) => document.elementsFromPoint(left + width / 2, y))
    .flatMap((element) => element.closest(row) ?? [])
    .map((found) => ({ found, before: found.getBoundingClientRect().top }));
  return () => {
    const stayed = read.find(({ found }) => found.isConnected);
    const by = stayed ? stayed.found.getBoundingClientRect().top - stayed.before : 0;
    // Where the one at the top has left the list, the next one takes its place.
    if (by > 0 || (by < 0 && stayed === read[0])) list.scrollTop += by;
  };
}
