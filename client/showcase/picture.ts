// How the scene becomes a picture: lamps bloom, then tones and colours for the screen. Where the machine is slow the picture gets
// coarser while something moves, never the movement.
import { HalfFloatType, type PerspectiveCamera, type Scene, Vector2, type WebGLRenderer, WebGLRenderTarget } from 'three';
import { EffectComposer } from 'three/addons/postprocessing/EffectComposer.js';
import { OutputPass } from 'three/addons/postprocessing/OutputPass.js';
import { RenderPass } from 'three/addons/postprocessing/RenderPass.js';
import { UnrealBloomPass } from 'three/addons/postprocessing/UnrealBloomPass.js';
import { isWithoutCard } from './without-card.ts';

/** Milliseconds that a picture may take before it gets coarser. */
const SLOW = 45;
const COARSEST = 0.35;
const LOOKED_AT = 6;
/** So many pixels a machine without a graphics card can draw. */
const WITHOUT_CARD = 450_000;

export function vehiclePicture(renderer: WebGLRenderer, scene: Scene, camera: PerspectiveCamera) {
  const sharpest = renderer.getPixelRatio();
  const isPlain = isWithoutCard(renderer);
  let share = 1;
  const size = new Vector2(1, 1);
  const composer = new EffectComposer(renderer, new WebGLRenderTarget(1, 1, { type: HalfFloatType, samples: isPlain ? 0 : 4 }));
  composer.addPass(new RenderPass(scene, camera));
  composer.addPass(new UnrealBloomPass(size.clone(), 0.45, 0.35, 2.2));
  composer.addPass(new OutputPass());
  let slow = 0;

  function takeSize(): void {
    const most = isPlain ? Math.sqrt(WITHOUT_CARD / (size.x * size.y || 1)) : sharpest;
    renderer.setPixelRatio(Math.min(sharpest, most) * share);
    renderer.setSize(size.x, size.y, false);
    composer.setPixelRatio(renderer.getPixelRatio());
    composer.setSize(size.x, size.y);
  }
  return {
    resize(width: number, height: number): void {
      size.set(width, height);
      takeSize();
    },
    draw: (): void => composer.render(),
    /** Called with the time between two pictures in a row. */
    keepPace(milliseconds: number): void {
      slow = milliseconds > SLOW ? slow + 1 : 0;
      if (slow < LOOKED_AT || share <= COARSEST) return;
      slow = 0;
      share = Math.max(COARSEST, share * 0.7);
      takeSize();
    },
  };
}
