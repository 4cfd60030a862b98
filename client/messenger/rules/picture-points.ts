// Telling a white background from the picture in front of it. Points are four bytes each, row after row: red, green, blue, alpha.

type Points = Uint8Array | Uint8ClampedArray;

const WHITE = 232;
const isNearWhite = (points: Points, at: number): boolean =>
  points[at + 3]! > 0 && points[at]! > WHITE && points[at + 1]! > WHITE && points[at + 2]! > WHITE;

/**
 * Makes the white that reaches the picture's edge see-through, and answers how many points that were. White that the picture encloses
 * stays.
 */
export function clearWhite(points: Points, width: number, height: number): number {
  const count = width * height;
  // A point is marked when it is put on the stack, so that the stack never holds more than all of them.
  const seen = new Uint8Array(count);
  const stack = new Uint32Array(count);
  let waiting = 0;
  let cleared = 0;
  const look = (point: number): void => {
    if (seen[point] !== 0) return;
    seen[point] = 1;
    if (isNearWhite(points, point * 4)) stack[waiting++] = point;
  };
  for (let x = 0; x < width; x += 1) {
    look(x);
    look(count - width + x);
  }
  for (let start = 0; start < count; start += width) {
    look(start);
    look(start + width - 1);
  }
  while (waiting > 0) {
    const point = stack[--waiting]!;
    points[point * 4 + 3] = 0;
    cleared += 1;
    const x = point % width;
    if (x > 0) look(point - 1);
    if (x < width - 1) look(point + 1);
    if (point >= width) look(point - width);
    if (point < count - width) look(point + width);
  }
  return cleared;
}

/** Most pictures before a white wall are white in at least three corners. */
export function whiteCorners(points: Points, width: number, height: number): boolean {
  const corners = [0, width - 1, (height - 1) * width, height * width - 1];
  return corners.filter((point) => isNearWhite(points, point * 4)).length >= 3;
}
