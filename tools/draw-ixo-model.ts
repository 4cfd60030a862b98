// Draws the assistant's figure in space, in parts that move by themselves. Run it with `node --import tsx tools/draw-ixo-model.ts`.
// The file is named by its contents, so that browsers can keep it for good.
import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { type BufferGeometry, CapsuleGeometry, CylinderGeometry, Matrix4, SphereGeometry, TorusGeometry } from 'three';

const FOLDER = resolve(import.meta.dirname, '../pictures/ixo/avatar3d');

type Spot = [x: number, y: number, z: number];
interface Piece {
  shape: BufferGeometry;
  colour: number;
  shine?: number;
}

const COLOURS = {
  hood: 0x8f1f35,
  paper: 0xfff4f0,
  ink: 0x201e20,
  white: 0xffffff,
  cheek: 0xf0a3b0,
  cloth: 0x332d32,
  sleeve: 0x463e44,
  bow: 0xa32b43,
  boot: 0x8a2038,
  feather: 0xe8a3af,
};

/** A ball that has something of a box, as his hood. */
function pillow(size: Spot, at: Spot, square = 0.72, detail = 28): BufferGeometry {
  const shape = new SphereGeometry(1, detail, Math.round(detail * 0.7));
  const places = shape.getAttribute('position');
  const soft = (value: number): number => Math.sign(value) * Math.abs(value) ** square;
  for (let index = 0; index < places.count; index++)
    places.setXYZ(index, soft(places.getX(index)), soft(places.getY(index)), soft(places.getZ(index)));
  shape.applyMatrix4(new Matrix4().makeScale(...size)).translate(...at);
  shape.computeVertexNormals();
  return shape;
}
const ball = (size: Spot, at: Spot, detail = 16): BufferGeometry => pillow(size, at, 1, detail);
const limb = (width: number, length: number, at: Spot): BufferGeometry => new CapsuleGeometry(width, length, 6, 14).translate(...at);

const arm = (): Piece[] => [
  { shape: limb(0.05, 0.15, [0, -0.1, 0]), colour: COLOURS.sleeve },
  { shape: new CylinderGeometry(0.054, 0.054, 0.03, 16).translate(0, -0.215, 0), colour: COLOURS.paper },
  { shape: ball([0.052, 0.052, 0.052], [0, -0.262, 0]), colour: COLOURS.hood, shine: 0.4 },
];
const leg = (): Piece[] => [
  { shape: limb(0.068, 0.2, [0, -0.16, 0]), colour: COLOURS.cloth },
  { shape: new CylinderGeometry(0.076, 0.07, 0.12, 16).translate(0, -0.34, 0), colour: COLOURS.boot, shine: 0.5 },
  { shape: pillow([0.08, 0.045, 0.12], [0, -0.4, 0.035], 0.8, 16), colour: COLOURS.boot, shine: 0.5 },
];
const eye = (): Piece[] => [
  { shape: ball([0.053, 0.07, 0.02], [0, 0, 0]), colour: COLOURS.ink, shine: 0.6 },
  { shape: ball([0.019, 0.021, 0.01], [-0.015, 0.026, 0.016], 10), colour: COLOURS.white },
];

/** The parts with the point about which each turns, and what it belongs to. */
const PARTS: Record<string, { at: Spot; of?: string; pieces: Piece[] }> = {
  body: {
    at: [0, 0.45, 0],
    pieces: [
      { shape: new CylinderGeometry(0.12, 0.19, 0.4, 28).translate(0, 0.2, 0), colour: COLOURS.cloth },
      { shape: pillow([0.07, 0.13, 0.03], [0, 0.3, 0.112], 0.9, 16), colour: COLOURS.paper },
      { shape: ball([0.045, 0.034, 0.02], [-0.045, 0.355, 0.15], 10), colour: COLOURS.bow },
      { shape: ball([0.045, 0.034, 0.02], [0.045, 0.355, 0.15], 10), colour: COLOURS.bow },
      { shape: ball([0.02, 0.02, 0.02], [0, 0.355, 0.16], 10), colour: COLOURS.hood },
    ],
  },
  head: {
    at: [0, 0.42, 0],
    of: 'body',
    pieces: [
      { shape: pillow([0.41, 0.39, 0.36], [0, 0.36, 0]), colour: COLOURS.hood, shine: 0.55 },
      { shape: pillow([0.325, 0.255, 0.13], [0, 0.31, 0.26]), colour: COLOURS.paper },
      { shape: ball([0.05, 0.03, 0.012], [-0.225, 0.235, 0.366], 12), colour: COLOURS.cheek },
      { shape: ball([0.05, 0.03, 0.012], [0.225, 0.235, 0.366], 12), colour: COLOURS.cheek },
      { shape: pillow([0.05, 0.22, 0.018], [0, 0, 0], 1, 16).rotateZ(-0.42).translate(0.37, 0.82, -0.04), colour: COLOURS.feather },
    ],
  },
  eyeLeft: { at: [-0.14, 0.345, 0.388], of: 'head', pieces: eye() },
  eyeRight: { at: [0.14, 0.345, 0.388], of: 'head', pieces: eye() },
  smile: {
    at: [0, 0.24, 0.388],
    of: 'head',
    pieces: [{ shape: new TorusGeometry(0.05, 0.011, 8, 18, Math.PI * 0.8).rotateZ(Math.PI * 1.1), colour: COLOURS.ink }],
  },
  mouth: { at: [0, 0.215, 0.388], of: 'head', pieces: [{ shape: ball([0.05, 0.042, 0.012], [0, 0, 0], 14), colour: COLOURS.boot }] },
  armLeft: { at: [-0.155, 0.33, 0], of: 'body', pieces: arm() },
  armRight: { at: [0.155, 0.33, 0], of: 'body', pieces: arm() },
  legLeft: { at: [-0.085, 0.45, 0], pieces: leg() },
  legRight: { at: [0.085, 0.45, 0], pieces: leg() },
};

