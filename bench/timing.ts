export interface Comparison {
  name: string;
  ours: number;
  yardstick: number;
  against: string;
}

/** The middle of several runs, in milliseconds. */
export function middleOf(work: () => void, runs = 7): number {
  const times = Array.from({ length: runs }, () => {
    const began = performance.now();
    work();
    return performance.now() - began;
  });
  return times.sort((a, b) => a - b)[Math.floor(runs / 2)]!;
}
