// A thrown pot as a glTF file: its outline turned about the middle, glazed down to the bare clay of its foot.
import type { Outline } from './outlines.ts';

type Colour = readonly [red: number, green: number, blue: number];

const ROUND = 64;
const BETWEEN = 8;
const WALL = 0.035;
/** The glaze ends at this height. */
const BARE = 0.24;
const CLAY = '#cf9f78';

/** As glTF wants colours: linear. */
const linear = (hex: string): Colour => {
  const part = (at: number): number => {
    const share = Number.parseInt(hex.slice(at, at + 2), 16) / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  };
  return [part(1), part(3), part(5)];
};

/** A smooth line through the outline's points. */
function along(outline: Outline): [height: number, radius: number][] {
  const at = (index: number) => outline[Math.min(outline.length - 1, Math.max(0, index))]!;
  const line = outline.slice(1).flatMap((_, index) =>
    Array.from({ length: BETWEEN }, (_, step): [number, number] => {
      const t = step / BETWEEN;
      const [a, b, c, d] = [at(index - 1), at(index), at(index + 1), at(index + 2)];
      const blend = (axis: 0 | 1): number =>
        0.5 *
        (2 * b[axis] +
          (c[axis] - a[axis]) * t +
          (2 * a[axis] - 5 * b[axis] + 4 * c[axis] - d[axis]) * t * t +
          (3 * b[axis] - a[axis] - 3 * c[axis] + d[axis]) * t ** 3);
      return [blend(0), blend(1)];
    }),
  );
  const [height, radius] = at(outline.length - 1);
  return [...line, [height, radius]];
}

/** Up the outside, over the rim, down the inside and across both bottoms. */
function profile(outline: Outline): [height: number, radius: number][] {
  const outside = along(outline);
  const inside = outside
    .filter(([height]) => height > 0.06)
    .reverse()
    .map(([height, radius]): [number, number] => [height, Math.max(0.01, radius - WALL)]);
  const rim = outside.at(-1)!;
  return [[0, 0], ...outside, [rim[0] + 0.012, rim[1] - WALL / 2], ...inside, [0.06, 0]];
}

export function potModel(outline: Outline, glaze: string): Buffer {
  const line = profile(outline);
  const [glazed, clay] = [linear(glaze), linear(CLAY)];
  const positions: number[] = [];
  const normals: number[] = [];
  const colours: number[] = [];
  const triangles: number[] = [];
  const isInside = (index: number): boolean => index > line.length / 2;
  for (const [index, [height, radius]] of line.entries()) {
    const before = line[Math.max(0, index - 1)]!;
    const after = line[Math.min(line.length - 1, index + 1)]!;
    const [up, out] = [after[0] - before[0], after[1] - before[1]];
    const length = Math.hypot(up, out) || 1;
    for (let step = 0; step <= ROUND; step += 1) {
      const angle = (step / ROUND) * 2 * Math.PI;
      const [x, z] = [Math.cos(angle), Math.sin(angle)];
      positions.push(x * radius, height, z * radius);
      normals.push((x * up) / length, -out / length, (z * up) / length);
      colours.push(...(height < BARE && !isInside(index) ? clay : glazed));
      if (index === line.length - 1 || step === ROUND) continue;
      const a = index * (ROUND + 1) + step;
      const b = a + ROUND + 1;
      triangles.push(a, b, a + 1, a + 1, b, b + 1);
    }
  }
  const count = positions.length / 3;
  const widest = Math.max(...line.map(([, radius]) => radius));
  const highest = Math.max(...line.map(([height]) => height));
  const parts = [new Float32Array(positions), new Float32Array(normals), new Float32Array(colours), new Uint16Array(triangles)];
  const binary = Buffer.concat(parts.map(({ buffer }) => Buffer.from(buffer)));
  let offset = 0;
  const bufferViews = parts.map(({ byteLength }) => {
    const view = { buffer: 0, byteOffset: offset, byteLength };
    offset += byteLength;
    return view;
  });
  const vectors = (bufferView: number) => ({ bufferView, componentType: 5126, count, type: 'VEC3' });
  return binaryFile(binary, {
    asset: { version: '2.0' },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [{ mesh: 0 }],
    meshes: [{ primitives: [{ attributes: { POSITION: 0, NORMAL: 1, COLOR_0: 2 }, indices: 3, material: 0 }] }],
    materials: [{ doubleSided: true, pbrMetallicRoughness: { metallicFactor: 0, roughnessFactor: 0.32 } }],
    accessors: [
      { ...vectors(0), min: [-widest, 0, -widest], max: [widest, highest, widest] },
      vectors(1),
      vectors(2),
      { bufferView: 3, componentType: 5123, count: triangles.length, type: 'SCALAR' },
    ],
    bufferViews,
    buffers: [{ byteLength: binary.length }],
  });
}

function binaryFile(binary: Buffer, description: unknown): Buffer {
  const chunk = (kind: string, bytes: Buffer, fill: string): Buffer => {
    const whole = Buffer.concat([bytes, Buffer.alloc((4 - (bytes.length % 4)) % 4, fill)]);
    const head = Buffer.alloc(8);
    head.writeUInt32LE(whole.length);
    head.write(kind, 4, 'latin1');
    return Buffer.concat([head, whole]);
  };
  const chunks = Buffer.concat([chunk('JSON', Buffer.from(JSON.stringify(description)), ' '), chunk('BIN\0', binary, '\0')]);
  const head = Buffer.alloc(12);
  head.write('glTF', 'latin1');
  head.writeUInt32LE(2, 4);
  head.writeUInt32LE(12 + chunks.length, 8);
  return Buffer.concat([head, chunks]);
}
