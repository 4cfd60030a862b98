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
import { slowPictures } from './pace.ts';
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

/** The fewest pixels for one of the page, where drawing is slow. */
const COARSEST = 0.5;
/** In seconds: a stage that comes back into sight goes on without a jump. */
const LONGEST_STEP = 0.1;

interface Drawing {
  draw(): void;
  end(): void;
}

/** Draws what the stage has until it is ended: what turns as long as it is in sight, what stands still once. */
function startDrawing(stage: HTMLElement, scene: Scene, camera: PerspectiveCamera, controls: OrbitControls): Drawing {
  const renderer = new WebGLRenderer({ antialias: true, alpha: true });
  const ended = new AbortController();
  const { signal } = ended;
  const isPlain = isWithoutCard(renderer);
  let sharpness = Math.min(devicePixelRatio || 1, isPlain ? 1 : 2);
  renderer.outputColorSpace = SRGBColorSpace;
  renderer.toneMapping = ACESFilmicToneMapping;
  const light = (): void => {
    scene.environment = studioLight(renderer, isPlain ? 64 : 256);
  };
  light();
  // A phone takes the drawing context away while another app is shown, and with it the light. What stands still is drawn once.
  renderer.domElement.addEventListener('webglcontextrestored', () => {
    light();
    draw();
  });
  stage.append(renderer.domElement);
  controls.connect(renderer.domElement);
  // A finger that moves up or down scrolls the page.
  renderer.domElement.style.touchAction = 'pan-y';
  // So does a wheel, until the visitor has taken hold of the model.
  const letZoom = (isHeld: boolean) => (): void => {
    controls.enableZoom = isHeld;
  };
  letZoom(false)();
  stage.addEventListener('pointerdown', letZoom(true), { capture: true, signal });
  stage.addEventListener('mouseleave', letZoom(false), { signal });

  const draw = (): void => renderer.render(scene, camera);
  function measure(): void {
    const { width, height } = stage.getBoundingClientRect();
    if (width === 0 || height === 0) return;
    renderer.setPixelRatio(sharpness);
    renderer.setSize(width, height, false);
    camera.aspect = width / height;
    camera.updateProjectionMatrix();
    draw();
  }
  const areSlow = slowPictures();
  let last = 0;
  function frame(now: number): void {
    const passed = now - last;
    last = now;
    if (!controls.update(Math.min(LONGEST_STEP, Math.max(0, passed / 1000)))) return;
    if (areSlow(passed) && sharpness > COARSEST) {
      sharpness = Math.max(COARSEST, sharpness * 0.7);
      measure();
    } else draw();
  }
  const fit = new ResizeObserver(measure);
  const sight = new IntersectionObserver((reports) => renderer.setAnimationLoop(reports.at(-1)!.isIntersecting ? frame : null));
  measure();
  fit.observe(stage);
  sight.observe(stage);
  return {
    draw,
    end() {
      ended.abort();
      renderer.setAnimationLoop(null);
      fit.disconnect();
      sight.disconnect();
      controls.disconnect();
      release(scene);
      renderer.dispose();
      renderer.forceContextLoss();
      renderer.domElement.remove();
    },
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

  let drawing: Drawing | undefined;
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
    drawing?.draw();
    stage.dataset.state = 'ready';
  }

  let isAsked = false;
  return {
    run() {
      if (drawing) return;
      try {
        drawing = startDrawing(stage, scene, camera, controls);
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
      drawing?.end();
      drawing = undefined;
    },
  };
}
