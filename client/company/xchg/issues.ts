// What a company issues is made once. Where its answer was lost it stays the same issue, pressed again with whatever was changed in it,
// until the list shows it: what is written from then on is another.
import { toast } from '#page/drawing/toast.ts';

interface Item {
  id: string;
}

interface Lost<Of> {
  before: ReadonlySet<string>;
  isIt(item: Of): boolean;
  /** Takes what was sent out of the form. */
  empty(isLate: true): unknown;
}

export function issues<Of extends Item>(done: string) {
  let no = 0;
  let lost: Lost<Of> | undefined;
  return {
    /** Called at the press, with what the list shows, if that is known. */
    send(shown: readonly Of[] | undefined, empty: (isLate?: boolean) => unknown, isIt = (_: Of): boolean => true) {
      const before = lost?.before ?? (shown && new Set(shown.map(({ id }) => id)));
      return {
        /** By this the request is known to be the same. */
        same: `issue ${no}`,
        made(): void {
          lost = undefined;
          empty();
        },
        /** No answer came. What was refused was not made. */
        isLost(): void {
          if (before) lost = { before, empty, isIt };
        },
      };
    },
    /** Called with every list. */
    settle(shown: readonly Of[]): void {
      const found = lost;
      if (!found || !shown.some((item) => !found.before.has(item.id) && found.isIt(item))) return;
      lost = undefined;
      no += 1;
      found.empty(true);
      toast(done);
    },
  };
}
