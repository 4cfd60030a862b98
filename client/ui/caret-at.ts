/** The caret's place under a point of a page. A mail's own names can hide the functions of its page, so ours are called on it. */
export function caretAt(x: number, y: number, page = document): Range | undefined {
  // Safari knows the first of them alone, and Firefox the second.
  if (document.caretRangeFromPoint) return document.caretRangeFromPoint.call(page, x, y) ?? undefined;
  const place = document.caretPositionFromPoint?.call(page, x, y);
  if (!place) return undefined;
  const range = document.createRange();
  range.setStart(place.offsetNode, place.offset);
  return range;
}
