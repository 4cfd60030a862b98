/** So near to its end, a chat follows what comes in. */
const FOOT = 40;

/**
 * Keeps a chat at its newest line: a list that nobody sees doesn't scroll, and a phone's keyboard takes the room of the last lines.
 * Whoever reads further up stays there until they write themselves. The function returned adds a line.
 */
export function keepNewestInSight(log: HTMLElement): (line: HTMLElement, isOwn?: boolean) => void {
  /** The end as it was last in sight: a keyboard or a line's note can move it on, and nobody has scrolled. */
  let seenEnd = 0;
  const end = (): number => log.scrollHeight - log.clientHeight;
  const follows = (): boolean => log.scrollTop >= Math.min(seenEnd, end()) - FOOT;
  const settle = (atEnd: boolean): void => {
    if (atEnd) log.scrollTop = log.scrollHeight;
    seenEnd = atEnd ? end() : Infinity;
  };
  // Whoever has scrolled back to the end follows again, also a keyboard that comes up before the next line.
  const look = (): void => {
    if (log.scrollTop >= end() - FOOT) seenEnd = end();
  };
  log.addEventListener('scroll', look, { passive: true });
  new ResizeObserver(() => settle(follows())).observe(log);
  return (line, isOwn = false) => {
    const atEnd = isOwn || follows();
    log.append(line);
    settle(atEnd);
  };
}
