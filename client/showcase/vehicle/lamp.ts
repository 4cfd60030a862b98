// What glows. A lamp marks its pixels with an opacity beyond 1, so that the finest line of light blooms and the brightest reflection never does.
import { AddEquation, type Color, CustomBlending, MeshBasicMaterial, OneFactor, SrcAlphaFactor, ZeroFactor } from 'three';

/** `glow` is 1 for a line of light, less for what is broad. */
export function lamp(color: Color, glow = 1): MeshBasicMaterial {
  const material = new MeshBasicMaterial({ color });
  material.onBeforeCompile = (shader) => {
    shader.fragmentShader = shader.fragmentShader.replace(
      '#include <opaque_fragment>',
      `#include <opaque_fragment>\ngl_FragColor.a = ${(1 + glow).toFixed(2)};`,
    );
  };
  material.customProgramCacheKey = () => `lamp ${glow}`;
  return material;
}

/** Adds light to what lies behind, without making a lamp of it. */
export const addedLight = {
  blending: CustomBlending,
  blendEquation: AddEquation,
  blendSrc: SrcAlphaFactor,
  blendDst: OneFactor,
  blendSrcAlpha: ZeroFactor,
  blendDstAlpha: OneFactor,
  transparent: true,
  depthWrite: false,
} as const;

/** The same for a flame, which glows. */
export const addedGlow = { ...addedLight, blendSrcAlpha: OneFactor } as const;

/** Finds the marked pixels. */
export const GLOWING = /* glsl */ `
  uniform sampler2D tDiffuse;
  varying vec2 vUv;
  void main() {
    vec4 texel = texture2D(tDiffuse, vUv);
    gl_FragColor = vec4(texel.rgb * clamp(texel.a - 1.0, 0.0, 1.0), 1.0);
  }`;
