// How a picture stands in the square that a face is cut from.

export const SIDE = 512;
const LONGEST = 1024;
export const LARGEST_ZOOM = 4;
const WHEEL = 1.08;

interface Size {
  width: number;
  height: number;
}
export interface Placement {
  zoom: number;
  /** From the middle, in points of the square. */
  x: number;
  y: number;
}

/** The size at which a picture is worked on: never larger than it is. */
export function workingSize({ width, height }: Size): Size {
  const scale = Math.min(1, LONGEST / Math.max(width, height));
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

/** Where the picture is drawn. At zoom 1 it covers the square. */
export function placed({ width, height }: Size, { zoom, x, y }: Placement): Size & { left: number; top: number } {
  const scale = Math.max(SIDE / width, SIDE / height) * zoom;
  const across = width * scale;
  const down = height * scale;
  return { width: across, height: down, left: (SIDE - across) / 2 + x, top: (SIDE - down) / 2 + y };
}

export const zoomedByWheel = (zoom: number, deltaY: number): number =>
  Math.min(LARGEST_ZOOM, Math.max(1, deltaY < 0 ? zoom * WHEEL : zoom / WHEEL));
