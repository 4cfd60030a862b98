// A smooth surface from a function of two values, as the numbers that a mesh is made of.
import { LENGTH, type Point3 } from './vehicle-shape.ts';

export interface Surface {
  /** Three numbers for each vertex. */
  positions: Float32Array;
  /** Two numbers for each vertex: about metres along the vehicle and across it. */
  uvs: Float32Array;
  /** Three vertices for each triangle. */
  triangles: Uint32Array;
}

/** `nu` cells along the vehicle, `ns` up its right side; mirrored, each row goes on down the left one. */
export function loft(nu: number, ns: number, point: (u: number, s: number) => Point3, { mirror = true, uFrom = 0, uTo = 1 } = {}): Surface {
  const columns = (mirror ? 2 * ns : ns) + 1;
  const positions = new Float32Array((nu + 1) * columns * 3);
  const uvs = new Float32Array((nu + 1) * columns * 2);
  for (let row = 0, at = 0; row <= nu; row += 1) {
    const u = uFrom + ((uTo - uFrom) * row) / nu;
    for (let column = 0; column < columns; column += 1, at += 1) {
      const isLeft = column > ns;
      const k = (isLeft ? 2 * ns - column : column) / ns;
      const [x, y, z] = point(u, k);
      positions.set([isLeft ? -x : x, y, z], at * 3);
      uvs.set([u * LENGTH, 2.4 * k], at * 2);
    }
  }
  return { positions, uvs, triangles: cells(nu, columns) };
}

/** Two triangles for each cell of a grid of vertices; on the vehicle's right side they face outwards. */
export function cells(rows: number, columns: number): Uint32Array {
  const triangles = new Uint32Array(rows * (columns - 1) * 6);
  let next = 0;
  for (let row = 0; row < rows; row += 1) {
    for (let column = 0; column < columns - 1; column += 1) {
      const a = row * columns + column;
      const b = a + columns;
      triangles.set([a, a + 1, b, a + 1, b + 1, b], next);
      next += 6;
    }
  }
  return triangles;
}
