import { newest } from '#ui/newest.ts';

/** One load at a time; the answer of an older question is dropped. */
export function loader(load: (isWanted: () => boolean) => Promise<void>): { run(): void; tick(): void } {
  const reads = newest();
  let running = 0;
  const run = (): void => {
    running += 1;
    void load(reads()).finally(() => {
      running -= 1;
    });
  };
  return { run, tick: () => void (running === 0 && run()) };
}
