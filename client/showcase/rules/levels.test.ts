import { expect, test } from 'vitest';
import { AT_REST, driverDisplay, followGoals, isMoving, type Levels, modeGoals } from './levels.ts';

const FRAME = 1 / 60;

/** The levels frame by frame, until they are where they belong. */
function* follow(start: Levels, goals: Levels, isXray = false): Generator<Levels> {
  let levels = start;
  for (let frame = 0; frame < 1200; frame += 1) {
    levels = followGoals(levels, goals, FRAME, isXray);
    yield levels;
  }
}
const settled = (start: Levels, goals: Levels): Levels => [...follow(start, goals)].at(-1)!;
const goalsOf = (mode: string): Levels => ({ ...AT_REST, ...modeGoals(mode) });

test.each(['drive', 'fly'])('with the door open, %s waits until it is shut', (mode) => {
  const open = settled(AT_REST, goalsOf('door'));
  expect(open.door).toBeGreaterThan(0.99);
  const goals = goalsOf(mode);
  expect(isMoving(open, goals)).toBe(true);
  let shut = false;
  for (const { door, flight, drive } of follow(open, goals)) {
    if (flight > 0 || drive > 0) {
      shut = true;
      expect(door).toBeLessThanOrEqual(0.02);
    }
  }
  expect(shut).toBe(true);
});

test('in the air, the door waits until the car has landed', () => {
  const high = settled(AT_REST, goalsOf('fly'));
  const all = [...follow(high, goalsOf('door'))];
  for (const { door, flight } of all) if (door > 0) expect(flight).toBeLessThanOrEqual(0.02);
  expect(all.at(-1)!.door).toBeGreaterThan(0.99);
});

test('the pictures on the glass go with the glass, and with the view of what lies under it', () => {
  const shown = { ...AT_REST, screen: 1 };
  expect(settled(AT_REST, shown).screen).toBeGreaterThan(0.99);
  expect(settled(shown, { ...shown, glass: 0 }).screen).toBeLessThan(0.01);
  expect([...follow(shown, shown, true)].at(-1)!.screen).toBeLessThan(0.01);
});

test('a name that is no mode brings everything to rest', () => {
  expect(modeGoals('swim')).toEqual({ drive: 0, flight: 0, door: 0 });
});

test.each<[Partial<Levels>, number, string, number, string]>([
  [{}, 0, 'PARK', 0, '0.0'],
  [{ drive: 1 }, 0, 'DRIVE', 120, '0.0'],
  [{ flight: 1 }, 1.35, 'FLY', 180, '1.4'],
  [{ flight: 0.51, door: 0.6 }, 0.7, 'FLY', 95, '0.7'],
  [{ door: 0.6 }, 0, 'DOOR OPEN', 0, '0.0'],
])('with %o the driver reads %s', (levels, height, state, speed, altitude) => {
  expect(driverDisplay({ ...AT_REST, ...levels }, height)).toEqual({ state, speed, altitude });
});
