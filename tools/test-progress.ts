// In a log nobody sees the runner's own count: after each tenth of the test files this says how far it is. It also says why a test that
// passed had failed before, which the runner keeps to itself.
import type { Reporter } from 'vitest/reporters';

export function testProgress(): Reporter {
  const began = performance.now();
  let all = 0;
  let done = 0;
  return {
    onTestRunStart(files) {
      all = files.length;
    },
    onTestCaseResult(test) {
      const { state, errors = [] } = test.result();
      if (state === 'passed') for (const { stack, message } of errors) console.log(`Failed at first: ${test.name}\n${stack ?? message}`);
    },
    onTestModuleEnd() {
      done += 1;
      if (Math.floor((done / all) * 10) === Math.floor(((done - 1) / all) * 10)) return;
      console.log(`${done} of ${all} test files after ${Math.round((performance.now() - began) / 1000)} s`);
    },
  };
}
