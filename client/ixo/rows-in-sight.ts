/** Shorter lists are looked at row by row. */
const LONG = 80;
/** Tiles beside each other are not all equally high. */
const BESIDE = 12;
const PROBES = 8;

/**
 * The elements of a list that reach between two heights, with a few more. In a long one that stands in order from top to bottom the others
 * are passed over: there can be thousands, and he looks again and again.
 */
export function rowsInSight(elements: HTMLCollection, top: number, bottom: number): Iterable<Element> {
  if (elements.length < LONG) return elements;
  /** The box of the first element from a place on that has one. */
  const shownFrom = (place: number, end: number): { at: number; box?: DOMRect } => {
    for (let at = place; at < end; at += 1) {
      const box = elements[at]!.getBoundingClientRect();
      if (box.width > 0 || box.height > 0) return { at, box };
    }
    return { at: end };
  };
  const probes = Array.from({ length: PROBES }, (_, probe) => Math.floor((probe / PROBES) * elements.length));
  const tops = probes.flatMap((place) => shownFrom(place, elements.length).box?.top ?? []);
  if (tops.some((one, place) => place > 0 && one < tops[place - 1]!) || tops[0] === tops.at(-1)) return elements;

  /** All before it are passed, and it is not. */
  const firstAfter = (isPassed: (box: DOMRect) => boolean): number => {
    let from = 0;
    let end = elements.length;
    while (from < end) {
      const middle = (from + end) >> 1;
      const { at, box } = shownFrom(middle, end);
      if (box && isPassed(box)) from = at + 1;
      else end = middle;
    }
    return from;
  };
  const first = Math.max(0, firstAfter((box) => box.bottom <= top) - BESIDE);
  const last = firstAfter((box) => box.top < bottom) + BESIDE;
  return Array.prototype.slice.call(elements, first, last) as Element[];
}
