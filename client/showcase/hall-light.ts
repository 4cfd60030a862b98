// The light that the paint lives on: a dark hall with the long, hard-edged lamps of a car photographer.
// It is never seen itself, only mirrored.
import { BackSide, Mesh, PMREMGenerator, Scene, ShaderMaterial, SphereGeometry, type Texture, type WebGLRenderer } from 'three';

const RADIUS = 20;

const LAMPS = /* glsl */ `
  varying vec3 vPlace;

  /** 1 up to a distance from the middle, 0 from feather further out. */
  float within(float place, float reach, float feather) {
    return 1.0 - smoothstep(reach, reach + feather, abs(place));
  }

  void main() {
    vec3 to = normalize(vPlace);
    // Night above, a glow along the horizon, and the floor that the lamps light.
    float above = (to.y - 0.03) / 0.13;
    vec3 light = mix(vec3(0.05, 0.1, 0.13), vec3(0.3, 0.8, 0.95), exp(-above * above));
    light = mix(vec3(0.08, 0.2, 0.26), light, smoothstep(-0.25, 0.0, to.y));
    if (to.y > 0.05) {
      vec2 at = to.xz / to.y * 7.0;
      // Overhead a wide, soft bank between two bright tubes: they draw the shoulders.
      light += 0.6 * within(at.x, 2.1, 0.5) * within(at.y, 7.0, 3.0);
      light += 34.0 * within(abs(at.x) - 2.6, 0.13, 0.05) * within(at.y, 9.0, 2.0);
    }
    if (abs(to.x) > 0.05) {
      // On either side a strip that runs along the flanks, and a fainter one below it.
      vec2 at = to.yz / abs(to.x) * 9.0;
      light += 26.0 * within(at.x - 4.6, 0.22, 0.08) * within(at.y, 8.0, 3.0);
      light += 5.0 * within(at.x - 2.4, 0.5, 0.5) * within(at.y, 7.0, 5.0);
    }
    gl_FragColor = vec4(light, 1.0);
  }`;

/** Smaller where no graphics card helps. */
export function hallLight(renderer: WebGLRenderer, size: number): Texture {
  const walls = new ShaderMaterial({
    side: BackSide,
    depthWrite: false,
    vertexShader: `varying vec3 vPlace; void main() { vPlace = position; gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0); }`,
    fragmentShader: LAMPS,
  });
  const hall = new Scene();
  hall.add(new Mesh(new SphereGeometry(RADIUS, 32, 16), walls));
  const generator = new PMREMGenerator(renderer);
  const { texture } = generator.fromScene(hall, 0.01, 0.1, 100, { size });
  generator.dispose();
  return texture;
}
