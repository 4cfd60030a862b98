/** Closes this window, or goes another way where browsers let no script close it. Who is asked whether to leave and stays, stays. */
export function closeWindowOr(leave: () => unknown, patience: number): void {
  const ended = new AbortController();
  let isAsked = false;
  const note = (): void => {
    isAsked = true;
  };
  addEventListener('beforeunload', note, { signal: ended.signal });
  window.close();
  setTimeout(() => {
    ended.abort();
    if (!window.closed && !isAsked) leave();
  }, patience);
}
