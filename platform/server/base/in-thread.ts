// What somebody can make slow is read in a thread of its own that can be ended, so that it holds up nobody else.
import { Worker } from 'node:worker_threads';
import { inTurn } from './turns.ts';

const LONGEST_MS = 15_000;
const MOST_MEGABYTES = 512;

/** Calls what a module exports. Undefined when it fails, or takes too long or too much memory. */
export const inThread = <Work extends (...given: never[]) => unknown>(
  module: URL,
  name: string,
  ...given: Parameters<Work>
): Promise<Awaited<ReturnType<Work>> | undefined> =>
  inTurn(
    () =>
      new Promise((resolve) => {
        const worker = new Worker(new URL('./thread.js', import.meta.url), {
          workerData: { module: module.href, name, given },
          execArgv: [],
          stderr: true,
          resourceLimits: { maxOldGenerationSizeMb: MOST_MEGABYTES },
        });
        const end = (result?: Awaited<ReturnType<Work>>): void => {
          clearTimeout(timer);
          resolve(result);
          void worker.terminate();
        };
        const timer = setTimeout(end, LONGEST_MS);
        worker.once('message', end);
        worker.once('error', () => end());
        worker.once('exit', () => end());
      }),
  );
