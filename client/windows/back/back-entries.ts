// The steps that Back would undo next, and their entries in the browser's history. The outermost page keeps both for all of its windows.
import { outermostPage } from '../frames.ts';
import { isSmallScreen } from '../rules/device.ts';

interface Step {
  undo(): unknown;
  /** Nobody would see it undone: it waits until what lies over it has gone. */
  isBehind?(): boolean;
  /** Of the window that it belongs to. */
  frame?: Element | null;
  /** The window of its page, which shows another one now. */
  left?: HTMLIFrameElement;
}

let steps: Step[] = [];
/** The history entry below each step, where browsers let a page name it. */
const entries: (string | undefined)[] = [];
/** A tablet's one entry serves again after a Back: browsers pass by one that was added without a press. */
let keepsEntry = false;
/** The page goes back by itself, which undoes nothing. */
let isTravelling = false;
/** It will, once this turn has ended, if there are entries to spare by then. */
let returning = false;
/** When the page last set out for another one. To go back over an entry meanwhile would call it back. */
let leftAt = Number.NEGATIVE_INFINITY;

const LEAVING_MS = 30_000;
const ASKED_MS = 1000;
const RETURN_MS = 300;
const GONE_MS = 500;

const isSeen = ({ isBehind }: Step): boolean => !isBehind?.();

/**
 * On a tablet windows lie side by side, and to go back over the entry of a closed one could undo what another has gone on to: there one serves
 * all steps.
 */
const isShared = (): boolean => !isSmallScreen(screen);

const entriesNeeded = (): number => (isShared() ? Number(steps.some(isSeen)) : steps.length);

/** How many steps the history holds between the page's own entry and the current one. */
export const stepsInPage = (): number => Number((history.state as { zuntSteps?: number } | null)?.zuntSteps) || 0;

export function installBackSteps(): void {
  if (window.zuntBackSteps || window !== outermostPage()) return;
  window.zuntBackSteps = take;
  window.zuntBackFirst = (frame) => void steps.sort((one, other) => Number(one.frame === frame) - Number(other.frame === frame));
  addEventListener('popstate', undoSteps);
  noteLeaving();
  // Entries of steps that were open before the page was loaded again would swallow a Back each.
  returnSoon();
}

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

/** Somebody went back, or the page did. */
function undoSteps(): void {
  const isOwn = isTravelling;
  isTravelling = false;
  // What opened while the page itself went back keeps its step.
  if (isOwn) for (let below = stepsInPage(); below < entriesNeeded(); below += 1) addEntry(below);
  let undone: Step | undefined;
  while (entriesNeeded() > stepsInPage()) {
    // What lies unseen behind a window that fills the tab is left with it.
    if (!steps.some(isSeen)) {
      history.back();
      return;
    }
    undone = undoLast();
    if (!isShared() || undone.left) continue;
    returnToEntry();
    break;
  }
  // Nobody sees it undone where its page is gone: the step before is meant.
  if (undone?.left) history.back();
  returnSoon();
}

function undoLast(): Step {
  const [last] = steps.splice(steps.findLastIndex(isSeen), 1) as [Step];
  keepsEntry = isShared();
  try {
    last.undo();
  } finally {
    keepsEntry = false;
  }
  return last;
}

/** A tablet's one entry serves on. Back pressed again meanwhile breaks the way there off, and the next one would leave the page. */
function returnToEntry(): void {
  const go = (): void => void (entriesNeeded() > stepsInPage() && history.forward());
  go();
  setTimeout(go, RETURN_MS);
}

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

function noteLeaving(): void {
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
