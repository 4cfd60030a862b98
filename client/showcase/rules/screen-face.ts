// The faces that carry pictures, a few millimetres off the glass on either side of it.
import { cells, type Surface } from './loft.ts';
import { glassPoint } from './vehicle-shape.ts';

const SCREEN_U = [0.2, 0.86] as const;
const SCREEN_S = [0.12, 0.93] as const;

const ALONG = 72;
const UP = 20;

/** `side` is 1 for the right one; its picture reads the right way for who looks from outside, or for who sits inside. */
export function screenFace(side: number, isOutward: boolean): Surface {
  const positions: number[] = [];
  const uvs: number[] = [];
  const isFromTail = isOutward === side > 0;
  for (let i = 0; i <= ALONG; i += 1) {
    const t = i / ALONG;
    for (let j = 0; j <= UP; j += 1) {
      const [x, y, z] = glassPoint(SCREEN_U[0] + (SCREEN_U[1] - SCREEN_U[0]) * t, SCREEN_S[0] + ((SCREEN_S[1] - SCREEN_S[0]) * j) / UP);
      positions.push(side * x * (isOutward ? 1.004 : 0.994), y + (isOutward ? 0.004 : -0.006), z);
      uvs.push(isFromTail ? 1 - t : t, j / UP);
    }
  }
  const triangles = cells(ALONG, UP + 1);
  // As they come they face outwards on the right and inwards on the left.
  if (!isFromTail) triangles.reverse();
  return { positions: new Float32Array(positions), uvs: new Float32Array(uvs), triangles };
}
