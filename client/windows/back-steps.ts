// On phones and tablets people leave a window or an open message by the device's Back. Such a step has an entry in the history of the outermost
// page; Back undoes the step instead of leaving the page.
import { pagesAround } from './frames.ts';
import { isSmallScreen } from './rules/device.ts';

interface Step {
  undo(): unknown;
  /** Nobody would see it undone: it waits until what lies over it has gone. */
  isBehind?(): boolean;
  /** Of the window that it belongs to. */
  frame?: Element | null;
  /** The window of its page, which shows another one now. */
  left?: HTMLIFrameElement;
}

/** Whether the device's Back undoes steps: on phones and tablets. */
const hasBack = (): boolean => isSmallScreen(screen) || matchMedia('(pointer: coarse)').matches;

let steps: Step[] = [];
/** The history entry below each step, where browsers let a page name it. */
const entries: (string | undefined)[] = [];

const isSeen = ({ isBehind }: Step): boolean => !isBehind?.();

/**
 * How many entries the steps need. On a tablet windows lie side by side, and to go back over the entry of a closed one could undo what another
 * has gone on to: there one serves all steps.
 */
const entriesNeeded = (): number => (isSmallScreen(screen) ? steps.length : Number(steps.some(isSeen)));

/** How many steps the history holds between the page's own entry and the current one. */
export const stepsInPage = (): number => Number((history.state as { zuntSteps?: number } | null)?.zuntSteps) || 0;

/**
 * Lets the device's Back undo what was just opened, such as the window of a frame. Returns what is called when it has been closed in another
 * way.
 */
export function letBackUndo(undo: () => unknown, opened?: HTMLIFrameElement, isBehind?: () => boolean): () => void {
  const pages = pagesAround();
  const owner = pages.findLast((page) => page.zuntBackSteps);
  if (!hasBack() || !owner) return () => {};
  const forget = owner.zuntBackSteps!(undo, opened ?? pages[pages.indexOf(owner) - 1]?.frameElement, isBehind);
  // A window that closes takes along what stood open in it. One that shows another page now would be called back from there.
  if (owner !== window) addEventListener('pagehide', () => forget(window.frameElement as HTMLIFrameElement), { once: true });
  return () => forget();
}

/** The same for a dialog: where its person is asked and chooses to stay, the next Back asks again. */
export function letBackClose(dialog: HTMLDialogElement, close: () => unknown): void {
  let forget = (): void => {};
  const wait = (): void => {
    forget = letBackUndo(
      () => {
        close();
        if (dialog.open) wait();
      },
      undefined,
      () => isCovered(dialog),
    );
  };
  wait();
  dialog.addEventListener('close', () => forget(), { once: true });
}

/** Whoever went on in a window that fills the screen has the smaller one behind it. */
function isCovered(dialog: HTMLDialogElement): boolean {
  if (dialog.matches(':modal')) return false;
  const { left, top, right, bottom } = dialog.getBoundingClientRect();
  return [...document.querySelectorAll<HTMLDialogElement>('dialog[open]')].some((other) => {
    const box = other.getBoundingClientRect();
    const isAbove = Number(other.style.zIndex) > Number(dialog.style.zIndex);
    return isAbove && box.left <= left && box.top <= top && box.right >= right && box.bottom >= bottom;
  });
}

/** The same for what opens and closes again and again: the function returned is told each time. */
export function stepWhileOpen(undo: () => unknown): (isOpen: boolean) => void {
  let forget: (() => void) | undefined;
  return (isOpen) => {
    if (isOpen) {
      forget ??= letBackUndo(undo);
      return;
    }
    forget?.();
    forget = undefined;
  };
}

export function letBackHide(popover: HTMLElement): void {
  const step = stepWhileOpen(() => popover.matches(':popover-open') && popover.hidePopover());
  popover.addEventListener('beforetoggle', ({ newState }) => newState === 'closed' && step(false));
  popover.addEventListener('toggle', ({ newState }) => newState === 'open' && step(true));
}

/** What opens over a page for a moment, such as a menu, goes before that in which it was opened. Dialogs and choices see to themselves. */
export function letBackHidePopovers(): void {
  document.addEventListener(
    'toggle',
    ({ target, newState }) => {
      const popover = target as HTMLElement;
      if (newState !== 'open' || !popover.popover || popover.matches('[role="dialog"], [role="listbox"]')) return;
      const forget = letBackUndo(() => popover.matches(':popover-open') && popover.hidePopover());
      popover.addEventListener('beforetoggle', forget, { once: true });
    },
    { capture: true },
  );
}

