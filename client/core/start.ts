// The order in which the main page starts. Each step stands for itself: one that fails is reported, and the next one runs.
import { showTitleBar } from '../page/title-strip.ts';
import { reportStartFailure } from './client-errors.ts';
import { bindLastStores } from './last-stores.ts';
import { initMailboxes } from './mailboxes.ts';
import { loadAppHeaderMenu } from './menu-strip.ts';
import { renderSectors } from './sectors.ts';
import { registerServiceWorker, showAppSwitch, showOpenInApp } from './small-start.ts';
import { bindEvents } from './wiring/bind-events.ts';

export interface StartStep {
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
  { name: 'initMailboxes', run: () => void initMailboxes() },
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
