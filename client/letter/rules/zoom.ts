// How large the pages are shown.

const LETTER_ZOOM_STEPS = [0.5, 0.6, 0.7, 0.8, 0.9, 1, 1.1, 1.25, 1.5];
const LEAST = 0.3;
const MOST = 1.5;
/** From here down two pages find room side by side. */
export const WIDE_ZOOM = 0.7;

/** A page with the room around it, and what its column keeps for itself. */
const PAGE_WITH_MARGINS = 768;
const COLUMN_EDGES = 16;

export const clampZoom = (zoom: number): number => Math.min(MOST, Math.max(LEAST, zoom));

/** A whole page's width is seen, but none is shown larger than it is. */
export const fittingZoom = (columnWidth: number): number => clampZoom(Math.min(1, (columnWidth - COLUMN_EDGES) / PAGE_WITH_MARGINS));

/** The next step up or down; from between two steps the nearest one in that direction. */
export function nextZoom(zoom: number, direction: -1 | 1): number {
  const steps = LETTER_ZOOM_STEPS;
  const last = steps.length - 1;
  const at = steps.indexOf(zoom);
  if (at >= 0) return steps[Math.min(last, Math.max(0, at + direction))]!;
  const above = steps.findIndex((step) => step > zoom);
  const next = above < 0 ? last : above;
  return steps[direction > 0 ? next : Math.max(0, next - 1)]!;
}
