// Six seats, the dashboard and the steering wheel.
import {
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  ExtrudeGeometry,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
  Shape,
  TorusGeometry,
} from 'three';
import { toCreasedNormals } from 'three/addons/utils/BufferGeometryUtils.js';
import { CABIN_FLOOR, type Point3 } from '../rules/vehicle-shape.ts';
import { gradientTexture } from './drawn-texture.ts';
import { joined } from './join.ts';
import type { Materials } from './materials.ts';
import { inCabin, litBySurroundings, shelter } from './shelter.ts';

/** Edges flatter than this angle are shaded as one round. */
const SOFT = 0.7;

/** A slab with soft edges, standing in its middle. */
function rounded(w: number, h: number, d: number, r: number): BufferGeometry {
  const [right, top] = [w / 2, h / 2];
  const face = new Shape()
    .moveTo(-right + r, -top)
    .lineTo(right - r, -top)
    .quadraticCurveTo(right, -top, right, -top + r)
    .lineTo(right, top - r)
    .quadraticCurveTo(right, top, right - r, top)
    .lineTo(-right + r, top)
    .quadraticCurveTo(-right, top, -right, top - r)
    .lineTo(-right, -top + r)
    .quadraticCurveTo(-right, -top, -right + r, -top);
  const depth = d - 2 * r;
  const slab = new ExtrudeGeometry(face, {
    depth,
    curveSegments: 6,
    bevelEnabled: true,
    bevelThickness: r,
    bevelSize: r,
    bevelSegments: 4,
  });
  slab.translate(0, 0, -depth / 2);
  // What is drawn on it runs up its face and over its edge.
  const places = slab.getAttribute('position');
  const drawn = slab.getAttribute('uv');
  for (let index = 0; index < places.count; index += 1) drawn.setXY(index, places.getX(index), 0);
  return toCreasedNormals(slab, SOFT);
}

function placed(geometry: BufferGeometry, material: Material, [x, y, z]: Point3, tilt = 0): Mesh {
  const mesh = new Mesh(geometry, material);
  mesh.position.set(x, y, z);
  mesh.rotation.x = tilt;
  return mesh;
}

const SCREEN_WIDTH = 1024;
const SCREEN_HEIGHT = 160;
const SPECKS = 900;

/** A band of light specks, new at each call. */
function dashboardScreen(): MeshBasicMaterial {
  const { random } = Math;
  const map = gradientTexture(
    (context) => {
      const ground = context.createLinearGradient(0, 0, SCREEN_WIDTH, 0);
      ground.addColorStop(0, '#020815');
      ground.addColorStop(0.5, '#0a2a5a');
      ground.addColorStop(1, '#020815');
      context.fillStyle = ground;
      context.fillRect(0, 0, SCREEN_WIDTH, SCREEN_HEIGHT);
      for (let speck = 0; speck < SPECKS; speck += 1) {
        const x = random() * SCREEN_WIDTH;
        const y = 80 + (random() - 0.5) * 140 * Math.sin((Math.PI * x) / SCREEN_WIDTH);
        context.fillStyle = `rgb(${120 + 100 * random()} ${190 + 60 * random()} 255 / ${0.3 + 0.7 * random()})`;
        context.fillRect(x, y, 1 + 2.5 * random(), 1 + 2 * random());
      }
    },
    SCREEN_WIDTH,
    SCREEN_HEIGHT,
  );
  return new MeshBasicMaterial({ map });
}

function seats({ seatLeather, cabinTrim }: Materials): Group[] {
  const base = rounded(0.5, 0.14, 0.54, 0.06);
  const back = rounded(0.5, 0.5, 0.14, 0.06);
  const headRest = rounded(0.3, 0.14, 0.1, 0.045);
  const plinth = new BoxGeometry(0.34, 0.1, 0.4);
  const seat = (x: number, z: number): Group => {
    const group = new Group();
    group.position.set(x, 0, z);
    group.add(
      placed(base, seatLeather, [0, CABIN_FLOOR + 0.17, 0]),
      placed(back, seatLeather, [0, CABIN_FLOOR + 0.46, 0.27], -0.22),
      placed(headRest, seatLeather, [0, CABIN_FLOOR + 0.78, 0.35]),
      placed(plinth, cabinTrim, [0, CABIN_FLOOR + 0.05, 0.02]),
    );
    return group;
  };
  return [-1.05, 0.1, 1.25].flatMap((z) => [seat(-0.55, z), seat(0.55, z)]);
}

function steeringWheel({ cabinTrim, graphite }: Materials): Group {
  const group = new Group();
  group.position.set(-0.55, 0.96, -1.58);
  group.rotation.x = -0.45;
  const spoke = new BoxGeometry(0.022, 0.12, 0.014);
  const spokes = [0, 0.75 * Math.PI, 1.25 * Math.PI].map((angle) => {
    const mesh = placed(spoke, cabinTrim, [0.07 * Math.sin(angle), -0.07 * Math.cos(angle), 0]);
    mesh.rotation.z = angle;
    return mesh;
  });
  const hub = new CylinderGeometry(0.035, 0.035, 0.025, 24).rotateX(Math.PI / 2);
  group.add(new Mesh(new TorusGeometry(0.15, 0.018, 14, 48), cabinTrim), ...spokes, new Mesh(hub, graphite));
  return group;
}

export function buildCabin(materials: Materials): Group {
  const { cabinTrim } = materials;
  const mat = new PlaneGeometry(1.7, 4.9).rotateX(-Math.PI / 2);
  const pad = new PlaneGeometry(0.14, 0.42).rotateX(-Math.PI / 2);
  const cabin = new Group();
  cabin.add(
    ...seats(materials),
    placed(mat, litBySurroundings(new MeshStandardMaterial({ color: '#2a221c', roughness: 0.9 })), [0, CABIN_FLOOR + 0.005, 0.5]),
    placed(rounded(1.9, 0.44, 0.5, 0.08), cabinTrim, [0, 0.62, -1.95]),
    placed(new PlaneGeometry(1.6, 0.18), dashboardScreen(), [0, 0.89, -1.71], -0.35),
    placed(rounded(0.2, 0.22, 0.8, 0.04), cabinTrim, [0, CABIN_FLOOR + 0.13, -1.2]),
    placed(pad, dashboardScreen(), [0, CABIN_FLOOR + 0.25, -1.27]),
    steeringWheel(materials),
    placed(new PlaneGeometry(0.34, 0.13), dashboardScreen(), [-0.55, 1.02, -1.74], -0.25),
  );
  return joined(cabin, (geometry) => shelter(geometry, inCabin));
}
