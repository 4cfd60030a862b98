// How a panel closes and steps back. Its page has the first word.
import { letBackUndo } from '../back/back-steps.ts';
import type { CloseGuard, Panel } from '../bridges.ts';
import { pageIn } from '../frames.ts';
import { giveFocusBack } from './panel-focus.ts';
import { docked } from './placing.ts';
import { frameOf, isClosing } from './state.ts';

const BACK_ANSWER = 700;
const LAST_SAVE = 1500;
const LONGEST_RETURN = 10_000;

const backSteps = new WeakMap<Panel, () => void>();

/** On a phone, where a panel is the screen, the device's Back closes it. */
export function closeByBack(panel: Panel): void {
  const undo = (): void => {
    closePanel(panel);
    // Its page may be saving.
    if (panel.isConnected && !isClosing(panel)) closeByBack(panel);
  };
  backSteps.set(panel, letBackUndo(undo, { frame: frameOf(panel) }));
}

export function removePanel(panel: Panel): void {
  backSteps.get(panel)?.();
  giveFocusBack(panel);
  panel.remove();
  docked();
}

/** Takes a panel out of sight while its page ends something, or brings it back. Its window can be opened anew meanwhile. */
export function setAside(panel: Panel, aside: boolean): void {
  if (aside === isClosing(panel)) return;
  panel.style.visibility = aside ? 'hidden' : '';
  if (aside) {
    backSteps.get(panel)?.();
    giveFocusBack(panel);
    panel.dataset.closing = '1';
  } else {
    delete panel.dataset.closing;
    closeByBack(panel);
  }
  docked();
}

export function closePanel(panel: Panel): void {
  const guard = () => pageIn(frameOf(panel))?.zuntWindowClose;
  const close = (): void => removePanel(panel);
  const asked = guard();
  if (asked) {
    // Who sends from a chat without a line may leave it: their message goes on, and the panel comes back only to say that it failed.
    if (panel.dataset.zuntChatWindow === '1' && asked.isBusyForLong?.()) endOutOfSight(panel, asked);
    else asked.request(close);
    return;
  }
  setAside(panel, true);
  tell(panel, 'close');
  setTimeout(() => {
    if (!panel.isConnected) return;
    const late = guard();
    if (!late) {
      close();
      return;
    }
    // The page was still loading when it was asked: now it decides for itself.
    setAside(panel, false);
    late.request(close);
  }, LAST_SAVE);
}

const LOOK_MS = 500;

function endOutOfSight(panel: Panel, page: CloseGuard): void {
  // Nobody reads or speaks there any more.
  pageIn(frameOf(panel))?.document.dispatchEvent(new Event('zunt:set-aside'));
  setAside(panel, true);
  const looking = setInterval(() => {
    if (panel.isConnected && page.isBusy?.()) return;
    clearInterval(looking);
    if (!panel.isConnected) return;
    if (page.hasFailed?.()) setAside(panel, false);
    else removePanel(panel);
  }, LOOK_MS);
}

/** The page before is on its way there: pressed again, Back leads no further. */
const returning = new WeakSet<Panel>();

export function stepBack(panel: Panel): void {
  if (returning.has(panel)) return;
  if (panel.loads > 1) {
    const frame = frameOf(panel);
    try {
      frame.contentWindow!.history.back();
      // The document before counts itself again when it loads.
      panel.loads -= 2;
      returning.add(panel);
      const arrived = (): unknown => returning.delete(panel);
      frame.addEventListener('load', arrived, { once: true });
      frame.contentWindow!.addEventListener('popstate', arrived, { once: true });
      // Another panel may have stepped back in its place.
      setTimeout(arrived, LONGEST_RETURN);
      return;
    } catch {
      // Another site's page keeps its history to itself.
    }
  }
  const asked = performance.now();
  panel.stepped = 0;
  tell(panel, 'back');
  setTimeout(() => {
    if (panel.stepped < asked && panel.isConnected && !isClosing(panel)) closePanel(panel);
  }, BACK_ANSWER);
}

function tell(panel: Panel, type: 'back' | 'close'): void {
  frameOf(panel).contentWindow?.postMessage({ source: 'zunt-room', type }, location.origin);
}
