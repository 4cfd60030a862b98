// The vehicle's form: five curves along its length and one rule for its cross-section. Metres; x to its right, y up from the floor,
// z from the nose (-3.2) to the tail (+3.2). `u` runs along it from 0 to 1, `s` up its right half from the bottom's middle to the top's.

export const LENGTH = 6.4;
export const FRONT_Z = -3.2;
/** The largest half width. */
const WIDTH = 1.22;
/** Where the body ends and the tail door begins. */
export const U_TAIL = 0.962;
export const GLASS = [0.07, 1] as const;
const CABIN = [0.13, U_TAIL] as const;
export const CABIN_FLOOR = 0.45;
/** The two axles, as `u`. */
export const WHEELS = [0.205, 0.795] as const;
export const WHEEL_R = 0.48;
export const WHEEL_Y = 0.48;

export type Point2 = readonly [x: number, y: number];
export type Point3 = readonly [x: number, y: number, z: number];
type Curve = (u: number) => number;

export const zAt: Curve = (u) => FRONT_Z + LENGTH * u;

/** Through all keys, smoothly; beyond them it stays at the outermost. */
export function curve(keys: readonly Point2[]): Curve {
  const last = keys.length - 1;
  const slopes = keys.map((_, index) => {
    const [x0, y0] = keys[Math.max(index - 1, 0)]!;
    const [x1, y1] = keys[Math.min(index + 1, last)]!;
    return (y1 - y0) / (x1 - x0);
  });
  return (u) => {
    if (u <= keys[0]![0]) return keys[0]![1];
    if (u >= keys[last]![0]) return keys[last]![1];
    const index = keys.findIndex((_, at) => u <= keys[at + 1]![0]);
    const [x0, y0] = keys[index]!;
    const [x1, y1] = keys[index + 1]!;
    const width = x1 - x0;
    const t = (u - x0) / width;
    const t2 = t * t;
    const t3 = t2 * t;
    return (
      (2 * t3 - 3 * t2 + 1) * y0 +
      (t3 - 2 * t2 + t) * width * slopes[index]! +
      (3 * t2 - 2 * t3) * y1 +
      (t3 - t2) * width * slopes[index + 1]!
    );
  };
}

/** From 0 at `a` to 1 at `b`, without a bend at either end. */
export function smooth(a: number, b: number, x: number): number {
  const t = Math.min(1, Math.max(0, (x - a) / (b - a)));
  return t * t * t * (t * (6 * t - 15) + 10);
}

// biome-ignore format: each key is a pair
const widthShare = curve([[0, 0.5], [0.03, 0.7], [0.08, 0.85], [0.15, 0.96], [0.21, 1], [0.3, 0.97], [0.44, 0.92], [0.56, 0.92], [0.7, 0.97], [0.79, 1], [0.87, 0.97], [0.94, 0.88], [1, 0.62]]);
const halfWidth: Curve = (u) => widthShare(u) * WIDTH;
// biome-ignore format: each key is a pair
const topLine = curve([[0, 0.58], [0.06, 0.74], [0.13, 0.9], [0.21, 0.99], [0.31, 0.92], [0.45, 0.82], [0.57, 0.83], [0.7, 0.95], [0.79, 1.01], [0.88, 0.96], [0.95, 0.88], [1, 0.8]]);
// biome-ignore format: each key is a pair
const bottomLine = curve([[0, 0.36], [0.05, 0.27], [0.13, 0.22], [0.3, 0.23], [0.5, 0.26], [0.7, 0.23], [0.85, 0.24], [0.92, 0.29], [0.962, 0.36], [1, 0.5]]);
// biome-ignore format: each key is a pair
export const roofLine = curve([[0.07, 0.7], [0.12, 0.98], [0.2, 1.3], [0.3, 1.52], [0.42, 1.63], [0.55, 1.65], [0.7, 1.61], [0.85, 1.53], [0.962, 1.44], [1, 1.3]]);
/** Where the glass sits on the body, as a part of the half width. */
// biome-ignore format: each key is a pair
const glassInset = curve([[0.07, 0.86], [0.2, 0.86], [0.33, 0.93], [0.5, 0.97], [0.64, 0.93], [0.8, 0.86], [1, 0.86]]);

const quarterCircle = (t: number): number => Math.sqrt(1 - (1 - Math.min(1, Math.max(0, t))) ** 2);
/** 1 over most of the length, 0 at the very nose and tail. */
export const endRound: Curve = (u) => quarterCircle(u / 0.05) * quarterCircle((1 - u) / 0.045);

/** The outline |x / hw|ⁿ + |(y - mid) / hh|ⁿ = 1. */
interface Section {
  u: number;
  z: number;
  /** Half width, middle height, half height. */
  hw: number;
  mid: number;
  hh: number;
  n: number;
  /** How much the ends have not rounded away of it. */
  round: number;
}

