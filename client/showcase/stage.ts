// The exhibition: a car that is computed, not loaded, in a dark hall. Buttons and the bridge only set goals; one loop moves everything.
import { ACESFilmicToneMapping, type Mesh, SRGBColorSpace, type Texture, WebGLRenderer } from 'three';
import type {} from './bridge.ts';
import { vehicleCamera } from './camera.ts';
import { hallLight } from './hall-light.ts';
import { showLevels } from './motion.ts';
import { vehiclePicture } from './picture.ts';
import { AT_REST, followGoals, isMoving, type Levels, modeGoals } from './rules/levels.ts';
import { isPaint, PAINTS } from './rules/paints.ts';
import { isView, stageAspect, viewLook } from './rules/views.ts';
import { buildShowroom } from './showroom.ts';
import { buildVehicle } from './vehicle/build.ts';
import { isWithoutCard } from './without-card.ts';

const SCREENS_EVERY = 0.08;
/** Without motion they only tell the time. */
const CALM_SCREENS_EVERY = 1;
/** A page that nobody saw for a while goes on without a jump. */
const LONGEST_STEP = 0.25;
/** Steps in which every level reaches its goal, for those who want no motion. */
const WHOLE_WAY = 120;

function startRenderer(stage: HTMLElement): WebGLRenderer {
  let renderer: WebGLRenderer;
  try {
    renderer = new WebGLRenderer({ antialias: true, powerPreference: 'high-performance' });
  } catch (failure) {
    const words = document.createElement('p');
    words.className = 'zs-nogl';
    words.textContent = 'The 3D exhibition needs a browser with WebGL.';
    stage.append(words);
    throw failure;
  }
  renderer.setPixelRatio(Math.min(devicePixelRatio || 1, 2));
  renderer.outputColorSpace = SRGBColorSpace;
  renderer.toneMapping = ACESFilmicToneMapping;
  renderer.toneMappingExposure = 1.05;
  stage.append(renderer.domElement);
  return renderer;
}

/** Tells the buttons of a group which of them holds. */
function press(group: string, holds: (value: string) => boolean): void {
  for (const button of document.querySelectorAll<HTMLElement>(`[data-${group}]`))
    button.setAttribute('aria-pressed', String(holds(button.dataset[group] ?? '')));
}

