// What drives the vehicle: battery, motors and their cables, and the eye on its roof.
import {
  BoxGeometry,
  CylinderGeometry,
  Group,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  SphereGeometry,
} from 'three';
import { type Point3, roofLine, zAt } from '../rules/vehicle-shape.ts';
import { tube } from './geometry.ts';
import type { Wheel } from './wheels.ts';

const ROWS = 14;
const ACROSS = 5;

function battery(): InstancedMesh {
  const material = new MeshStandardMaterial({
    color: '#1f3a52',
    emissive: '#1d5fae',
    emissiveIntensity: 0.5,
    metalness: 0,
    roughness: 0.4,
  });
  const cells = new InstancedMesh(new BoxGeometry(0.3, 0.09, 0.22), material, ROWS * ACROSS);
  const place = new Matrix4();
  for (let row = 0; row < ROWS; row += 1)
    for (let column = 0; column < ACROSS; column += 1)
      cells.setMatrixAt(row * ACROSS + column, place.makeTranslation(-0.68 + 0.34 * column, 0.33, -1.6 + 0.245 * row));
  return cells;
}

export function buildEngineering(wheels: readonly Wheel[]): Group {
  const motorShape = new CylinderGeometry(0.2, 0.2, 0.22, 32).rotateZ(Math.PI / 2);
  const motorMaterial = new MeshStandardMaterial({ color: '#5d6a74', metalness: 0, roughness: 0.3 });
  const powerLine = new MeshBasicMaterial({ color: '#9fd6ff' });
  const drives = wheels.flatMap(({ home, side }) => {
    const motor = new Mesh(motorShape, motorMaterial);
    motor.position.set(home.x - side * 0.12, home.y, home.z);
    const { x, y, z } = motor.position;
    const from: Point3 = [side * 0.68, 0.34, 0.6 * home.z];
    const between: Point3 = [(from[0] + x) / 2, 0.36, (from[2] + z) / 2];
    return [motor, new Mesh(tube([from, between, [x, y, z]], 24, 0.018), powerLine)];
  });
  const dome = new Mesh(
    new SphereGeometry(0.11, 24, 16, 0, 2 * Math.PI, 0, Math.PI / 2),
    new MeshStandardMaterial({ color: '#9fd6ff', emissive: '#3f7dff', emissiveIntensity: 0.6, metalness: 0, roughness: 0.2 }),
  );
  dome.position.set(0, roofLine(0.5) + 0.01, zAt(0.5));
  const engineering = new Group();
  engineering.add(battery(), ...drives, dome);
  engineering.visible = false;
  return engineering;
}
