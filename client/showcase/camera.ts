// The visitor's eye: it moves to a view by itself, and goes wherever a hand turns it.
import { PerspectiveCamera, Vector3 } from 'three';
import { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import { ease } from './rules/levels.ts';
import { fovFor, VIEWS, type View, type ViewName, viewLook, viewPosition } from './rules/views.ts';

interface CameraMove {
  from: { position: Vector3; target: Vector3; fov: number };
  to: { position: Vector3; target: Vector3; fov: number };
  /** From 0 to 1. */
  t: number;
}

const MOVE_SECONDS = 1.2;

export function vehicleCamera(canvas: HTMLElement, isStill: () => boolean) {
  const camera = new PerspectiveCamera(38, 1, 0.05, 80);
  const controls = new OrbitControls(camera, canvas);
  Object.assign(controls, { enableDamping: true, dampingFactor: 0.08, autoRotateSpeed: 0.7, enablePan: false });
  let view: ViewName = 'orbit';
  let move: CameraMove | undefined;

  const setField = (fov: number): void => {
    camera.fov = fov;
    camera.updateProjectionMatrix();
  };

  /** Each view has its own room to move in. A camera that is still on its way, or was stopped there, is not pulled into it. */
  function keepWithin(): void {
    const { nearest, farthest, highestAngle } = viewLook(view, camera.aspect);
    const distance = camera.position.distanceTo(controls.target);
    controls.minDistance = Math.min(nearest, distance);
    controls.maxDistance = Math.max(farthest, distance);
    controls.maxPolarAngle = Math.max(highestAngle, controls.getPolarAngle());
  }
  function letFree(): void {
    Object.assign(controls, { minDistance: 0, maxDistance: Number.POSITIVE_INFINITY, maxPolarAngle: Math.PI });
  }

  controls.addEventListener('start', () => {
    controls.autoRotate = false;
    if (!move) return;
    setField(move.to.fov);
    move = undefined;
    keepWithin();
  });

  return {
    camera,
    controls,
    get view(): ViewName {
      return view;
    },
    get isMoving(): boolean {
      return move !== undefined;
    },
    /** At once, as the stage opens. */
    begin(): void {
      camera.position.set(...viewPosition(view, camera.aspect));
      const { target }: View = VIEWS[view];
      controls.target.set(...target);
      controls.autoRotate = !isStill();
      keepWithin();
    },
    goTo(name: ViewName, height: number): void {
      view = name;
      controls.autoRotate = viewLook(name, camera.aspect).turns && !isStill();
      const raised = new Vector3(0, height, 0);
      move = {
        from: { position: camera.position.clone(), target: controls.target.clone(), fov: camera.fov },
        to: {
          position: new Vector3(...viewPosition(name, camera.aspect)).add(raised),
          target: new Vector3(...VIEWS[name].target).add(raised),
          fov: fovFor(name, camera.aspect),
        },
        t: isStill() ? 1 : 0,
      };
      letFree();
    },
    fit(aspect: number): void {
      camera.aspect = aspect;
      const fov = fovFor(view, aspect);
      if (move) move.to.fov = fov;
      setField(fov);
    },
    /** One frame on, with a car that rose by `rise`. Says whether the picture has changed. */
    follow(dt: number, rise: number): boolean {
      camera.position.y += rise;
      controls.target.y += rise;
      const wasMoving = move;
      if (move) {
        const { from, to } = move;
        for (const place of [from.position, from.target, to.position, to.target]) place.y += rise;
        move.t = Math.min(1, move.t + dt / MOVE_SECONDS);
        const k = ease(move.t);
        camera.position.lerpVectors(from.position, to.position, k);
        controls.target.lerpVectors(from.target, to.target, k);
        setField(from.fov + (to.fov - from.fov) * k);
        if (move.t === 1) {
          move = undefined;
          keepWithin();
        }
      }
      return controls.update(dt) || wasMoving !== undefined;
    },
  };
}
