// Whoever comes back to the page may have gone on at another device: what it shows is read again, before they write over it.

/** Whoever hasn't touched the page for so long may have been away, though its window lay in front all the while. */
const AWAY_MS = 20_000;

const works = new Set<() => void>();
/** Calls `work` each time somebody comes back to the page. */
export const whenBack = (work: () => void): void => void works.add(work);

const back = (): void => {
  for (const work of works) work();
};

let touchedAt = Date.now();
function touched(): void {
  const wasAway = Date.now() - touchedAt > AWAY_MS;
  touchedAt = Date.now();
  if (wasAway) back();
}

addEventListener('focus', back);
// Who only goes on typing would write before the answer is there; the pointer mostly moves first.
for (const type of ['pointermove', 'pointerdown', 'keydown']) addEventListener(type, touched, { capture: true });
