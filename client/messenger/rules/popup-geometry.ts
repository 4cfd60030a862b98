// Sizes and places of the popups in which pictures, videos and documents open.

interface Size {
  width: number;
  height: number;
}
export interface Box extends Size {
  left: number;
  top: number;
}

/** How much of a window a popup takes at first. */
export const roomFor = ({ width, height }: Size): Size => ({ width: Math.min(0.92 * width, 1100), height: Math.min(0.86 * height, 820) });

/** A picture or film as large as the window allows; small ones grow. */
export function fitted(natural: Size, window: Size): Size | undefined {
  if (!(natural.width > 0 && natural.height > 0)) return undefined;
  const room = roomFor(window);
  const scale = Math.min(room.width / natural.width, room.height / natural.height);
  return { width: Math.round(natural.width * scale), height: Math.round(natural.height * scale) };
}

/** The edges and corners by which a popup is sized, each with the side that it moves. */
export const EDGES = {
  n: [0, -1],
  s: [0, 1],
  e: [1, 0],
  w: [-1, 0],
  ne: [1, -1],
  nw: [-1, -1],
  se: [1, 1],
  sw: [-1, 1],
} as const;
export type Edge = keyof typeof EDGES;

const LEAST: Size = { width: 160, height: 120 };

/** A box whose edge was pulled by some pixels; the opposite side stays where it is. `isTight` keeps the proportions. */
export function resized({ left, top, width, height }: Box, edge: Edge, x: number, y: number, isTight: boolean): Box {
  const [across, down] = EDGES[edge];
  const size = { width: Math.max(LEAST.width, width + across * x), height: Math.max(LEAST.height, height + down * y) };
  if (isTight && across) size.height = (size.width * height) / width;
  else if (isTight) size.width = (size.height * width) / height;
  return {
    left: Math.round(across < 0 ? left + width - size.width : left),
    top: Math.round(down < 0 ? top + height - size.height : top),
    width: Math.round(size.width),
    height: Math.round(size.height),
  };
}

const MOST_ZOOM = 5;
export const zoomed = (zoom: number): number => Math.min(MOST_ZOOM, Math.max(1, zoom));
