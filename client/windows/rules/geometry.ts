// Where a panel opens and where it may go. Sizes are outer sizes in CSS pixels; a view is what the browser window shows.

export interface Size {
  width: number;
  height: number;
}
export interface Spot {
  left: number;
  top: number;
}
export type Box = Spot & Size;

const SMALLEST: Size = { width: 320, height: 240 };
/** Kept free around a panel that opens. */
const MARGIN = 12;

export const between = (least: number, value: number, most: number): number => Math.max(least, Math.min(most, value));

/** How large a panel opens: docked at the edge, as the chat's own window, in the size asked for, or as any other. */
export function openingSize(view: Size, kind: { dock?: boolean; bare?: boolean; floating?: boolean } & Partial<Size>): Size {
  if (kind.dock)
    return { width: dockedWidth(view, Math.min(420, Math.max(360, Math.round(0.36 * view.width)), view.width)), height: view.height };
  if (kind.bare) {
    const width = Math.min(750, Math.round((2 * view.width) / 3), Math.round(1.5 * 0.7 * view.height));
    return { width, height: Math.round(width / 1.5) };
  }
  if (kind.floating) {
    return {
      width: Math.min(Number(kind.width) || 1180, Math.max(320, view.width - 32)),
      height: Math.min(Number(kind.height) || 820, Math.max(240, view.height - 32)),
    };
  }
  return { width: Math.min(920, Math.round((2 * view.width) / 3)), height: Math.min(760, Math.round((3 * view.height) / 4)) };
}

/**
 * In the middle of the view, or one step beside the panels that stand there already. What the page keeps at its sides stays in sight
 * as far as there is room beside it, that at its left first.
 */
export function openingSpot(view: Size, { width, height }: Size, others: readonly Spot[], kept = { left: 0, right: 0 }): Spot {
  const least = Math.max(2 * MARGIN, Math.min(kept.left + MARGIN, view.width - width - MARGIN));
  const most = view.width - kept.right - MARGIN - width;
  let left = Math.max(kept.left && least, Math.min(Math.round((view.width - width) / 2), Math.max(0, most)));
  let top = Math.round((view.height - height) / 2);
  const taken = (): boolean => others.some((other) => Math.abs(other.left - left) < 32 && Math.abs(other.top - top) < 32);
  for (let tries = 1; tries < 16 && taken(); tries++) {
    left += 40;
    top += 40;
    if (top + height > view.height - MARGIN) top = MARGIN + (tries % 4) * 16;
    if (left + width > view.width - MARGIN) left = least + (tries % 4) * 16;
  }
  const spot = place(view, { left, top, width: width + MARGIN, height: height + MARGIN });
  return { left: Math.max(MARGIN, spot.left), top: Math.max(MARGIN, spot.top) };
}

export const dockedWidth = (view: Size, width: number): number => Math.max(SMALLEST.width, Math.min(Math.round(width), view.width));

/** The nearest place within the view. What is larger than the view keeps its top left corner in sight. */
export function place(view: Size, { left, top, width, height }: Box): Spot {
  return { left: Math.max(0, Math.min(view.width - width, left)), top: Math.max(0, Math.min(view.height - height, top)) };
}

/** A panel after the view changed: whole within it, unless somebody has zoomed in so far that the least size is larger. */
export function keptWhole(view: Size, box: Box): Box {
  const size = {
    width: Math.min(box.width, Math.max(SMALLEST.width, view.width)),
    height: Math.min(box.height, Math.max(SMALLEST.height, view.height)),
  };
  return { ...size, ...place(view, { ...box, ...size }) };
}

/** Compass letters of the side or corner that is pulled. */
export type Edge = 'n' | 's' | 'e' | 'w' | 'ne' | 'nw' | 'se' | 'sw';
export const EDGES: readonly Edge[] = ['n', 's', 'e', 'w', 'ne', 'nw', 'se', 'sw'];

const CURSORS: Record<Edge, string> = { n: 'ns', s: 'ns', e: 'ew', w: 'ew', ne: 'nesw', sw: 'nesw', nw: 'nwse', se: 'nwse' };
/** The pointer over an edge that sizes a window. */
export const resizeCursor = (edge: Edge): string => `${CURSORS[edge]}-resize`;

/** Does a press at this point of an edge's strip resize? Its outer band does; the rest of the strip moves the panel. */
export function resizesAt(edge: Edge, { left, top, width, height }: Box, x: number, y: number, coarse: boolean): boolean {
  const band = coarse ? 10 : 6;
  const distance = { n: y - top, s: top + height - y, e: left + width - x, w: x - left };
  return [...edge].some((side) => {
    const inside = distance[side as keyof typeof distance];
    return inside >= 0 && inside <= band;
  });
}

/** The panel after its edge was pulled by so much; the opposite edge stays where it is. */
export function resized(view: Size, start: Box, edge: Edge, x: number, y: number, least: Size = SMALLEST): Box {
  const box = { ...start };
  const right = start.left + start.width;
  const bottom = start.top + start.height;
  if (edge.includes('e')) box.width = Math.max(least.width, Math.min(view.width - start.left, start.width + x));
  if (edge.includes('w')) {
    box.width = between(least.width, start.width - x, right);
    box.left = right - box.width;
  }
  if (edge.includes('s')) box.height = Math.max(least.height, Math.min(view.height - start.top, start.height + y));
  if (edge.includes('n')) {
    box.top = Math.max(0, bottom - Math.max(least.height, start.height - y));
    box.height = bottom - box.top;
  }
  return box;
}

/** A docked panel taken off its edge: lower than the screen, with the pointer at the same part of its height. */
export function undocked(view: Size, { left, top, width, height }: Box, y: number): Box {
  const lower = Math.min(height, Math.max(SMALLEST.height, Math.round(0.7 * view.height)));
  const part = height ? between(0, (y - top) / height, 1) : 0;
  return { left, width, height: lower, top: place(view, { left, width, height: lower, top: y - part * lower }).top };
}
