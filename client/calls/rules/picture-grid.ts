// How the others' pictures share the screen.

interface Grid {
  columns: number;
  rows: number;
  /** How many columns the first picture takes, so that no part of the screen stays empty. */
  firstSpan: number;
}

const WIDE = [1, 1, 2, 3, 2, 3, 3, 4, 4];
const UPRIGHT = [1, 1, 1, 2, 2, 2, 2, 2, 2];

export function pictureGrid(others: number, isWide: boolean): Grid {
  const columns = (isWide ? WIDE : UPRIGHT)[others] ?? (isWide ? 4 : 3);
  const rows = Math.max(1, Math.ceil(others / columns));
  return { columns, rows, firstSpan: others === 0 ? 1 : columns * rows - others + 1 };
}

/** At least so much of a picture is seen when it fills its place. */
const FILL_KEEPS = 0.5;

/** Cameras are asked for no more. What is larger is a shared screen, which has words up to its edges. */
const LARGEST_CAMERA = 1280;
export const isScreen = (width: number, height: number): boolean => Math.max(width, height) > LARGEST_CAMERA;

/** Both are a width over a height. */
export const mayFill = (picture: number, place: number): boolean => Math.min(picture, place) / Math.max(picture, place) >= FILL_KEEPS;
