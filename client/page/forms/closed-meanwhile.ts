// What is sent away takes no more words from the press to the answer: they would be gone, and what was sent would go without them.

/** The steps on their way. Each says which it is by now, since a new record gets its id meanwhile. */
const underway = new Set<() => string>();
const isClosed = (step = ''): boolean => [...underway].some((of) => of() === step);

/** Marks a part that closes while its step is on its way, also one that is drawn in the meantime. */
export function closing<Part extends HTMLElement>(step: string, part: Part): Part {
  part.dataset.closes = step;
  part.inert = isClosed(step);
  return part;
}

const closeOrOpen = (): void => {
  for (const part of document.querySelectorAll<HTMLElement>('[data-closes]')) part.inert = isClosed(part.dataset.closes);
};

export async function closedMeanwhile(step: () => string, work: () => Promise<unknown>): Promise<void> {
  underway.add(step);
  closeOrOpen();
  try {
    await work();
  } finally {
    underway.delete(step);
    closeOrOpen();
  }
}
