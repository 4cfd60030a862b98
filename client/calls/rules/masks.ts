// How sure the device is that a point of the picture shows the person becomes two masks: a soft one that moves gently, and one of what is
// surely the person, which alone decides what is seen.

const smooth = (from: number, width: number) => (confidence: number) => {
  const value = Math.max(0, Math.min(1, (confidence - from) / width));
  return value * value * (3 - 2 * value);
};
export const personTarget = smooth(0.18, 0.64);
export const interior = smooth(0.55, 0.2);

const RISES = 0.15;
const FALLS = 0.1;
export const steadied = (alpha: number, target: number): number => alpha + (target - alpha) * (target > alpha ? RISES : FALLS);

export const opacity = (alpha: number): number => Math.round(alpha * 255);

// The confidences come as bytes, so each value is worked out once.
const fractions = Array.from({ length: 256 }, (_, byte) => byte / 255);
const TARGETS = Float32Array.from(fractions, personTarget);
const INTERIORS = Uint8Array.from(fractions, (confidence) => opacity(interior(confidence)));

/** Moves the steady mask one picture on. `pixels` are white, with this opacity. */
export function drawPerson(confidences: Uint8Array, alpha: Float32Array, pixels: Uint8ClampedArray): void {
  for (let at = 0; at < confidences.length; at += 1) {
    const next = steadied(alpha[at]!, TARGETS[confidences[at]!]!);
    alpha[at] = next;
    pixels[at * 4 + 3] = next * 255;
  }
}

export function drawInterior(confidences: Uint8Array, pixels: Uint8ClampedArray): void {
  for (let at = 0; at < confidences.length; at += 1) pixels[at * 4 + 3] = INTERIORS[confidences[at]!]!;
}
