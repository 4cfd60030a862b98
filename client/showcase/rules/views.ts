// Where the camera stands and what each view shows.
import type { Point3 } from './vehicle-shape.ts';

export interface View {
  /** With the car on the floor. */
  position: Point3;
  target: Point3;
}

export const VIEWS = {
  orbit: { position: [6.3, 2.6, -7], target: [0, 0.75, 0] },
  front: { position: [0, 0.95, -8.6], target: [0, 0.75, 0] },
  side: { position: [8.9, 1.3, 0.05], target: [0, 0.72, 0] },
  rear: { position: [-2.8, 1.85, 8.1], target: [0, 0.72, 0] },
  top: { position: [0, 12.2, 0.4], target: [0, 0, 0] },
  cockpit: { position: [-0.55, 1.3, -0.82], target: [-0.55, 1.26, -1.22] },
  interior: { position: [4.2, 5, 2.7], target: [0, 0.7, 0.4] },
  engineering: { position: [6.5, 3.7, 5.3], target: [0, 0.6, 0] },
  entrance: { position: [1.1, 1.55, 8.6], target: [0, 0.85, 1.6] },
} as const satisfies Record<string, View>;

export type ViewName = keyof typeof VIEWS;
export const isView = (name: string): name is ViewName => Object.hasOwn(VIEWS, name);

interface ViewLook {
  /** The camera's distance to what it looks at. */
  nearest: number;
  farthest: number;
  highestAngle: number;
  glass: number;
  turns: boolean;
  xray: boolean;
}

const FARTHEST = 17;
const GLASS: Partial<Record<ViewName, number>> = { cockpit: 0.35, interior: 0 };

export function viewLook(name: ViewName, aspect: number): ViewLook {
  const isInside = name === 'cockpit';
  return {
    nearest: isInside ? 0.05 : 3.6,
    farthest: isInside ? 0.4 : FARTHEST * reach(aspect),
    highestAngle: (isInside ? 0.7 : 0.49) * Math.PI,
    glass: GLASS[name] ?? 1,
    turns: name === 'orbit',
    xray: name === 'engineering',
  };
}

export const stageAspect = (width: number, height: number): number => width / Math.max(height, 1);

/** How much further away the camera stands on an upright stage. */
export const reach = (aspect: number): number => (aspect < 1 ? Math.min(2, 0.85 / aspect) : 1);

/** The camera's vertical field, in degrees. */
export function fovFor(name: ViewName, aspect: number): number {
  const isUpright = aspect < 0.8;
  if (name === 'cockpit') return isUpright ? 90 : 62;
  return isUpright ? 52 : 38;
}

export function viewPosition(name: ViewName, aspect: number): Point3 {
  const { position, target }: View = VIEWS[name];
  if (name === 'cockpit') return position;
  const far = reach(aspect);
  const away = (axis: 0 | 1 | 2): number => target[axis] + (position[axis] - target[axis]) * far;
  return [away(0), away(1), away(2)];
}
