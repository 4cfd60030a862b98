// The assistant in space. A script of its own, which a page loads only when a model is approved; the drawing does all the rest.
import { DirectionalLight, Group, HemisphereLight, type Object3D, PerspectiveCamera, Scene, WebGLRenderer } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import type { Avatar, AvatarState } from '../mode.ts';

const FIELD = 24;
/** As in the drawing, his feather reaches the top and his boots the foot. */
const HEIGHT = 1.86;
const WORD_MS = 120;

interface Callbacks {
  onFrame(): void;
  onError(): void;
}

/** Draws only while something moves: a figure that stands still costs nothing. */
function create(canvas: HTMLCanvasElement, model: string, { onFrame, onError }: Callbacks): Avatar {
  const renderer = new WebGLRenderer({ canvas, alpha: true, antialias: true });
  const scene = new Scene();
  const camera = new PerspectiveCamera(FIELD, 1, 0.1, 20);
  const figure = new Group();
  const lamp = new DirectionalLight(0xffffff, 2.6);
  lamp.position.set(-1.5, 2.5, 3);
  scene.add(figure, lamp, new HemisphereLight(0xffffff, 0xc9a9ae, 1.7));

  let parts: Record<string, Object3D> | undefined;
  let state: AvatarState = 'idle';
  let angle = 0;
  let [lookRight, lookDown] = [0, 0];
  let openUntil = 0;
  let isSpeaking = false;
  let frame = 0;
  let isOver = false;

  const drawn = { angle: 0, right: 0, down: 0, mouth: 0, wave: 0 };

  /** Nearer to where it should be; false once it is there. */
  function near(name: keyof typeof drawn, wanted: number, share = 0.18): boolean {
    const rest = wanted - drawn[name];
    drawn[name] = Math.abs(rest) < 0.002 ? wanted : drawn[name] + rest * share;
    return drawn[name] !== wanted;
  }

  function draw(now: number): void {
    frame = 0;
    if (!parts || isOver) return;
    const { clientWidth: width, clientHeight: height } = canvas;
    if (!width || !height) return;
    renderer.setPixelRatio(Math.min(2, devicePixelRatio));
    renderer.setSize(width, height, false);
    camera.aspect = width / height;
    camera.position.set(0, HEIGHT / 2, HEIGHT / 2 / Math.tan((FIELD / 360) * Math.PI) + 0.45);
    camera.updateProjectionMatrix();

    const moves = [
      near('angle', angle),
      near('right', lookRight),
      near('down', lookDown),
      near('mouth', now < openUntil ? 1 : 0, 0.45),
      near('wave', { idle: 0, listen: 0, think: 0.5, talk: 0.4, walk: 1 }[state]),
    ];
    const step = Math.sin(now / 95) * drawn.wave;
    const { body, head, smile, mouth, armLeft, armRight, legLeft, legRight } = parts as Record<string, Object3D>;
    const walks = state === 'walk' ? 1 : 0;
    figure.rotation.y = drawn.angle;
    figure.position.y = Math.abs(step) * 0.02;
    legLeft!.rotation.x = step * 0.55 * walks;
    legRight!.rotation.x = -step * 0.55 * walks;
    armLeft!.rotation.set(-step * 0.5, 0, -0.32);
    armRight!.rotation.set(step * 0.5, 0, 0.32);
    body!.rotation.z = step * 0.03;
    head!.rotation.set(drawn.down * 0.25, drawn.right * 0.5, state === 'listen' ? 0.08 : state === 'think' ? -0.06 : 0);
    smile!.visible = drawn.mouth < 0.1;
    mouth!.visible = !smile!.visible;
    mouth!.scale.y = Math.max(0.1, drawn.mouth);
    renderer.render(scene, camera);
    onFrame();
    if (moves.includes(true) || drawn.wave > 0 || isSpeaking) move();
  }
  const move = (): void => {
    if (!isOver) frame ||= requestAnimationFrame(draw);
  };
  const sized = new ResizeObserver(move);
  sized.observe(canvas);

  function dispose(): void {
    isOver = true;
    cancelAnimationFrame(frame);
    sized.disconnect();
    renderer.dispose();
  }
  const fail = (): void => {
    if (isOver) return;
    dispose();
    onError();
  };
  canvas.addEventListener('webglcontextlost', fail);
  new GLTFLoader().loadAsync(model).then(({ scene: loaded }) => {
    figure.add(loaded);
    parts = Object.fromEntries(loaded.children.concat(...loaded.children.map(({ children }) => children)).map((part) => [part.name, part]));
    loaded.traverse((part) => {
      parts![part.name] = part;
    });
    move();
  }, fail);

  return {
    setState(next) {
      state = next;
      move();
    },
    orbit(next) {
      angle = next;
      move();
    },
    speakStart() {
      isSpeaking = true;
      openUntil = performance.now() + WORD_MS;
      move();
    },
    boundary() {
      openUntil = performance.now() + WORD_MS;
      move();
    },
    speakEnd() {
      isSpeaking = false;
      openUntil = 0;
      move();
    },
    look(x, y) {
      [lookRight, lookDown] = [x, y].map((way) => Math.max(-1, Math.min(1, way))) as [number, number];
      move();
    },
    dispose,
  };
}

window.ZuntRiggedAvatar = { create };
