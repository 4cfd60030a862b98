// What the levels do to the car: it rises on its wheels, opens its door, and its lights follow.

import { ease, type Levels, liftAt } from './rules/levels.ts';
import { smooth } from './rules/vehicle-shape.ts';
import type { Showroom } from './showroom.ts';
import type { Vehicle } from './vehicle/build.ts';
import { brighter, GLASS_OPACITY } from './vehicle/materials.ts';
import type { Wheel } from './vehicle/wheels.ts';

interface Moment {
  /** Seconds since the stage opened, and since the last frame. */
  time: number;
  dt: number;
  rimColour: string;
}

const SHOWN = 0.02;

/** On the ground the wheels roll; in the air they lie flat and are fans. */
function turnWheel({ pivot, spin, home, side, arm, jet }: Wheel, risen: number, speed: number, { time, dt }: Moment): void {
  pivot.rotation.z = (side * risen * Math.PI) / 2;
  pivot.position.set(home.x + side * 0.85 * risen, home.y + 0.12 * risen, home.z);
  const isForward = side > 0 === risen > 0.5;
  spin.rotation.x += (isForward ? 1 : -1) * speed * dt;
  arm.visible = risen > SHOWN;
  jet.visible = arm.visible;
  if (!arm.visible) return;
  const inner = home.x - side * 0.3;
  const outer = pivot.position.x;
  arm.position.set((inner + outer) / 2, pivot.position.y, home.z);
  arm.scale.x = Math.abs(outer - inner);
  jet.position.set(outer, pivot.position.y - 0.12, home.z);
  jet.scale.y = 0.85 + 0.15 * Math.sin(23 * time + 7 * home.z) + 0.4 * risen;
}

/** Moves everything to where the levels want it, and says how high the car stands. */
export function showLevels(vehicle: Vehicle, { rings, shadow, contact, road }: Showroom, levels: Levels, moment: Moment): number {
  const { time, dt, rimColour } = moment;
  const { car, materials, door, DOOR_OPEN, glassParts, wheels, jetMaterial, jetCore } = vehicle;
  const risen = ease(Math.min(1, levels.flight));
  const lift = liftAt(levels.flight, time);
  car.position.y = lift;
  door.rotation.x = DOOR_OPEN * smooth(0, 1, levels.door);

  materials.glass.opacity = GLASS_OPACITY * levels.glass;
  for (const part of glassParts) part.visible = levels.glass > SHOWN;

  const speed = 14 * levels.drive + 40 * risen;
  for (const wheel of wheels) turnWheel(wheel, risen, speed, moment);
  materials.blueGlow.color.copy(brighter(rimColour, 3 + 1.5 * risen));
  materials.ledWhite.color.setScalar(3 + 0.8 * levels.drive);
  jetMaterial.opacity = 0.55 * risen;
  jetCore.opacity = 0.8 * risen;

  for (const [index, ring] of rings.entries()) {
    const { x, z } = wheels[index]!.pivot.position;
    ring.position.set(x, 0.008, z);
    ring.material.opacity = 0.35 * risen * (0.7 + 0.3 * Math.sin(9 * time + index));
  }
  shadow.material.opacity = 1 - 0.6 * risen;
  contact.material.opacity = 1 - risen;
  shadow.scale.setScalar(1 + 0.25 * risen);
  road.material.opacity = 0.85 * levels.drive;
  road.material.map!.offset.y -= 2.2 * levels.drive * dt;
  return lift;
}
