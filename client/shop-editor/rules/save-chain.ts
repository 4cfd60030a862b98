// When a change is saved: once for a burst of them, one save at a time, in the order in which they were made.

interface SaveChainParts<Copy, Answer> {
  /** The page as it is at this moment, and where it belongs: a save carries what was there when it was made. */
  copy(): Copy;
  /** Whether the later copy holds all that the earlier one does: then that is not sent. */
  isSamePage(later: Copy, earlier: Copy): boolean;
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

export function saveChain<Copy, Answer>({ copy, isSamePage, send, taken, failed, clock }: SaveChainParts<Copy, Answer>): SaveChain {
  let timer: unknown;
  let isDirty = false;
  let saving = Promise.resolve(true);
  /** A page that is gone takes the saves along that were made for it. */
  let pages = 0;
  let onTheirWay = 0;
  /** The last save, while it waits for an earlier one. */
  let waiting: { copy: Copy } | undefined;

  const stop = (): void => {
    if (timer !== undefined) clock.stop(timer);
    timer = undefined;
  };
  const save = (): Promise<boolean> => {
    stop();
    const made = copy();
    isDirty = false;
    if (waiting && isSamePage(made, waiting.copy)) {
      waiting.copy = made;
      return saving;
    }
    const mine = { copy: made };
    waiting = mine;
    const page = pages;
    onTheirWay += 1;
    saving = saving.then(async () => {
      if (page !== pages) return true;
      if (waiting === mine) waiting = undefined;
      try {
        const answer = await send(mine.copy);
        if (page !== pages) return true;
        onTheirWay -= 1;
        taken(answer, mine.copy, !isDirty && onTheirWay === 0);
        return true;
      } catch (failure) {
        if (page !== pages) return true;
        onTheirWay -= 1;
        // A later save carries the same changes.
        if (onTheirWay === 0) isDirty = true;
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
      waiting = undefined;
      saving = Promise.resolve(true);
    },
  };
}
