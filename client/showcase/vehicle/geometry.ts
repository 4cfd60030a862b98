import { BufferAttribute, BufferGeometry, CatmullRomCurve3, TubeGeometry, Vector3 } from 'three';
import type { Surface } from '../rules/loft.ts';
import type { Point3 } from '../rules/vehicle-shape.ts';

/** With light that runs on over seams: vertices at one place share their normal. */
export function surfaceGeometry({ positions, uvs, triangles }: Surface): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(positions, 3));
  geometry.setAttribute('uv', new BufferAttribute(uvs, 2));
  geometry.setIndex(new BufferAttribute(triangles, 1));
  geometry.computeVertexNormals();
  return geometry;
}

export const tube = (points: readonly Point3[], segments: number, radius: number, sides = 8): TubeGeometry =>
  new TubeGeometry(new CatmullRomCurve3(points.map((point) => new Vector3(...point))), segments, radius, sides);

/** For what goes out towards an edge: `strength` at each vertex, in materials with `vertexColors`. */
export function fading<G extends BufferGeometry>(shape: G, strength: (x: number, y: number, z: number) => number): G {
  const places = shape.getAttribute('position');
  const light = new Float32Array(places.count * 4).fill(1);
  for (let index = 0; index < places.count; index += 1)
    light[index * 4 + 3] = strength(places.getX(index), places.getY(index), places.getZ(index));
  shape.setAttribute('color', new BufferAttribute(light, 4));
  return shape;
}
