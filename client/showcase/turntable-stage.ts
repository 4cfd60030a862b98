import {
  ACESFilmicToneMapping,
  Box3,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PerspectiveCamera,
  PlaneGeometry,
  Scene,
  SRGBColorSpace,
  Texture,
  Vector3,
  WebGLRenderer,
} from 'three';
import { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { shadowOf, turntableView } from './rules/turntable-view.ts';
import { studioLight } from './studio.ts';
import { gradientTexture } from './vehicle/drawn-texture.ts';
import { isWithoutCard } from './without-card.ts';

const FIELD = 35;
/** A presenter turns on by itself this long after a hand let go of it. */
const TURNS_AGAIN = 4000;

export interface Turntable {
  run(): void;
  /** Stops, and gives back what the drawing took. */
  rest(): void;
}

function floorShadow(size: Vector3): Mesh {
  const map = gradientTexture(
    (context) => {
      const dark = context.createRadialGradient(64, 64, 0, 64, 64, 64);
      dark.addColorStop(0, 'rgb(0 0 0 / 0.42)');
      dark.addColorStop(1, 'rgb(0 0 0 / 0)');
      context.fillStyle = dark;
      context.fillRect(0, 0, 128, 128);
    },
    128,
    128,
  );
  const shadow = new Mesh(
    new PlaneGeometry(1, 1).rotateX(-Math.PI / 2),
    new MeshBasicMaterial({ map, transparent: true, depthWrite: false }),
  );
  const { span, y } = shadowOf([size.x, size.y, size.z]);
  shadow.scale.set(span, 1, span);
  shadow.position.y = y;
  return shadow;
}

/** What a drawing context holds of the scene goes with the context. */
function release(scene: Scene): void {
  scene.environment?.dispose();
  scene.environment = null;
  scene.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    const { geometry, material } = part as Mesh;
    geometry.dispose();
    for (const one of [material].flat()) {
      for (const value of Object.values(one)) if (value instanceof Texture) value.dispose();
      one.dispose();
    }
  });
}

/** Draws what the stage has, until it is ended. */
function startDrawing(stage: HTMLElement, scene: Scene, camera: PerspectiveCamera, controls: OrbitControls): () => void {
  const renderer = new WebGLRenderer({ antialias: true, alpha: true });
  renderer.setPixelRatio(Math.min(devicePixelRatio || 1, 2));
  renderer.outputColorSpace = SRGBColorSpace;
  renderer.toneMapping = ACESFilmicToneMapping;
  scene.environment = studioLight(renderer, isWithoutCard(renderer) ? 64 : 256);
  stage.append(renderer.domElement);
  controls.connect(renderer.domElement);
  // A finger that moves up or down scrolls the page.
  renderer.domElement.style.touchAction = 'pan-y';

  const fit = new ResizeObserver(measure);
  function measure(): void {
    const { width, height } = stage.getBoundingClientRect();
    if (width === 0 || height === 0) return;
    renderer.setSize(width, height, false);
    camera.aspect = width / height;
    camera.updateProjectionMatrix();
    renderer.render(scene, camera);
  }
  measure();
  fit.observe(stage);
  let last = performance.now();
  renderer.setAnimationLoop((now) => {
    controls.update(Math.max(0, now - last) / 1000);
    last = now;
    renderer.render(scene, camera);
  });
  return () => {
    renderer.setAnimationLoop(null);
    fit.disconnect();
    controls.disconnect();
    release(scene);
    renderer.dispose();
    renderer.forceContextLoss();
    renderer.domElement.remove();
  };
}

export function turntable(stage: HTMLElement): Turntable {
  const isPresenter = 'presenter' in stage.dataset;
  const scene = new Scene();
  const camera = new PerspectiveCamera(FIELD, 1, 0.01, 1000);
  camera.position.set(0, 0, 1);
  const controls = new OrbitControls(camera);
  const calm = matchMedia('(prefers-reduced-motion: reduce)').matches;
  Object.assign(controls, { enableDamping: true, enablePan: false, autoRotate: !calm, autoRotateSpeed: 1.4 });
  let resume: ReturnType<typeof setTimeout> | undefined;
  controls.addEventListener('start', () => {
    clearTimeout(resume);
    controls.autoRotate = false;
  });
  controls.addEventListener('end', () => {
    clearTimeout(resume);
    if (!isPresenter || calm) return;
    resume = setTimeout(() => {
      controls.autoRotate = true;
    }, TURNS_AGAIN);
  });

  function place(model: Object3D): void {
    const box = new Box3().setFromObject(model);
    const size = box.getSize(new Vector3());
    model.position.sub(box.getCenter(new Vector3()));
    scene.add(model);
    if (isPresenter) scene.add(floorShadow(size));
    const view = turntableView([size.x, size.y, size.z], FIELD, camera.aspect, stage.classList.contains('ex-presenter'));
    Object.assign(camera, { near: view.near, far: view.far });
    camera.position.set(...view.position);
    camera.updateProjectionMatrix();
    controls.target.set(...view.target);
    Object.assign(controls, { minDistance: view.nearest, maxDistance: view.farthest });
    stage.dataset.state = 'ready';
  }

  let end: (() => void) | undefined;
  let isAsked = false;
  return {
    run() {
      if (end) return;
      try {
        end = startDrawing(stage, scene, camera, controls);
      } catch {
        stage.dataset.state = 'failed';
        return;
      }
      if (isAsked) return;
      isAsked = true;
      new GLTFLoader().loadAsync(stage.dataset.modelSrc!).then(
        ({ scene: model }) => place(model),
        () => {
          stage.dataset.state = 'failed';
        },
      );
    },
    rest() {
      end?.();
      end = undefined;
    },
  };
}
