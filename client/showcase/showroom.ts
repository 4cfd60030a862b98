// The dark hall around the car: a floor that mirrors it, a ring of light, its shadow, and the road that runs under it.
import {
  AdditiveBlending,
  BufferAttribute,
  CircleGeometry,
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
import { Reflector } from 'three/addons/objects/Reflector.js';
import { smooth } from './rules/vehicle-shape.ts';
import { gradientTexture, repeated } from './vehicle/drawn-texture.ts';
import { downwashRings } from './vehicle/wheels.ts';

const RADIUS = 10;
const NARROW = 700;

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

function mirror(isPlain: boolean): Reflector {
  const share = Math.min(devicePixelRatio || 1, 2) * (innerWidth < NARROW || isPlain ? 0.35 : 0.6);
  const floor = new Reflector(new CircleGeometry(RADIUS, 96), {
    color: '#8c9aa6',
    textureWidth: Math.round(innerWidth * share),
    textureHeight: Math.round(innerHeight * share),
    multisample: isPlain ? 0 : 4,
  });
  floor.rotation.x = -Math.PI / 2;
  (floor.material as Material).depthWrite = false;
  floor.renderOrder = -1;
  return floor;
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

/** The lamps above light the middle of the floor, so that the car's shadow has something to fall on. */
function lightPool(): Mesh {
  const disc = new RingGeometry(0, RADIUS, 96, 24);
  const places = disc.getAttribute('position');
  const light = Float32Array.from({ length: places.count * 3 }, (_, index) => {
    const at = Math.floor(index / 3);
    return 0.07 * (1 - smooth(0, RADIUS, Math.hypot(places.getX(at), places.getY(at))));
  });
  disc.setAttribute('color', new BufferAttribute(light, 3));
  return laid(disc, new MeshBasicMaterial({ color: '#9fd6ff', vertexColors: true, blending: AdditiveBlending, ...transparent }), 0.0035);
}

const transparent = { transparent: true, depthWrite: false } as const;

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
  const road = laid(new PlaneGeometry(3.9, 20), new MeshBasicMaterial({ map: roadTexture(), opacity: 0, ...transparent }), 0.004);
  scene.add(
    key,
    new HemisphereLight('#bfdcff', '#0a1218', 0.55),
    mirror(isPlain),
    laid(new CircleGeometry(RADIUS, 96), new MeshBasicMaterial({ color: '#06121a', opacity: 0.72, ...transparent }), 0.002),
    laid(new RingGeometry(4.5, 4.54, 160), new MeshBasicMaterial({ color: '#9fd6ff', opacity: 0.55, ...transparent }), 0.003),
    lightPool(),
    shadow,
    road,
  );
  const rings = downwashRings();
  scene.add(...rings);
  return { scene, shadow, road, rings };
}
