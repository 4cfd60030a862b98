import { hearOtherWindows } from '../window-channel.ts';

/** What a list of the server's holds for one mailbox, as the page's search wants it: asked for once, and again while it is empty. */
interface MailboxList<Item> {
  of(profile: string): Promise<readonly Item[]>;
  /** Somebody else has just loaded it. */
  take(profile: string, items: readonly Item[]): void;
  forget(): void;
}

/** `recordOf` is what other windows call the list when they say that it changed. */
export function mailboxList<Item>(
  recordOf: (profile: string) => string,
  load: (profile: string) => Promise<readonly Item[] | undefined>,
): MailboxList<Item> {
  let held: { profile: string; items: readonly Item[] } | undefined;
  /** Keys follow each other faster than answers: a list on its way is not asked for again. */
  const onTheirWay = new Map<string, Promise<readonly Item[]>>();
  const take = (profile: string, items: readonly Item[]): void => {
    held = { profile, items };
  };
  async function ask(profile: string): Promise<readonly Item[]> {
    const isWanted = (): boolean => onTheirWay.get(profile) === asked;
    const asked = load(profile).then((items = []) => items);
    onTheirWay.set(profile, asked);
    try {
      const items = await asked;
      if (isWanted()) take(profile, items);
      return items;
    } finally {
      if (isWanted()) onTheirWay.delete(profile);
    }
  }
  const forget = (): void => {
    held = undefined;
    // What is on its way may be older than the change.
    onTheirWay.clear();
  };
  hearOtherWindows('record-saved', ({ record }) => {
    if ([held?.profile, ...onTheirWay.keys()].some((profile) => profile !== undefined && recordOf(profile) === record)) forget();
  });
  return {
    take,
    forget,
    of: async (profile) => (held?.profile === profile && held.items.length > 0 ? held.items : (onTheirWay.get(profile) ?? ask(profile))),
  };
}
