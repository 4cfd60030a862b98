// When he looks for what came under him: soon after a press, a key or an answer, and then at longer and longer intervals.

const SOON_MS = 60;
const SELDOM_MS = 2000;
/** What a press or an answer brings may take so long. */
const FRESH_MS = 2000;
/** Sent away, he looks for room as often as this. */
const BACK_MS = 350;

let usedAt = Number.NEGATIVE_INFINITY;
let isPressed = false;

/** How long nobody has pressed, typed or scrolled. */
export const unusedFor = (): number => performance.now() - usedAt;
/** Something may be dragged just now. */
export const isHeld = (): boolean => isPressed;

let look = (): void => {};
let isAway = (): boolean => false;
let looks: ReturnType<typeof setTimeout> | undefined;
let looksAt = Number.POSITIVE_INFINITY;
let pause = SOON_MS;
/** When something was last pressed or answered. */
let stirredAt = 0;

function lookIn(wait: number): void {
  const at = performance.now() + wait;
  if (at >= looksAt) return;
  clearTimeout(looks);
  looksAt = at;
  looks = setTimeout(() => {
    whenIdle(() => {
      looksAt = Number.POSITIVE_INFINITY;
      // Nobody sees him; he looks again when the page is back.
      if (document.hidden) return;
      look();
      if (performance.now() - stirredAt > FRESH_MS) pause = Math.min(1.5 * pause, SELDOM_MS);
      lookIn(isAway() ? BACK_MS : pause);
    });
  }, wait);
}

function whenIdle(work: () => void): void {
  if ('requestIdleCallback' in window) requestIdleCallback(work, { timeout: 100 });
  else setTimeout(work);
}

export function lookSoon(): void {
  stirredAt = performance.now();
  pause = SOON_MS;
  lookIn(SOON_MS);
}

export function noteUse(): void {
  usedAt = performance.now();
  lookSoon();
}

const heard = new WeakSet<Document>();

/** What is done in a frame is felt there alone. */
export function listenTo(page: Document): void {
  if (heard.has(page)) return;
  heard.add(page);
  const options = { capture: true, passive: true };
  for (const event of ['click', 'keyup', 'focusin', 'scroll', 'visibilitychange']) page.addEventListener(event, noteUse, options);
  for (const event of ['pointerdown', 'pointerup', 'pointercancel'])
    page.addEventListener(event, () => (isPressed = event === 'pointerdown'), options);
  const { PerformanceObserver: Observer } = page.defaultView ?? window;
  new Observer(lookSoon).observe({ type: 'resource' });
}

export function keepLooking(lookDown: () => void, isSentAway: () => boolean): void {
  look = lookDown;
  isAway = isSentAway;
  listenTo(document);
  lookSoon();
}
