// The body with its cabin cut open, the glass, the tail door and the lines of light.
import {
  type BufferGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  type Material,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  Shape,
  ShapeGeometry,
} from 'three';
import { deckOutline, frameOutline, widestOpening } from '../rules/door.ts';
import { loft } from '../rules/loft.ts';
import {
  bodyPoint,
  convexPoint,
  FRONT_Z,
  GLASS,
  glassEdge,
  glassPoint,
  LENGTH,
  type Point2,
  type Point3,
  section,
  U_TAIL,
  widthAt,
  zAt,
} from '../rules/vehicle-shape.ts';
import { gradientTexture, repeated } from './drawn-texture.ts';
import { surfaceGeometry, tube } from './geometry.ts';
import type { Materials } from './materials.ts';
import { onBody, shelter } from './shelter.ts';
import { signature } from './signature.ts';

const GLASS_ORDER = 2;
const SIDES = [1, -1] as const;

/** A tube of light on the body at one height: along one side, across the nose or the tail, and back along the other. */
function bodyLine(y: number, uFrom: number, uTo: number, steps: number, material: Material, radius: number): Mesh {
  const right: Point3[] = [];
  for (let step = 0; step <= steps; step += 1) {
    const sec = section(uFrom + ((uTo - uFrom) * step) / steps);
    const width = widthAt(sec, y);
    if (width > 0) right.push([width + 0.008, y, sec.z]);
  }
  const left = right.map(([x, ...rest]): Point3 => [-x, ...rest]);
  const isNose = uFrom < 0.5;
  const end = isNose ? right[0]! : right.at(-1)!;
  const tip: Point3 = [0, y, end[2] + (isNose ? -0.012 : 0.012)];
  const points = isNose ? [...left.reverse(), tip, ...right] : [...right, tip, ...left.reverse()];
  return new Mesh(tube(points, 160, radius), material);
}

function flat(outline: readonly Point2[]): BufferGeometry {
  const shape = new Shape();
  for (const [index, [x, y]] of outline.entries()) index === 0 ? shape.moveTo(x, y) : shape.lineTo(x, y);
  return new ShapeGeometry(shape);
}

function swingLight(side: number, material: Material): Mesh {
  const points = Array.from({ length: 91 }, (_, index): Point3 => {
    const u = 0.076 + ((0.96 - 0.076) * index) / 90;
    const [x, y] = glassEdge(section(u));
    return [side * (x + 0.004), y + 0.004, zAt(u)];
  });
  return new Mesh(tube(points, 240, 0.0055), material);
}

/** The maker's hand on the flank, read from left to right on either side. */
function signaturePlate(side: number, material: Material): Mesh {
  const geometry = new PlaneGeometry(1.05, 0.39, 32, 10);
  const places = geometry.getAttribute('position');
  for (let index = 0; index < places.count; index += 1) {
    const z = 0.75 - side * places.getX(index);
    const y = 0.48 + places.getY(index);
    places.setXYZ(index, side * (widthAt(section((z - FRONT_Z) / LENGTH), y) + 0.006), y, z);
  }
  geometry.computeVertexNormals();
  return new Mesh(geometry, material);
}

const treads = () =>
  repeated(
    gradientTexture(
      (context, width, height) => {
        context.fillStyle = '#1d1915';
        context.fillRect(0, 0, width, height);
        context.fillStyle = '#3a332c';
        context.fillRect(0, 0, width, height * 0.14);
      },
      16,
      64,
    ),
    1,
    12.5,
  );

function tailDoor(materials: Materials) {
  const tail = section(U_TAIL);
  const hinge: Point3 = [0, tail.mid - tail.hh, zAt(U_TAIL)];
  const door = new Group();
  door.position.set(...hinge);
  const fromHinge = <T extends Mesh>(mesh: T): T => {
    mesh.geometry.translate(0, -hinge[1], -hinge[2]);
    return mesh;
  };

  const plain = (u: number, s: number): Point3 => {
    const sec = section(u);
    return [...convexPoint(sec, s), sec.z];
  };
  const doorShell = fromHinge(new Mesh(surfaceGeometry(loft(24, 64, plain, { uFrom: U_TAIL })), materials.paint));
  const doorGlass = fromHinge(new Mesh(surfaceGeometry(loft(24, 40, glassPoint, { uFrom: U_TAIL })), materials.glass));
  doorGlass.renderOrder = GLASS_ORDER;

  const outline = deckOutline();
  const height = Math.max(...outline.map(([, y]) => y)) - hinge[1];
  const deckGeometry = flat(outline).translate(0, -hinge[1], 0.015);
  const deck = new Mesh(deckGeometry, new MeshStandardMaterial({ map: treads(), roughness: 0.7, side: DoubleSide }));

  const rod = new CylinderGeometry(0.04, 0.04, 0.2, 16).rotateZ(Math.PI / 2);
  const fittings = SIDES.flatMap((side) => {
    const ends: Point3[] = [
      [side * 0.62, 0.06, 0.008],
      [side * 0.4, height - 0.22, 0.008],
    ];
    const hingeRod = new Mesh(rod, materials.graphite);
    hingeRod.position.x = side * 0.5;
    return [new Mesh(tube(ends, 8, 0.008), materials.blueGlow), hingeRod];
  });
  const tailBar = fromHinge(bodyLine(0.66, U_TAIL + 0.001, 1, 30, materials.ledRed, 0.011));
  door.add(doorShell, doorGlass, deck, ...fittings, tailBar);
  return { door, doorShell, doorGlass, deck, hinge };
}

/** How far the door turns before it would touch the floor. */
function openingOf(door: Group): number {
  const points = (door.children as Mesh[]).flatMap(({ geometry, position }) => {
    const places = geometry.getAttribute('position');
    return Array.from({ length: places.count }, (_, index): Point2 => [places.getY(index) + position.y, places.getZ(index) + position.z]);
  });
  return widestOpening(points, door.position.y);
}

export function buildBody(car: Group, materials: Materials) {
  const { paint, glass, ledWhite, swingLight: swing } = materials;
  const body = new Mesh(shelter(surfaceGeometry(loft(170, 64, bodyPoint, { uTo: U_TAIL })), onBody), paint);
  const canopy = new Mesh(surfaceGeometry(loft(120, 40, glassPoint, { uFrom: GLASS[0], uTo: U_TAIL })), glass);
  canopy.renderOrder = GLASS_ORDER;
  const gold = signature();
  const { door, doorShell, doorGlass, deck, hinge } = tailDoor(materials);
  const frames = SIDES.map((side) => {
    const plate = flat(frameOutline().map(([x, y]): Point2 => [side * x, y])).translate(0, 0, zAt(U_TAIL) - 0.002);
    return new Mesh(plate, paint);
  });
  car.add(
    body,
    canopy,
    bodyLine(0.5, 0, 0.12, 50, ledWhite, 0.006),
    ...SIDES.map((side) => swingLight(side, swing)),
    ...SIDES.map((side) => signaturePlate(side, gold)),
    door,
    ...frames,
  );
  return {
    canopy,
    doorGlass,
    door,
    HINGE: hinge,
    DOOR_OPEN: openingOf(door),
    shells: [body, doorShell, deck, ...frames],
    glassParts: [canopy, doorGlass],
  };
}
