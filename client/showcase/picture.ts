// How the scene becomes a picture: lamps bloom, then tones and colours for the screen. Where the machine is slow the picture gets
// coarser while something moves, never the movement.
import { HalfFloatType, type PerspectiveCamera, type Scene, Vector2, type WebGLRenderer, WebGLRenderTarget } from 'three';
import { EffectComposer } from 'three/addons/postprocessing/EffectComposer.js';
import { OutputPass } from 'three/addons/postprocessing/OutputPass.js';
import { RenderPass } from 'three/addons/postprocessing/RenderPass.js';
import { UnrealBloomPass } from 'three/addons/postprocessing/UnrealBloomPass.js';
import { slowPictures } from './pace.ts';
import { GLOWING } from './vehicle/lamp.ts';
import { isWithoutCard } from './without-card.ts';

const COARSEST = 0.5;
/** So many pixels a machine without a graphics card can draw. */
const WITHOUT_CARD = 450_000;

export function vehiclePicture(renderer: WebGLRenderer, scene: Scene, camera: PerspectiveCamera) {
  const sharpest = renderer.getPixelRatio();
  const isPlain = isWithoutCard(renderer);
  /** Of the sharpest picture: while something moves, and of what is on screen now. */
  let share = 1;
  let shown = 1;
  const size = new Vector2(1, 1);
  const composer = new EffectComposer(renderer, new WebGLRenderTarget(1, 1, { type: HalfFloatType, samples: isPlain ? 0 : 4 }));
  composer.addPass(new RenderPass(scene, camera));
  const bloom = new UnrealBloomPass(size.clone(), 0.45, 0.35, 2.2);
  bloom.materialHighPassFilter.fragmentShader = GLOWING;
  composer.addPass(bloom);
  const output = new OutputPass();
  // Half a step of noise, or the dark hall would show its 255 shades as bands.
  output.material.fragmentShader = output.material.fragmentShader.replace(
    /}\s*$/,
    'gl_FragColor.rgb += (fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5) / 255.0; }',
  );
  composer.addPass(output);
  const areSlow = slowPictures();

  function takeSize(): void {
    const most = isPlain ? Math.sqrt(WITHOUT_CARD / (size.x * size.y || 1)) : sharpest;
    renderer.setPixelRatio(Math.min(sharpest, most) * shown);
    renderer.setSize(size.x, size.y, false);
    composer.setPixelRatio(renderer.getPixelRatio());
    composer.setSize(size.x, size.y);
  }
  return {
    resize(width: number, height: number): void {
      size.set(width, height);
      takeSize();
    },
    /** What has come to rest is drawn as sharp as it can be. */
    draw(isAtRest = false): void {
      const wanted = isAtRest ? 1 : share;
      if (wanted !== shown) {
        shown = wanted;
        takeSize();
      }
      composer.render();
    },
    get isCoarse(): boolean {
      return shown < 1;
    },
    /** Called with the time between two pictures in a row. */
    keepPace(milliseconds: number): void {
      if (areSlow(milliseconds)) share = Math.max(COARSEST, share * 0.7);
    },
  };
}
