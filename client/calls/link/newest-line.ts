/** So near to its end, a chat follows what comes in. */
const FOOT = 40;

/**
 * Keeps a chat at its newest line: a list that nobody sees doesn't scroll, and a phone's keyboard takes the room of the last lines.
 * Whoever reads further up stays there until they write themselves. The function returned adds a line.
 */
export function keepNewestInSight(log: HTMLElement): (line: HTMLElement, isOwn?: boolean) => void {
  let follows = true;
  let height = 0;
  const look = (): void => {
    follows = log.scrollHeight - log.scrollTop - log.clientHeight <= FOOT;
  };
  const follow = (): void => {
    if (follows) log.scrollTop = log.scrollHeight;
  };
  // While a keyboard comes up, the end has moved on before it is followed.
  log.addEventListener('scroll', () => log.clientHeight === height && look(), { passive: true });
  new ResizeObserver(() => {
    follow();
    height = log.clientHeight;
    look();
  }).observe(log);
  return (line, isOwn = false) => {
    follows ||= isOwn;
    log.append(line);
    follow();
  };
}