const chunks: Buffer[] = [];
const views: object[] = [];
const accessors: object[] = [];
let length = 0;

function write(data: Float32Array | Uint16Array, kind: 'VEC3' | 'SCALAR', bounds: object = {}): number {
  const bytes = Buffer.from(data.buffer, data.byteOffset, data.byteLength);
  const padded = Buffer.concat([bytes, Buffer.alloc(-bytes.length & 3)]);
  views.push({ buffer: 0, byteOffset: length, byteLength: bytes.length });
  chunks.push(padded);
  length += padded.length;
  const isPlace = data instanceof Float32Array;
  return (
    accessors.push({
      bufferView: views.length - 1,
      componentType: isPlace ? 5126 : 5123,
      count: data.length / (isPlace ? 3 : 1),
      type: kind,
      ...bounds,
    }) - 1
  );
}

const materials: object[] = [];
const known = new Map<string, number>();
function material({ colour, shine = 0 }: Piece): number {
  const key = `${colour} ${shine}`;
  if (!known.has(key)) {
    const linear = [16, 8, 0].map((shift) => (((colour >> shift) & 255) / 255) ** 2.2);
    known.set(
      key,
      materials.push({ pbrMetallicRoughness: { baseColorFactor: [...linear, 1], metallicFactor: 0, roughnessFactor: 0.95 - shine } }) - 1,
    );
  }
  return known.get(key)!;
}

const names = Object.keys(PARTS);
const meshes = Object.values(PARTS).map(({ pieces }) => ({
  primitives: pieces.map((piece) => {
    const { shape } = piece;
    shape.computeBoundingBox();
    const { min, max } = shape.boundingBox!;
    return {
      attributes: {
        POSITION: write(new Float32Array(shape.getAttribute('position').array), 'VEC3', { min: min.toArray(), max: max.toArray() }),
        NORMAL: write(new Float32Array(shape.getAttribute('normal').array), 'VEC3'),
      },
      indices: write(new Uint16Array(shape.index!.array), 'SCALAR'),
      material: material(piece),
    };
  }),
}));
const nodes = names.map((name, mesh) => {
  const children = names.flatMap((other, index) => (PARTS[other]!.of === name ? [index] : []));
  return { name, mesh, translation: PARTS[name]!.at, ...(children.length > 0 && { children }) };
});
const scene = { nodes: names.flatMap((name, index) => (PARTS[name]!.of ? [] : [index])) };
const json = JSON.stringify({
  asset: { version: '2.0' },
  scene: 0,
  scenes: [scene],
  nodes,
  meshes,
  materials,
  accessors,
  bufferViews: views,
  buffers: [{ byteLength: length }],
});

function chunk(kind: string, content: Buffer): Buffer {
  const head = Buffer.alloc(8);
  head.writeUInt32LE(content.length);
  head.write(kind, 4, 'latin1');
  return Buffer.concat([head, content]);
}
const text = Buffer.from(json);
const contents = Buffer.concat([
  chunk('JSON', Buffer.concat([text, Buffer.alloc(-text.length & 3, ' ')])),
  chunk('BIN\0', Buffer.concat(chunks)),
]);
const head = Buffer.alloc(12);
head.write('glTF', 'latin1');
head.writeUInt32LE(2, 4);
head.writeUInt32LE(contents.length + 12, 8);
const model = Buffer.concat([head, contents]);

mkdirSync(FOLDER, { recursive: true });
for (const file of readdirSync(FOLDER)) rmSync(join(FOLDER, file));
const name = `${createHash('sha256').update(model).digest('hex')}.glb`;
writeFileSync(join(FOLDER, name), model);
console.log(`${name}: ${Math.round(model.length / 1000)} kB`);
