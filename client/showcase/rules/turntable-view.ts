// Where the camera of a turntable stands, so that the model fits whichever way it is turned.
import type { Point3 } from './vehicle-shape.ts';

interface TurntableView {
  radius: number;
  target: Point3;
  position: Point3;
  near: number;
  far: number;
  nearest: number;
  farthest: number;
}

/** `fov` in degrees. With scenery behind it the model stands lower and further away. */
export function turntableView(size: Point3, fov: number, aspect: number, hasScenery: boolean): TurntableView {
  const radius = Math.hypot(...size) / 2 || 1;
  const angle = (Math.min(fov, fov * aspect) * Math.PI) / 360;
  const distance = (radius / Math.sin(angle)) * (hasScenery ? 1.8 : 1.1);
  const target: Point3 = [0, hasScenery ? 0.45 * radius : 0, 0];
  const towards: Point3 = hasScenery ? [1.5, 0.3, 2.1] : [1.5, 0.7, 2.1];
  const step = distance / Math.hypot(...towards);
  return {
    radius,
    target,
    position: [towards[0] * step, target[1] + towards[1] * step, towards[2] * step],
    near: radius / 100,
    far: radius * 100,
    nearest: 0.8 * radius,
    farthest: 2.5 * distance,
  };
}

/** Of the soft shadow under a model; `y` is where it lies under the model's middle. */
export const shadowOf = ([x, y, z]: Point3): { span: number; y: number } => ({ span: Math.max(x, z) * 1.6 || 1, y: -y / 2 - 0.002 * y });
