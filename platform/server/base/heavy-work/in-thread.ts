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
): Promise<Awaited<ReturnType<Work>> | undefined> => inThreadFor<Work>(LONGEST_MS, module, name, ...given).then((done) => done?.answer);

/** The same, ended when the work itself takes longer than this. */
export const inThreadFor = <Work extends (...given: never[]) => unknown>(
  longest: number,
  module: URL,
  name: string,
  ...given: Parameters<Work>
): Promise<{ answer: Awaited<ReturnType<Work>> } | undefined> =>
  inTurn(
    () =>
      new Promise((resolve) => {
        const worker = new Worker(new URL('./thread.js', import.meta.url), {
          workerData: { module: module.href, name, given },
          execArgv: [],
          stderr: true,
          resourceLimits: { maxOldGenerationSizeMb: MOST_MEGABYTES },
        });
        const end = (done?: { answer: Awaited<ReturnType<Work>> }): void => {
          clearTimeout(timer);
          resolve(done);
          void worker.terminate();
        };
        let timer = setTimeout(end, LONGEST_MS);
        worker.on('message', (told: { answer: Awaited<ReturnType<Work>> } | 'begins') => {
          if (told !== 'begins') return end(told);
          clearTimeout(timer);
          timer = setTimeout(end, longest);
        });
        worker.once('error', () => end());
        worker.once('exit', () => end());
      }),
  );
