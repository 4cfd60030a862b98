import type { Page } from 'playwright';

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

/** Tells how long a page has worked so far, in milliseconds. */
export async function busyClock(page: Page): Promise<() => Promise<number>> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable');
  return async () => {
    const { metrics } = await devtools.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };
}
