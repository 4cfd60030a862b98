// How the active mailbox has arranged its chats: what is pinned, what is archived, who is blocked.
import { api } from '#page/asking/api.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import type { ListsAnswer, PinsAnswer } from '../rules/records.ts';
import { state } from '../state.ts';

export interface Arranged extends PinsAnswer, ListsAnswer {
  profile: string;
  /** Whom this mailbox has blocked is not known yet. */
  isLoading?: boolean;
  /** Some of it could not be read, or takes too long. Nothing while it is read for the first time. */
  hasFailed?: boolean;
}

const nothing = (profile: string): Arranged => ({ profile, pins: [], archived: [], blocked: [], isLoading: true });
/** No chat waits longer to be shown. */
const LONGEST_WAIT = 10_000;
let arranged = nothing('');
let draw = (): void => {};

/** What is known of it. The first question of each mailbox loads it, and `loaded` hears when it is there. */
export function arrangedChats(loaded: () => void): Arranged {
  const { profile } = state;
  draw = loaded;
  if (profile && arranged.profile !== profile) {
    const its = nothing(profile);
    arranged = its;
    void load(its);
    setTimeout(() => {
      if (its !== arranged || its.hasFailed !== undefined) return;
      its.hasFailed = true;
      draw();
    }, LONGEST_WAIT);
  }
  return arranged;
}

/** What cannot be read stays as it is, and is read again with the next look at the chats. */
async function load(into: Arranged): Promise<void> {
  const read = await Promise.allSettled([readPins(into), readLists(into)]);
  into.hasFailed = read.some(({ status }) => status === 'rejected');
  if (into === arranged) draw();
}

async function readPins(into: Arranged): Promise<void> {
  into.pins = (await api<PinsAnswer>(`/api/messages/pins?${new URLSearchParams({ profile: into.profile })}`)).pins ?? [];
}

async function readLists(into: Arranged): Promise<void> {
  const { archived = [], blocked = [] } = await api<ListsAnswer>(`/api/messages/lists?${new URLSearchParams({ profile: into.profile })}`);
  Object.assign(into, { archived, blocked, isLoading: false });
}

const recordOf = ({ profile }: Arranged): string => `arranged-chats/${profile}`;
let last: Promise<unknown> = Promise.resolve();
let mark: { profile: string; of: string } | undefined;

/** What `/latest` says of it: another device may have arranged the same chats. Read after the changes that are on their way. */
export function followArranged(profile: string, of: string): void {
  const before = mark;
  mark = { profile, of };
  const isOther = !!before && before.profile === profile && before.of !== of;
  if (arranged.profile !== profile || !(isOther || arranged.hasFailed)) return;
  const its = arranged;
  last = last.then(() => load(its)).catch(() => {});
}
hearOtherWindows('record-saved', ({ record }) => {
  if (record === recordOf(arranged)) void load(arranged);
});

/**
 * Changes it as `change` answers, from what the server keeps now: other devices arrange the same chats, and a whole list is sent. One
 * change follows the other. Rejects with the lists as they are kept.
 */
export function arrange(change: (now: Arranged) => Promise<Partial<Arranged>>): Promise<void> {
  const its = arranged;
  const changing = last.then(async () => {
    await Promise.all([readPins(its), readLists(its)]);
    Object.assign(its, await change(its));
    tellOtherWindows('record-saved', { record: recordOf(its) });
    if (its === arranged) draw();
  });
  last = changing.catch(() => {});
  return changing;
}
