// How far the car drives, flies and stands open, and what follows from it. The buttons set goals; the levels follow them, frame by frame.

/** Each from 0 to 1. */
export interface Levels {
  drive: number;
  flight: number;
  door: number;
  glass: number;
  screen: number;
  /** The driver's display is for the one who sits in the car. */
  inside: number;
}

export const AT_REST: Levels = { drive: 0, flight: 0, door: 0, glass: 1, screen: 0, inside: 0 };

const SHUT = 0.02;

/** The levels after `dt` seconds. The door closes before anything moves, and opens only on the floor. */
export function followGoals(now: Levels, goals: Levels, dt: number, isXray: boolean): Levels {
  const follow = (level: number, goal: number, rate: number): number => level + (goal - level) * Math.min(1, rate * dt);
  const isOpen = now.door > SHUT;
  const flight = follow(now.flight, isOpen ? 0 : goals.flight, 1.4);
  const drive = follow(now.drive, isOpen ? 0 : goals.drive, 2.5);
  const door = follow(now.door, flight > SHUT ? 0 : goals.door, 1.6);
  const glass = follow(now.glass, goals.glass, 4);
  const carried = isXray ? 0 : Math.min(1, glass / 0.3);
  return {
    flight,
    drive,
    door,
    glass,
    screen: follow(now.screen, goals.screen * carried, 3),
    inside: follow(now.inside, goals.inside, 3),
  };
}

export const isMoving = (now: Levels, goals: Levels): boolean =>
  Math.abs(now.flight - goals.flight) > 0.01 || Math.abs(now.door - goals.door) > 0.01;

/** Slow at both ends. */
export const ease = (t: number): number => (t < 0.5 ? 4 * t ** 3 : 1 - (2 - 2 * t) ** 3 / 2);

/** How high the car stands; in the air it breathes. */
export function liftAt(flight: number, time: number): number {
  const risen = ease(Math.min(1, flight));
  return 1.35 * risen + 0.04 * risen * Math.sin(1.6 * time);
}

export const modeGoals = (mode: string): Pick<Levels, 'drive' | 'flight' | 'door'> => ({
  drive: mode === 'drive' ? 1 : 0,
  flight: mode === 'fly' ? 1 : 0,
  door: mode === 'door' ? 1 : 0,
});

/** What the driver reads. */
export function driverDisplay({ flight, door, drive }: Levels, height: number): { state: string; speed: number; altitude: string } {
  const state = flight > 0.5 ? 'FLY' : door > 0.5 ? 'DOOR OPEN' : drive > 0.5 ? 'DRIVE' : 'PARK';
  return { state, speed: Math.round(120 * drive + 180 * ease(Math.min(1, flight))), altitude: height.toFixed(1) };
}
