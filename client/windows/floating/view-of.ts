import type { Size } from '../rules/geometry.ts';

/** What the browser shows of the page in which a window stands: a dialog that was lifted out of a panel stands in an outer one. */
export function viewOf({ ownerDocument }: HTMLElement): Size {
  const { innerWidth: width, innerHeight: height } = ownerDocument.defaultView!;
  return { width, height };
}
