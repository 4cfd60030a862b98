const WITHIN_MS = 450;

/** Tells the second click on one message from the first. */
export function secondClicks(): (id: string, at: number) => boolean {
  let last: { id: string; at: number } | undefined;
  return (id, at) => {
    const second = last?.id === id && at - last.at < WITHIN_MS;
    last = second ? undefined : { id, at };
    return second;
  };
}
