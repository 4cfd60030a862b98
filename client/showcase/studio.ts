// The light of a turntable: a neutral studio with a bright horizon and long lamps. It is never seen itself, only mirrored.
import {
  BackSide,
  BufferAttribute,
  Mesh,
  MeshBasicMaterial,
  PMREMGenerator,
  Scene,
  SphereGeometry,
  type Texture,
  type WebGLRenderer,
} from 'three';
import { type Point3, smooth } from './rules/vehicle-shape.ts';

/** 1 within `half` of the middle, 0 from `feather` further out. */
const within = (place: number, half: number, feather: number): number => 1 - smooth(half, half + feather, Math.abs(place));

/** How bright the studio is in a direction. */
function lightFrom([x, y, z]: Point3): number {
  // A band along the horizon, night above it and a dim floor.
  let light = 0.12 + 1.9 * Math.exp(-(((y - 0.02) / 0.24) ** 2));
  if (y > 0.05) {
    // Overhead a long bank whose edges are brightest: they draw the shoulders.
    const [across, along] = [(x / y) * 7, (z / y) * 7];
    light += 7 * within(across, 2.3, 0.35) * within(along, 8, 4) * (0.2 + 0.8 * smooth(0.5, 2.3, Math.abs(across)));
  }
  if (Math.abs(x) > 0.05) {
    // On either side a strip that runs along the flanks.
    const [up, along] = [(y / Math.abs(x)) * 9, (z / Math.abs(x)) * 9];
    light += 6 * within(up - 4.2, 0.35, 0.35) * within(along, 6, 4);
  }
  return light;
}

const RADIUS = 20;

/** Smaller where no graphics card helps. */
export function studioLight(renderer: WebGLRenderer, size = 256): Texture {
  const walls = new SphereGeometry(RADIUS, 160, 120);
  const places = walls.getAttribute('position');
  const light = new Float32Array(places.count * 3);
  for (let index = 0; index < places.count; index += 1)
    light.fill(
      lightFrom([places.getX(index) / RADIUS, places.getY(index) / RADIUS, places.getZ(index) / RADIUS]),
      index * 3,
      index * 3 + 3,
    );
  walls.setAttribute('color', new BufferAttribute(light, 3));
  const studio = new Scene();
  studio.add(new Mesh(walls, new MeshBasicMaterial({ vertexColors: true, side: BackSide })));
  const generator = new PMREMGenerator(renderer);
  const { texture } = generator.fromScene(studio, 0.04, 0.1, 100, { size });
  generator.dispose();
  return texture;
}