export function openExhibition(stage: HTMLElement): void {
  const renderer = startRenderer(stage);
  const isPlain = isWithoutCard(renderer);
  const light = (): Texture => hallLight(renderer, isPlain ? 128 : 512);
  const showroom = buildShowroom(light(), isPlain);
  // A phone takes the drawing context away while another app is shown, and with it the light.
  renderer.domElement.addEventListener('webglcontextrestored', () => {
    showroom.scene.environment = light();
    isStale = true;
  });
  const vehicle = buildVehicle();
  showroom.scene.add(vehicle.car);
  const { materials, screens, cabin, engineering, shells, glassParts } = vehicle;

  const calm = matchMedia('(prefers-reduced-motion: reduce)');
  const eye = vehicleCamera(renderer.domElement, () => calm.matches);
  const picture = vehiclePicture(renderer, showroom.scene, eye.camera);
  const own = new Map([...shells, ...glassParts].map((part: Mesh) => [part, part.material]));

  let levels: Levels = AT_REST;
  let goals: Levels = AT_REST;
  let mode = '';
  let isXray = false;
  let rimColour: string = PAINTS.teal.rim;
  let lastLift = 0;
  let screensDrawnAt = -1;
  /** Something changed that no level tells of. */
  let isStale = true;

  function goTo(name: string): void {
    if (!isView(name)) return;
    eye.goTo(name, vehicle.car.position.y);
    const look = viewLook(name, eye.camera.aspect);
    isXray = look.xray;
    goals = { ...goals, glass: look.glass, inside: name === 'cockpit' ? 1 : 0 };
    for (const [part, material] of own) part.material = isXray ? materials.xray : material;
    cabin.visible = !isXray;
    engineering.visible = isXray;
    press('view', (value) => value === name);
    isStale = true;
  }
  function setMode(next: string): void {
    mode = next === mode ? '' : next;
    goals = { ...goals, ...modeGoals(mode) };
    if (mode === 'door' && eye.view !== 'cockpit') goTo('entrance');
    press('mode', (value) => value === mode);
  }
  function setPaint(name: string): void {
    if (!isPaint(name)) return;
    const { colour, metalness, roughness, clearcoat, rim } = PAINTS[name];
    materials.paint.color.set(colour);
    Object.assign(materials.paint, { metalness, roughness, clearcoat });
    rimColour = rim;
    press('paint', (value) => value === name);
    isStale = true;
  }
  function setScreen(on = goals.screen === 0): void {
    goals = { ...goals, screen: on ? 1 : 0 };
    press('screen', () => on);
  }

  function resize(): void {
    const { clientWidth, clientHeight } = stage;
    picture.resize(clientWidth, clientHeight);
    eye.fit(stageAspect(clientWidth, clientHeight));
    isStale = true;
  }

  /** Says whether they show something new. */
  function showScreens(now: number, time: number): boolean {
    const { faces, outerScreen, innerScreen, drawOuterScreen, drawInnerScreen } = screens;
    outerScreen.opacity = levels.screen;
    innerScreen.opacity = levels.screen * levels.inside;
    const areShown = levels.screen > 0.01;
    for (const face of faces) face.visible = areShown;
    if (!areShown || now - screensDrawnAt <= (calm.matches ? CALM_SCREENS_EVERY : SCREENS_EVERY)) return false;
    screensDrawnAt = now;
    drawOuterScreen(time);
    drawInnerScreen(levels, vehicle.car.position.y);
    return true;
  }

  const began = performance.now();
  let lastFrame = began;
  let wasDrawn = false;
  function frame(now: number): void {
    requestAnimationFrame(frame);
    const passed = Math.max(0, now - lastFrame);
    lastFrame = now;
    const dt = Math.min(LONGEST_STEP, passed / 1000);
    const before = levels;
    // Without motion things are where they belong at once, and nothing turns by itself.
    for (let step = calm.matches ? WHOLE_WAY : 1; step > 0; step -= 1)
      levels = followGoals(levels, goals, calm.matches ? LONGEST_STEP : dt, isXray);
    const time = calm.matches ? 0 : (now - began) / 1000;
    const lift = showLevels(vehicle, showroom, levels, { time, dt: calm.matches ? 0 : dt, rimColour });
    const isNews = showScreens(now / 1000, time);
    const hasMoved = eye.follow(dt, lift - lastLift);
    lastLift = lift;

    const lives = !calm.matches && (levels.drive > 0.001 || levels.flight > 0.001);
    const changes = (Object.keys(levels) as (keyof Levels)[]).some((name) => Math.abs(levels[name] - before[name]) > 1e-4);
    // What stands still needs no new picture.
    const isWanted = isStale || hasMoved || lives || changes || isNews;
    if (isWanted) picture.draw();
    else if (picture.isCoarse) picture.draw(true);
    if (isWanted && wasDrawn) picture.keepPace(passed);
    wasDrawn = isWanted;
    isStale = false;
  }

  const acts: Record<string, (value: string) => void> = {
    view: goTo,
    mode: setMode,
    paint: setPaint,
    screen: () => setScreen(),
  };
  for (const [group, act] of Object.entries(acts))
    for (const button of document.querySelectorAll<HTMLElement>(`[data-${group}]`))
      button.addEventListener('click', () => act(button.dataset[group] ?? ''));

  new ResizeObserver(resize).observe(stage);
  resize();
  eye.begin();
  requestAnimationFrame((now) => {
    frame(now);
    // Its first picture is there when the next frame comes.
    requestAnimationFrame(() => stage.classList.add('is-ready'));
  });
  window.zuntstar = {
    goTo,
    setMode,
    setPaint,
    setScreen,
    get screen() {
      return levels.screen;
    },
    get view() {
      return eye.view;
    },
    get mode() {
      return mode;
    },
    get door() {
      return levels.door;
    },
    get moving() {
      return eye.isMoving || isMoving(levels, goals);
    },
  };
}
