// Requests that wait for something to change are answered at the moment it does, so that devices learn of it at once although they only ask.

const waiting = new Map<string, Set<() => void>>();

/** Something changed: in a room, or with a ringing call. */
export function tellChange(subject: string): void {
  const waiters = waiting.get(subject);
  waiting.delete(subject);
  for (const wake of waiters ?? []) wake();
}

/** Ends with the next change, or after so many milliseconds; true for a change. */
export function nextChange(subject: string, milliseconds: number): Promise<boolean> {
  return new Promise((resolve) => {
    const waiters = waiting.get(subject) ?? new Set();
    waiting.set(subject, waiters);
    const wake = (): void => {
      clearTimeout(timer);
      resolve(true);
    };
    const timer = setTimeout(() => {
      waiters.delete(wake);
      if (waiters.size === 0 && waiting.get(subject) === waiters) waiting.delete(subject);
      resolve(false);
    }, milliseconds);
    waiters.add(wake);
  });
}