export function installBackSteps(): void {
  if (window.zuntBackSteps || window !== pagesAround().at(-1)) return;
  window.zuntBackSteps = take;
  window.zuntBackFirst = (frame) => void steps.sort((one, other) => Number(one.frame === frame) - Number(other.frame === frame));
  addEventListener('popstate', () => {
    const isOwn = isTravelling;
    isTravelling = false;
    // What opened while the page itself went back keeps its step.
    if (isOwn) for (let below = stepsInPage(); below < entriesNeeded(); below += 1) addEntry(below);
    let undone: Step | undefined;
    while (entriesNeeded() > stepsInPage()) {
      [undone] = steps.splice(steps.findLastIndex(isSeen), 1) as [Step];
      const isShared = !isSmallScreen(screen);
      keepsEntry = isShared;
      try {
        undone.undo();
      } finally {
        keepsEntry = false;
      }
      if (!isShared || undone.left) continue;
      returnToEntry();
      break;
    }
    // Nobody sees it undone where its page is gone: the step before is meant.
    if (undone?.left) history.back();
    returnSoon();
  });
  const leave = (): void => {
    leftAt = performance.now();
  };
  const stay = (): void => {
    leftAt = Number.NEGATIVE_INFINITY;
    returnSoon();
  };
  // Older browsers tell it a moment later.
  addEventListener('beforeunload', leave);
  window.navigation?.addEventListener('navigate', ({ destination, downloadRequest }) => {
    if (destination.sameDocument || downloadRequest !== null) return;
    leave();
    // A call or an email leaves the page where it is, once its app has been asked.
    if (!destination.url.startsWith('http')) setTimeout(stay, ASKED_MS);
  });
  // Entries of steps that were open before the page was loaded again would swallow a Back each.
  returnSoon();
}

/** Once the entries of closed steps are gone: another page that takes this one's place before that has this one behind it. */
export const backFromSteps = (): Promise<unknown> =>
  stepsInPage() <= entriesNeeded()
    ? Promise.resolve()
    : new Promise((resolve) => {
        addEventListener('popstate', resolve, { once: true });
        // A browser may keep them.
        setTimeout(resolve, GONE_MS);
      });
const GONE_MS = 500;

function take(undo: () => void, frame?: Element | null, isBehind?: () => boolean): (left?: HTMLIFrameElement) => void {
  const step: Step = { undo, frame, isBehind };
  steps.push(step);
  // The entry of a step that closed in this same turn serves again.
  if (!keepsEntry && stepsInPage() < entriesNeeded()) addEntry(entriesNeeded() - 1);
  return (left) => {
    if (left) Object.assign(step, { undo() {}, isBehind: undefined, left });
    else steps = steps.filter((each) => each !== step);
    returnSoon();
  };
}

function addEntry(below: number): void {
  entries[below] = window.navigation?.currentEntry?.key;
  history.pushState({ ...(history.state as object | null), zuntSteps: below + 1 }, '');
}

/** A tablet's one entry serves on. Back pressed again meanwhile breaks the way there off, and the next one would leave the page. */
function returnToEntry(): void {
  const go = (): void => void (entriesNeeded() > stepsInPage() && history.forward());
  go();
  setTimeout(go, RETURN_MS);
}
const RETURN_MS = 300;

/** When the page last set out for another one. To go back over an entry meanwhile would call it back. */
let leftAt = Number.NEGATIVE_INFINITY;
const LEAVING_MS = 30_000;
const ASKED_MS = 1000;

let returning = false;
/** A tablet's one entry serves again after a Back: browsers pass by one that was added without a press. */
let keepsEntry = false;
/** The page goes back by itself, which undoes nothing. */
let isTravelling = false;

/** Goes back over the entries of steps that are closed. */
function returnSoon(): void {
  if (returning) return;
  returning = true;
  setTimeout(() => {
    returning = false;
    steps = steps.filter(({ left }) => !left || left.contentWindow);
    const spare = stepsInPage() - entriesNeeded();
    if (spare <= 0 || performance.now() - leftAt < LEAVING_MS) return;
    const { navigation } = window;
    const entry = entries[entriesNeeded()] ?? earlierEntry(spare);
    // Nobody is led out to the page before.
    if (navigation && !entry) return;
    isTravelling = true;
    // A page in a window that was closed may have left entries between these.
    if (navigation)
      navigation.traverseTo(entry!).finished?.catch(() => {
        isTravelling = false;
      });
    else history.go(-spare);
  });
}

/** That of this page so many steps ago, when it was loaded since and no longer knows them. */
function earlierEntry(steps: number): string | undefined {
  const { navigation } = window;
  const entry = navigation?.entries()[(navigation.currentEntry?.index ?? 0) - steps];
  return entry?.url && new URL(entry.url).pathname === location.pathname ? entry.key : undefined;
}
