// The order in which the main page starts. Each step stands for itself: one that fails is reported, and the next one runs.

import { reportStartFailure } from '#page/asking/client-errors.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { ownWindow } from '#page/rules/own-window-table.ts';
import { services } from '#page/services.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { bindLastStores } from '../shell/last-stores.ts';
import { loadAppHeaderMenu } from '../shell/menu-strip.ts';
import { renderSectors } from '../shell/sectors.ts';
import { showAppSwitch, showOpenInApp } from './apps.ts';
import { bindEvents } from './bind-events.ts';
import { initMailboxes } from './mailboxes.ts';
import { registerServiceWorker } from './service-worker.ts';

interface StartStep {
  /** As its failure is reported. */
  name: string;
  run(): unknown;
}

export const startSteps: readonly StartStep[] = [
  { name: 'renderSectors', run: renderSectors },
  { name: 'bindEvents', run: bindEvents },
  { name: '', run: () => void loadAppHeaderMenu() },
  { name: 'bindLastStores', run: bindLastStores },
  { name: 'registerServiceWorker', run: registerServiceWorker },
  { name: '', run: () => window === window.top && showOpenInApp() },
  { name: 'showAppSwitch', run: showAppSwitch },
  { name: 'showTitleBar', run: showTitleBar },
  {
    name: 'initMailboxes',
    run() {
      void initMailboxes();
      // While the mailboxes are asked for, the modules come that this window needs once they are there.
      const { room = 'mail' } = ownWindow(APP_EMBED) ?? {};
      (services as Partial<Record<string, { prepare?(): unknown }>>)[room]?.prepare?.();
    },
  },
];

export function start(steps = startSteps): void {
  for (const { name, run } of steps) {
    try {
      run();
    } catch (failure) {
      reportStartFailure(name, failure);
    }
  }
}
