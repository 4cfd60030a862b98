// Whoever comes back to the page may have gone on at another device: what it shows is read again, before they write over it.

/** Whoever hasn't touched the page for so long may have been away, though its window lay in front all the while. */
const AWAY_MS = 20_000;
/** Nobody waits longer for what is read again. */
const LONGEST_MS = 5000;

const works = new Set<() => unknown>();
/** Calls `work` each time somebody comes back to the page. Whoever presses a button at once waits for what it gives. */
export const whenBack = (work: () => unknown): void => void works.add(work);

let reading: Promise<unknown> | undefined;
function back(): void {
  const longest = new Promise((resolve) => setTimeout(resolve, LONGEST_MS));
  const now = Promise.race([Promise.allSettled([...works].map((work) => work())), longest]).then(() => {
    if (reading === now) reading = undefined;
  });
  reading = now;
}

/** Ends once the page shows how things stand since somebody came back to it; nothing when it does. */
export const catchingUp = (): Promise<unknown> | undefined => reading;

let touchedAt = Date.now();
function touched(): void {
  const wasAway = Date.now() - touchedAt > AWAY_MS;
  touchedAt = Date.now();
  if (wasAway) back();
}

addEventListener('focus', back);
for (const type of ['pointermove', 'pointerdown', 'keydown']) addEventListener(type, touched, { capture: true });
