/** The caret's place under a point of the screen. */
export function caretAt(x: number, y: number): Range | undefined {
  // Safari knows the first of them alone, and Firefox the second.
  if (document.caretRangeFromPoint) return document.caretRangeFromPoint(x, y) ?? undefined;
  const place = document.caretPositionFromPoint?.(x, y);
  if (!place) return undefined;
  const range = document.createRange();
  range.setStart(place.offsetNode, place.offset);
  return range;
}
