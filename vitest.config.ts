import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { requireChromium } from './tools/chromium.ts';
import { testProgress } from './tools/test-progress.ts';

const PATIENT = ['tools/patient-tests.ts'];
/** On a busy machine a browser can starve for seconds, in which somebody's pause becomes another one's end. A fault fails twice. */
const retry = 1;

/** What a journey waited for ahead of a press fails where it is awaited. A first try that ended before leaves it to nobody. */
const isAbandonedWait = (message = ''): boolean => /^(page|frame|locator|browserContext)\.\w+: /.test(message);

export default defineConfig({
  test: {
    onUnhandledError: ({ message }) => !isAbandonedWait(message),
    reporters: process.stdout.isTTY ? ['default'] : ['default', testProgress()],
    projects: [
      {
        test: {
          name: 'rules',
          include: ['{client,platform,pages,tools}/**/*.test.ts'],
          exclude: ['**/*.dom.test.ts'],
          environment: 'node',
          // Modules are loaded once for many files, which takes a third of the time: they keep nothing that a test could miss.
          isolate: false,
          setupFiles: PATIENT,
          testTimeout: 60_000,
        },
      },
      {
        test: {
          name: 'views',
          retry,
          include: ['{client,pages}/**/*.dom.test.ts'],
          setupFiles: [...PATIENT, 'tools/fresh-device.ts'],
          testTimeout: 60_000,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: requireChromium() } }),
            instances: [{ browser: 'chromium', viewport: { width: 1440, height: 900 } }],
          },
        },
      },
      {
        test: {
          name: 'journeys',
          retry,
          include: ['journeys/**/*.test.ts'],
          environment: 'node',
          isolate: false,
          testTimeout: 180_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 45_000 } },
          maxWorkers: 6,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
