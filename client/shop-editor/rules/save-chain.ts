// When a change is saved: once for a burst of them, one save at a time, in the order in which they were made.

interface SaveChainParts<Copy, Answer> {
  /** The page as it is at this moment, and where it belongs: a save carries what was there when it was made. */
  copy(): Copy;
  send(copy: Copy): Promise<Answer>;
  /** `isNewest` is false while a later change waits. */
  taken(answer: Answer, copy: Copy, isNewest: boolean): void;
  failed(failure: Error): void;
  clock: { start(work: () => void, time: number): unknown; stop(timer: unknown): void };
}

interface SaveChain {
  /** A change was made: it is saved shortly after the last of them. */
  change(): void;
  /** Saves the page in its present state; false when that failed. */
  save(): Promise<boolean>;
  /** Sees to it that everything is saved, and tells whether it is. */
  saved(): Promise<boolean>;
  /** Whether the server has everything: no change waits, and no save is on its way. */
  isSettled(): boolean;
  /** Drops what waits, for a page that is gone. */
  reset(): void;
}

const SAVED_AFTER = 700;

export function saveChain<Copy, Answer>({ copy, send, taken, failed, clock }: SaveChainParts<Copy, Answer>): SaveChain {
  let timer: unknown;
  let isDirty = false;
  let saving = Promise.resolve(true);
  /** A page that is gone takes the saves along that were made for it. */
  let pages = 0;
  let saves = 0;
  let onTheirWay = 0;

  const stop = (): void => {
    if (timer !== undefined) clock.stop(timer);
    timer = undefined;
  };
  const save = (): Promise<boolean> => {
    stop();
    const made = copy();
    const page = pages;
    saves += 1;
    const number = saves;
    isDirty = false;
    onTheirWay += 1;
    saving = saving.then(async () => {
      if (page !== pages) return true;
      try {
        const answer = await send(made);
        if (page !== pages) return true;
        onTheirWay -= 1;
        taken(answer, made, !isDirty);
        return true;
      } catch (failure) {
        if (page !== pages) return true;
        onTheirWay -= 1;
        // A later save carries the same changes.
        if (number === saves) isDirty = true;
        failed(failure as Error);
        return false;
      }
    });
    return saving;
  };
  return {
    save,
    change() {
      isDirty = true;
      stop();
      timer = clock.start(() => void save(), SAVED_AFTER);
    },
    async saved() {
      if (isDirty) void save();
      const isSaved = await saving;
      return isSaved && !isDirty;
    },
    isSettled: () => !isDirty && onTheirWay === 0,
    reset() {
      stop();
      isDirty = false;
      pages += 1;
      onTheirWay = 0;
      saving = Promise.resolve(true);
    },
  };
}
