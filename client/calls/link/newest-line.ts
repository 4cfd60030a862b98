/** Keeps a chat at its newest line: a list that nobody sees doesn't scroll, and a phone's keyboard takes the room of the last lines. */
export function keepNewestInSight(log: HTMLElement): void {
  new ResizeObserver(() => log.scrollTo(0, log.scrollHeight)).observe(log);
}
