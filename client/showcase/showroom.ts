// The dark hall around the car: a floor that mirrors it, a ring of light, its shadow, and the road that runs under it.
import {
  type CircleGeometry,
  Color,
  DirectionalLight,
  Fog,
  HemisphereLight,
  type Material,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  RingGeometry,
  Scene,
  type Texture,
} from 'three';
import { mirrorFloor, FLOOR_RADIUS as RADIUS } from './floor.ts';
import { smooth, WHEELS, zAt } from './rules/vehicle-shape.ts';
import { gradientTexture, repeated } from './vehicle/drawn-texture.ts';
import { fading } from './vehicle/geometry.ts';
import { addedLight } from './vehicle/lamp.ts';
import { downwashRings } from './vehicle/wheels.ts';

/** Lies flat, `height` above the floor. Nothing is below, so no layer writes depth: a hair's breadth apart they would flicker. */
function laid<M extends Material>(
  geometry: CircleGeometry | PlaneGeometry | RingGeometry,
  material: M,
  height: number,
): Mesh<typeof geometry, M> {
  const mesh = new Mesh(geometry.rotateX(-Math.PI / 2), material);
  mesh.position.y = height;
  // The lower the earlier, and all before the glass.
  mesh.renderOrder = height - 1;
  return mesh;
}

const shadowTexture = (): Texture =>
  gradientTexture((context, width, height) => {
    const dark = context.createRadialGradient(width / 2, height / 2, 10, width / 2, height / 2, width / 2);
    dark.addColorStop(0, 'rgb(0 0 0 / 0.85)');
    dark.addColorStop(1, 'rgb(0 0 0 / 0)');
    context.fillStyle = dark;
    context.fillRect(0, 0, width, height);
  });

const roadTexture = (): Texture =>
  repeated(
    gradientTexture(
      (context, width, height) => {
        context.fillStyle = '#0d1c26';
        context.fillRect(0, 0, width, height);
        context.fillStyle = '#9fd6ff';
        context.fillRect(width / 2 - 3, 0, 6, height * 0.45);
        context.fillStyle = 'rgb(233 244 255 / 0.333)';
        for (const x of [10, width - 14]) context.fillRect(x, 0, 4, height);
      },
      128,
      256,
    ),
    1,
    6,
  );

const backdrop = (): Texture =>
  gradientTexture(
    (context, width, height) => {
      const night = context.createLinearGradient(0, 0, 0, height);
      night.addColorStop(0, '#04090d');
      night.addColorStop(0.55, '#132b38');
      night.addColorStop(1, '#09161f');
      context.fillStyle = night;
      context.fillRect(0, 0, width, height);
    },
    4,
    256,
  );

/** The whole floor; `strength` for each distance from its middle. */
const fadingDisc = (strength: (distance: number) => number): RingGeometry =>
  fading(new RingGeometry(0, RADIUS, 96, 24), (x, y) => strength(Math.hypot(x, y)));

/** What the car keeps from the light above: deep under its body, deepest where the tyres stand. */
const contactTexture = (): Texture =>
  gradientTexture(
    (context, width, height) => {
      const metre = width / CONTACT[0];
      context.translate(width / 2, height / 2);
      // Only the blurred shadow of each shape falls on the picture; the shape itself lies beside it.
      const blot = (x: number, z: number, w: number, d: number, blur: number, strength: number): void => {
        context.shadowOffsetX = 3 * width;
        context.shadowBlur = blur * metre;
        context.shadowColor = `rgb(0 0 0 / ${strength})`;
        context.beginPath();
        context.ellipse(x * metre - 3 * width, z * metre, w * metre, d * metre, 0, 0, 2 * Math.PI);
        context.fill();
      };
      blot(0, 0, 0.95, 2.9, 0.7, 0.75);
      for (const axle of WHEELS) for (const side of [-1, 1]) blot(side * 1.05, zAt(axle), 0.1, 0.2, 0.16, 0.95);
    },
    384,
    896,
  );

const transparent = { transparent: true, depthWrite: false } as const;
/** Across and along. */
const CONTACT = [3.6, 8.4] as const;

export type Showroom = ReturnType<typeof buildShowroom>;

/** `isPlain` where no graphics card helps. */
export function buildShowroom(light: Texture, isPlain: boolean) {
  const scene = new Scene();
  scene.environment = light;
  scene.environmentIntensity = 0.4;
  scene.fog = new Fog(new Color('#09161f'), 16, 34);
  scene.background = backdrop();
  scene.backgroundIntensity = 1.7;

  const key = new DirectionalLight('#fff', 1.1);
  key.position.set(4, 8, -3);

  const shadow = laid(new PlaneGeometry(3.7, 7.6), new MeshBasicMaterial({ map: shadowTexture(), ...transparent }), 0.006);
  const contact = laid(new PlaneGeometry(...CONTACT), new MeshBasicMaterial({ map: contactTexture(), ...transparent }), 0.005);
  const road = laid(
    fading(new PlaneGeometry(3.9, 20, 1, 20), (_, along) => 1 - smooth(0.5 * RADIUS, RADIUS, Math.abs(along))),
    new MeshBasicMaterial({ map: roadTexture(), vertexColors: true, opacity: 0, ...transparent }),
    0.004,
  );
  scene.add(
    key,
    new HemisphereLight('#bfdcff', '#0a1218', 0.55),
    mirrorFloor(isPlain),
    laid(
      fadingDisc((distance) => 1 - smooth(0.6 * RADIUS, RADIUS, distance)),
      new MeshBasicMaterial({ color: '#06121a', opacity: 0.72, vertexColors: true, ...transparent }),
      0.002,
    ),
    laid(new RingGeometry(4.5, 4.54, 160), new MeshBasicMaterial({ color: '#9fd6ff', opacity: 0.55, ...transparent }), 0.003),
    // The lamps above light the middle of the floor, so that the car's shadow has something to fall on.
    laid(
      fadingDisc((distance) => 1 - smooth(0, RADIUS, distance)),
      new MeshBasicMaterial({ color: '#9fd6ff', opacity: 0.09, vertexColors: true, ...addedLight }),
      0.0035,
    ),
    shadow,
    contact,
    road,
  );
  const rings = downwashRings();
  scene.add(...rings);
  return { scene, shadow, contact, road, rings };
}