function cut(u: number): Section {
  const round = endRound(u);
  const top = topLine(u);
  const bottom = bottomLine(u);
  return {
    u,
    z: zAt(u),
    hw: halfWidth(u) * round,
    mid: (top + bottom) / 2 + 0.02 * (1 - round),
    hh: ((top - bottom) / 2) * (0.25 + 0.75 * round),
    n: 2.2 + 0.6 * round,
    round,
  };
}

let latest = cut(0);
/** A mesh asks for all points of one section in a row. */
export function section(u: number): Section {
  if (latest.u !== u) latest = cut(u);
  return latest;
}

const signedPower = (value: number, power: number): number => Math.sign(value) * Math.abs(value) ** power;

export function convexPoint({ hw, mid, hh, n }: Section, s: number): Point2 {
  const angle = Math.PI * (s - 0.5);
  return [hw * signedPower(Math.cos(angle), 2 / n), mid + hh * signedPower(Math.sin(angle), 2 / n)];
}

/** How far out a section reaches at a height; 0 above and below it. */
export function widthAt({ hw, mid, hh, n }: Section, y: number): number {
  const left = 1 - Math.abs((y - mid) / hh) ** n;
  return left > 0 ? hw * left ** (1 / n) : 0;
}

export function glassEdge({ u, hw, mid, hh, n }: Section): Point2 {
  const x = hw * glassInset(u);
  const left = Math.max(0, 1 - (x / Math.max(hw, 1e-6)) ** n);
  return [x, mid + hh * left ** (1 / n)];
}

/** The `s` at which a section has a height. */
export function sAt({ mid, hh, n }: Section, y: number): number {
  const share = Math.min(1, Math.max(-1, (y - mid) / hh));
  return 0.5 + Math.asin(signedPower(share, n / 2)) / Math.PI;
}

/** On the glass: `s` is 0 at its edge on the body and 1 at the top's middle. */
export function glassPoint(u: number, s: number): Point3 {
  const sec = section(u);
  const [edgeX, edgeY] = glassEdge(sec);
  const angle = (s * Math.PI) / 2;
  const roof = edgeY + Math.max(0, roofLine(u) - edgeY) * sec.round ** 2;
  // The cosine of a right angle is a hair off 0, and its root would be seen.
  const across = s >= 1 ? 0 : Math.cos(angle) ** (2 / 2.4);
  return [edgeX * across, edgeY + (roof - edgeY) * Math.sin(angle) ** (2 / 2.4) + 0.004, sec.z];
}

/** 0 ahead of the cabin, 1 where it is cut open. */
export const cabinOpen: Curve = (u) => smooth(CABIN[0] + 0.005, CABIN[0] + 0.06, u);

/** How deep the wheel arches are pressed in at a place of the flank. */
export function archInset(z: number, y: number): number {
  const distance = Math.min(...WHEELS.map((axle) => Math.hypot(z - zAt(axle), y - WHEEL_Y)));
  return 0.24 * (1 - smooth(WHEEL_R + 0.02, WHEEL_R + 0.1, distance));
}

/** The cabin's wall stands this far inside the glass's edge. */
const WALL = 0.07;
/** The wall takes this part of what the cabin has of a section, its floor the rest. */
const WALL_SHARE = 0.35;

/** The cabin's wall down from the glass's edge; `t` is 0 at the edge and 1 on the floor. */
export function wallPoint([edgeX, edgeY]: Point2, t: number): Point2 {
  return [edgeX - WALL * t, edgeY + (CABIN_FLOOR - edgeY) * smooth(0, 1, t)];
}

function cabinPoint(edge: Point2, t: number): Point2 {
  if (t < WALL_SHARE) return wallPoint(edge, t / WALL_SHARE);
  return [(edge[0] - WALL) * (1 - (t - WALL_SHARE) / (1 - WALL_SHARE)), CABIN_FLOOR];
}

/** On the body: the plain section, cut open into the cabin under the glass, with the wheel arches in its flanks. */
export function bodyPoint(u: number, s: number): Point3 {
  const sec = section(u);
  let [x, y] = convexPoint(sec, s);
  const open = cabinOpen(u);
  if (open > 0) {
    const edge = glassEdge(sec);
    const sEdge = sAt(sec, edge[1]);
    if (s > sEdge) {
      const [inX, inY] = cabinPoint(edge, (s - sEdge) / (1 - sEdge));
      x += (inX - x) * open;
      y += (inY - y) * open;
    }
  }
  const side = smooth(0.55, 0.92, x / Math.max(sec.hw, 1e-6));
  return [Math.max(0, x - archInset(sec.z, y) * side), y, sec.z];
}
