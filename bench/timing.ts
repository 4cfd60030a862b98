export interface Comparison {
  name: string;
  ours: number;
  yardstick: number;
  against: string;
  /** Milliseconds, unless it says otherwise. */
  unit?: string;
}

export const middle = (values: number[]): number => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!;

/** The middle of several runs, in milliseconds. */
export function middleOf(work: () => void, runs = 7): number {
  const times = Array.from({ length: runs }, () => {
    const began = performance.now();
    work();
    return performance.now() - began;
  });
  return middle(times);
}
