const POINTS = [
  [0.5, 0.5],
  [0.1, 0.1],
  [0.9, 0.1],
  [0.1, 0.9],
  [0.9, 0.9],
] as const;

/** Whether nothing lies over at least a part of it, in its own page or in one around that. */
export function isInSight(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect();
  return POINTS.some(([across, down]) => isSeenAt(element, left + width * across, top + height * down));
}

function isSeenAt(element: Element, x: number, y: number): boolean {
  const root = element.getRootNode() as Document | ShadowRoot;
  const seen = root.elementFromPoint(x, y);
  // While a window is dragged, its frame takes no pointer, and what holds the frame is met in its place.
  if (!seen || !(element.contains(seen) || seen.contains(element))) return false;
  if ('host' in root) return isSeenAt(root.host, x, y);
  const frame = root.defaultView!.frameElement;
  if (!frame) return true;
  const { left, top } = frame.getBoundingClientRect();
  return isSeenAt(frame, left + frame.clientLeft + x, top + frame.clientTop + y);
}
