// Four wheels that are fans as well, with what shows of them only in flight.
import {
  BoxGeometry,
  type BufferGeometry,
  CircleGeometry,
  ConeGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  InstancedMesh,
  type Material,
  Mesh,
  MeshBasicMaterial,
  Object3D,
  RingGeometry,
  TorusGeometry,
  Vector3,
} from 'three';
import { section, WHEEL_R, WHEEL_Y, WHEELS, zAt } from '../rules/vehicle-shape.ts';
import { fading } from './geometry.ts';
import { addedGlow } from './lamp.ts';
import { brighter, type Materials } from './materials.ts';
import { shelter } from './shelter.ts';

const TYRE = 0.33;
const TYRE_TUBE = 0.092;
const WHEEL_SCALE = WHEEL_R / (TYRE + TYRE_TUBE);
const BLADES = 18;

const alongX = (geometry: BufferGeometry): BufferGeometry => geometry.rotateY(Math.PI / 2);

/** What all wheels share. */
function wheelShapes() {
  return {
    tyre: alongX(new TorusGeometry(TYRE, TYRE_TUBE, 18, 64)),
    // Within the tyre it is darker.
    blade: shelter(new BoxGeometry(0.018, 0.22, 0.075), () => 0.35),
    disc: new CircleGeometry(0.31, 48),
    hub: new ConeGeometry(0.075, 0.12, 24),
    rim: alongX(new TorusGeometry(0.3, 0.014, 10, 72)),
    ring: shelter(alongX(new TorusGeometry(0.335, 0.02, 10, 72)), () => 0.5),
    discLight: new MeshBasicMaterial({ color: '#1b3fb0', side: DoubleSide }),
  };
}

/** Curved like a turbine's, and mirrored between the two sides. */
function blades(side: number, shape: BufferGeometry, material: Material): InstancedMesh {
  const all = new InstancedMesh(shape, material, BLADES);
  const holder = new Object3D();
  const blade = new Object3D();
  holder.add(blade);
  blade.position.set(side * 0.05, 0.16, 0);
  blade.rotation.set(0, side * 0.62, 0.28);
  for (let index = 0; index < BLADES; index += 1) {
    holder.rotation.x = (index / BLADES) * 2 * Math.PI;
    holder.updateMatrixWorld(true);
    all.setMatrixAt(index, blade.matrixWorld);
  }
  return all;
}

function wheel(side: number, shapes: ReturnType<typeof wheelShapes>, { rubber, composite, graphite, blueGlow }: Materials) {
  const disc = new Mesh(shapes.disc, shapes.discLight);
  disc.rotation.y = (side * Math.PI) / 2;
  const hub = new Mesh(shapes.hub, graphite);
  hub.rotation.z = (-side * Math.PI) / 2;
  hub.position.x = side * 0.1;
  const spin = new Group();
  spin.add(new Mesh(shapes.tyre, rubber), blades(side, shapes.blade, composite), disc, hub);
  const rim = new Mesh(shapes.rim, blueGlow);
  rim.position.x = side * 0.1;
  const ring = new Mesh(shapes.ring, composite);
  ring.position.x = side * 0.09;
  const pivot = new Group();
  pivot.add(spin, rim, ring);
  return { pivot, spin, rim };
}

/** Open below, with its tip where it leaves the fan. */
const plume = (radius: number, height: number, sides: number): BufferGeometry =>
  fading(new ConeGeometry(radius, height, sides, 12, true).translate(0, -height / 2, 0), (_, y) => Math.max(0, 1 + y / height) ** 1.5);

const light = (color: string | ReturnType<typeof brighter>): MeshBasicMaterial =>
  new MeshBasicMaterial({ color, vertexColors: true, opacity: 0, ...addedGlow });

export type Wheel = ReturnType<typeof buildWheels>['wheels'][number];

export function buildWheels(car: Group, materials: Materials) {
  const shapes = wheelShapes();
  const jetMaterial = light('#5cb2ff');
  const jetCore = light(brighter('#d8efff', 3));
  const armShape = new CylinderGeometry(0.055, 0.055, 1, 20).rotateZ(Math.PI / 2);
  const plumeShape = plume(0.3, 1.3, 32);
  const coreShape = plume(0.13, 0.8, 24);

  const wheels = WHEELS.flatMap((axle) =>
    [1, -1].map((side) => {
      const { pivot, spin, rim } = wheel(side, shapes, materials);
      const home = new Vector3(side * (section(axle).hw - 0.15 * WHEEL_SCALE), WHEEL_Y, zAt(axle));
      pivot.position.copy(home);
      pivot.scale.setScalar(WHEEL_SCALE);
      const arm = new Mesh(armShape, materials.composite);
      const jet = new Group();
      jet.add(new Mesh(plumeShape, jetMaterial), new Mesh(coreShape, jetCore));
      arm.visible = false;
      jet.visible = false;
      car.add(pivot, arm, jet);
      return { pivot, spin, rim, home, side, arm, jet };
    }),
  );
  return { wheels, jetMaterial, jetCore };
}

/** On the floor under each wheel, where they stay when the car rises. */
export function downwashRings(): Mesh<RingGeometry, MeshBasicMaterial>[] {
  const shape = fading(new RingGeometry(0.2, 0.55, 48, 8).rotateX(-Math.PI / 2), (x, _, z) =>
    Math.sin((Math.PI * (Math.hypot(x, z) - 0.2)) / 0.35),
  );
  return Array.from(
    { length: 2 * WHEELS.length },
    () =>
      new Mesh(shape, new MeshBasicMaterial({ color: '#3f7dff', vertexColors: true, transparent: true, opacity: 0, depthWrite: false })),
  );
}
