// A page that several windows change. Whoever moved a block last decides where it stands; of anything else that two have changed, one is
// asked whose counts.
import { type Change, type Conflict, changesBetween, isSame, valueAt, withChanges } from '#page/rules/record-changes.ts';
import { copyPage, type ShopBlock, type ShopPageDraft } from './record.ts';

const PLACE: ReadonlySet<string> = new Set(['x', 'y', 'w', 'h', 'z', 'phone', 'tablet'] satisfies (keyof ShopBlock)[]);

const isMove = ({ path: [, , field] }: Change): boolean => field !== undefined && PLACE.has(field);

/** The page with its blocks moved, and what else was changed. Where a block was taken away meanwhile, its move goes with it. */
export function withMoves(page: ShopPageDraft, changes: readonly Change[]): { page: ShopPageDraft; others: Change[] } {
  const moved = withChanges(page, changes.filter(isMove), { insist: true }).record;
  return { page: moved, others: changes.filter((change) => !isMove(change)) };
}

/**
 * What a tab has kept of its changes, for a page that may have been saved elsewhere since: a move counts only where its block still stands as
 * it did, or where the move itself had arrived.
 */
export function stillMeant(page: ShopPageDraft, kept: readonly Change[]): Change[] {
  const isAsBefore = ({ path, from, sent }: Change): boolean => {
    const now = valueAt(page, path);
    return isSame(now, from) || (sent !== undefined && isSame(now, sent));
  };
  const movedSince = new Set(kept.filter((change) => isMove(change) && !isAsBefore(change)).map(({ path: [, id] }) => id));
  return kept.filter((change) => !isMove(change) || !movedSince.has(change.path[1]));
}

interface Joined {
  /** A copy: blocks are changed where they lie. */
  page: ShopPageDraft;
  /** What the window has seen of theirs: where both have changed the same, that is still open. */
  known: ShopPageDraft;
}

/** What a window shows once it hears of a page that others saved. */
export const joined = (known: ShopPageDraft, mine: ShopPageDraft, theirs: ShopPageDraft): Joined =>
  keptPage(theirs, changesBetween(known, mine));

/** The same for changes that were only kept. */
export function keptPage(theirs: ShopPageDraft, changes: readonly Change[]): Joined {
  const { page, others } = withMoves(theirs, changes);
  const open = withChanges(page, others).conflicts.filter((conflict) => 'from' in conflict || 'to' in conflict);
  const seen = open.map(({ path, from }): Change => ({ path, to: from }));
  return {
    page: copyPage(withChanges(page, others, { insist: true }).record),
    known: withChanges(theirs, seen, { insist: true }).record,
  };
}

/** A save, and the page that its changes were made to. */
export interface SentPage {
  page: ShopPageDraft;
  known: ShopPageDraft;
}

/**
 * What the seller took back since a save of which nobody heard whether it came. To the page that is known it is no change; to the server's,
 * where the save did come, it is one.
 */
export const takenBack = (sent: SentPage, known: ShopPageDraft, now: ShopPageDraft): Change[] =>
  changesBetween(sent.known, sent.page).flatMap(({ path, to: from }) => {
    const to = valueAt(now, path);
    return isSame(valueAt(known, path), to) && !isSame(from, to) ? { path, from, to } : [];
  });

const PAGE_FIELDS: Readonly<Record<string, string>> = {
  background: 'Background',
  backdrop: 'Background picture',
  instruction: 'What Z.U.N.T is asked for',
};

/** How a page's parts are told to a seller who has to choose. `nameOf` gives the name of a block, by its id. */
export const pageWords = (nameOf: (id: string) => string) => ({
  nameOf: ({ path: [first = '', id = '', field = ''] }: Conflict): string =>
    first === 'blocks' ? [nameOf(id), field !== 'text' && field].filter(Boolean).join(' · ') : (PAGE_FIELDS[first] ?? first),
  say(value: unknown): string {
    if (value === undefined || value === '') return 'empty';
    if (Array.isArray(value)) return String(value.length);
    if (typeof value === 'boolean') return value ? 'Yes' : 'No';
    return typeof value === 'object' && value ? ((value as ShopBlock).text ?? 'kept') : String(value);
  },
});
