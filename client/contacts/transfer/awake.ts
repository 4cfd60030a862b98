/** At most this long the page does not answer whoever types or scrolls. */
const TURN_MS = 12;

const nextTurn = (): Promise<void> =>
  new Promise((resolve) => {
    // A timer would wait for a whole second in a tab that nobody sees.
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });

/** Does long work step by step, and lets the page do other things in between. */
export async function keepingAwake<Step, Result>(work: Iterator<Step, Result>, take?: (step: Step) => unknown): Promise<Result> {
  let until = performance.now() + TURN_MS;
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
    take?.(step.value);
    if (performance.now() > until) {
      await nextTurn();
      until = performance.now() + TURN_MS;
    }
  }
}
