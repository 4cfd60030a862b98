import { Mesh } from 'three';
import { expect, test } from 'vitest';
import { buildVehicle } from './build.ts';

test('every number of the car is one: a single other one makes the whole picture go dark', () => {
  const odd: string[] = [];
  buildVehicle().car.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    for (const [name, { array }] of Object.entries((part as Mesh).geometry.attributes))
      if (!Array.from(array).every(Number.isFinite)) odd.push(name);
  });
  expect(odd).toEqual([]);
});
