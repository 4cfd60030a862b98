// The hash by which addresses of Ethereum and its kin check their own letters.
const MASK = (1n << 64n) - 1n;
const RATE = 136;
const ROTATIONS = [0, 1, 62, 28, 27, 36, 44, 6, 55, 20, 3, 10, 43, 25, 39, 41, 45, 15, 21, 8, 18, 2, 61, 56, 14].map(BigInt);

/** Each round's constant, from the feedback register that defines them. */
const CONSTANTS = (() => {
  let register = 1;
  const bit = (): bigint => {
    const out = register & 1;
    register = register & 0x80 ? ((register << 1) ^ 0x171) & 0xff : register << 1;
    return BigInt(out);
  };
  return Array.from({ length: 24 }, () => {
    let constant = 0n;
    for (let power = 0; power < 7; power++) constant |= bit() << BigInt((1 << power) - 1);
    return constant;
  });
})();

const turned = (lane: bigint, by: bigint): bigint => ((lane << by) | (lane >> (64n - by))) & MASK;

function permute(lanes: bigint[]): void {
  for (const constant of CONSTANTS) {
    const columns = Array.from({ length: 5 }, (_, x) => [0, 5, 10, 15, 20].reduce((sum, y) => sum ^ lanes[x + y]!, 0n));
    for (let x = 0; x < 5; x++) {
      const mixed = columns[(x + 4) % 5]! ^ turned(columns[(x + 1) % 5]!, 1n);
      for (let y = 0; y < 25; y += 5) lanes[x + y] = lanes[x + y]! ^ mixed;
    }
    const moved: bigint[] = [];
    for (let x = 0; x < 5; x++)
      for (let y = 0; y < 5; y++) moved[y + 5 * ((2 * x + 3 * y) % 5)] = turned(lanes[x + 5 * y]!, ROTATIONS[x + 5 * y]!);
    for (let y = 0; y < 25; y += 5)
      for (let x = 0; x < 5; x++) lanes[x + y] = moved[x + y]! ^ (~moved[((x + 1) % 5) + y]! & MASK & moved[((x + 2) % 5) + y]!);
    lanes[0] = lanes[0]! ^ constant;
  }
}

export function keccak256(message: Uint8Array): string {
  const padded = new Uint8Array((Math.floor(message.length / RATE) + 1) * RATE);
  padded.set(message);
  padded[message.length]! |= 1;
  padded[padded.length - 1]! |= 0x80;
  const words = new DataView(padded.buffer);
  const lanes = new Array<bigint>(25).fill(0n);
  for (let block = 0; block < padded.length; block += RATE) {
    for (let lane = 0; lane < RATE / 8; lane++) lanes[lane] = lanes[lane]! ^ words.getBigUint64(block + lane * 8, true);
    permute(lanes);
  }
  const digest = new DataView(new ArrayBuffer(32));
  for (let lane = 0; lane < 4; lane++) digest.setBigUint64(lane * 8, lanes[lane]!, true);
  return Buffer.from(digest.buffer).toString('hex');
}

/** With capital letters where the hash says so, by which a wrong letter is noticed. */
export function withChecksum(address: string): string {
  const letters = address.slice(2).toLowerCase();
  const hash = keccak256(new TextEncoder().encode(letters));
  return `0x${[...letters].map((letter, place) => (Number.parseInt(hash[place]!, 16) > 7 ? letter.toUpperCase() : letter)).join('')}`;
}

export function isAddress(text: string): boolean {
  if (!/^0x[\da-fA-F]{40}$/.test(text)) return false;
  const letters = text.slice(2);
  // All of one size carries no check.
  return letters === letters.toLowerCase() || letters === letters.toUpperCase() || text === withChecksum(text);
}
