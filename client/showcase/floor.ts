// The floor of the hall: polished, so it mirrors the car a little softly, and without an edge.
import { CircleGeometry, type ShaderMaterial } from 'three';
import { Reflector } from 'three/addons/objects/Reflector.js';

export const FLOOR_RADIUS = 10;
const NARROW = 700;

const vertexShader = /* glsl */ `
  uniform mat4 textureMatrix;
  varying vec4 vMirrored;
  varying vec2 vPlace;
  void main() {
    vPlace = position.xy;
    vMirrored = textureMatrix * vec4(position, 1.0);
    gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
  }`;
const fragmentShader = /* glsl */ `
  uniform vec3 color;
  uniform sampler2D tDiffuse;
  varying vec4 vMirrored;
  varying vec2 vPlace;
  void main() {
    vec2 at = vMirrored.xy / vMirrored.w;
    vec2 texel = 1.0 / vec2(textureSize(tDiffuse, 0));
    vec3 mirrored = vec3(0.0);
    for (int x = -1; x <= 1; x++)
      for (int y = -2; y <= 2; y++)
        mirrored += min(texture2D(tDiffuse, at + vec2(x, y) * 1.1 * texel).rgb, 2.0);
    float edge = 1.0 - smoothstep(${(0.6 * FLOOR_RADIUS).toFixed(1)}, ${FLOOR_RADIUS.toFixed(1)}, length(vPlace));
    gl_FragColor = vec4(mirrored / 15.0 * 2.0 * color, edge);
  }`;

export function mirrorFloor(isPlain: boolean): Reflector {
  const share = Math.min(devicePixelRatio || 1, 2) * (innerWidth < NARROW || isPlain ? 0.35 : 0.6);
  const floor = new Reflector(new CircleGeometry(FLOOR_RADIUS, 96), {
    color: '#8c9aa6',
    textureWidth: Math.round(innerWidth * share),
    textureHeight: Math.round(innerHeight * share),
    multisample: isPlain ? 0 : 4,
    shader: {
      uniforms: { color: { value: null }, tDiffuse: { value: null }, textureMatrix: { value: null } },
      vertexShader,
      fragmentShader,
    },
  });
  floor.rotation.x = -Math.PI / 2;
  Object.assign(floor.material as ShaderMaterial, { transparent: true, depthWrite: false });
  floor.renderOrder = -1;
  return floor;
}
