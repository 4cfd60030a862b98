import { wireAll } from '#page/add-to-page.ts';
import { bindFloatingWindowStack } from '#windows/floating/window-stack.ts';
import { bindSeenScreen } from '#windows/keyboard/seen-screen.ts';
import { bindRail } from '../shell/controls.ts';
import { stayWhileOffline } from './line-gone.ts';
import { installPageEvents } from './page-events.ts';

/**
 * Connects every control of the page to what it does, once. What could not be wired does not keep the rest from it; the first
 * such failure is thrown at the end.
 */
export function bindEvents(): void {
  const failures: unknown[] = [];
  wireAll((failure) => failures.push(failure));
  for (const step of [installPageEvents, bindFloatingWindowStack, bindSeenScreen, bindRail, stayWhileOffline]) {
    try {
      step();
    } catch (failure) {
      failures.push(failure);
    }
  }
  if (failures.length > 0) throw failures[0];
}
