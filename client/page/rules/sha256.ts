// SHA-256 for texts. Browsers keep their own from pages that came over plain http.

const words = (from: (prime: number) => number, count: number): Uint32Array => {
  const found: number[] = [];
  for (let number = 2; found.length < count; number += 1) {
    let isPrime = true;
    for (let by = 2; by * by <= number; by += 1) if (number % by === 0) isPrime = false;
    if (isPrime) found.push((from(number) % 1) * 2 ** 32);
  }
  return Uint32Array.from(found, Math.floor);
};
const ROUNDS = words(Math.cbrt, 64);
const START = words(Math.sqrt, 8);

const turn = (word: number, by: number): number => (word >>> by) | (word << (32 - by));

/** In small hexadecimal digits. */
export function sha256(bytes: Uint8Array): string {
  const padded = new Uint8Array(Math.ceil((bytes.length + 9) / 64) * 64);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  const view = new DataView(padded.buffer);
  view.setUint32(padded.length - 8, Math.floor(bytes.length / 2 ** 29));
  view.setUint32(padded.length - 4, (bytes.length * 8) >>> 0);
  const state = START.slice();
  const block = new Uint32Array(64);
  for (let start = 0; start < padded.length; start += 64) {
    for (let at = 0; at < 16; at += 1) block[at] = view.getUint32(start + 4 * at);
    for (let at = 16; at < 64; at += 1) {
      const [late, early] = [block[at - 2]!, block[at - 15]!];
      const first = turn(early, 7) ^ turn(early, 18) ^ (early >>> 3);
      const second = turn(late, 17) ^ turn(late, 19) ^ (late >>> 10);
      block[at] = block[at - 16]! + first + block[at - 7]! + second;
    }
    let [a, b, c, d, e, f, g, h] = state as unknown as [number, number, number, number, number, number, number, number];
    for (let at = 0; at < 64; at += 1) {
      const one = (h + (turn(e, 6) ^ turn(e, 11) ^ turn(e, 25)) + ((e & f) ^ (~e & g)) + ROUNDS[at]! + block[at]!) | 0;
      const two = ((turn(a, 2) ^ turn(a, 13) ^ turn(a, 22)) + ((a & b) ^ (a & c) ^ (b & c))) | 0;
      // One by one: a letter with pictures has megabytes.
      h = g;
      g = f;
      f = e;
      e = (d + one) | 0;
      d = c;
      c = b;
      b = a;
      a = (one + two) | 0;
    }
    const after = [a, b, c, d, e, f, g, h];
    for (let at = 0; at < 8; at += 1) state[at]! += after[at]!;
  }
  return [...state].map((word) => word.toString(16).padStart(8, '0')).join('');
}
