import { Group } from 'three';
import { buildBody } from './body.ts';
import { buildCabin } from './cabin.ts';
import { canopyScreens } from './canopy-screens.ts';
import { buildEngineering } from './engineering.ts';
import { createMaterials } from './materials.ts';
import { buildWheels } from './wheels.ts';

export type Vehicle = ReturnType<typeof buildVehicle>;

/** Everything is built once; afterwards only materials and places change. */
export function buildVehicle() {
  const car = new Group();
  const materials = createMaterials();
  const body = buildBody(car, materials);
  const screens = canopyScreens(car);
  const flight = buildWheels(car, materials);
  const cabin = buildCabin(materials);
  const engineering = buildEngineering(flight.wheels);
  car.add(cabin, engineering);
  return { car, materials, ...body, ...flight, screens, cabin, engineering };
}
