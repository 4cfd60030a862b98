/** What a list of the server's holds for one mailbox, as the page's search wants it: asked for once, and again while it is empty. */
export interface MailboxList<Item> {
  of(profile: string): Promise<readonly Item[]>;
  /** Somebody else has just loaded it. */
  take(profile: string, items: readonly Item[]): void;
  forget(): void;
}

export function mailboxList<Item>(load: (profile: string) => Promise<readonly Item[] | undefined>): MailboxList<Item> {
  let held: { profile: string; items: readonly Item[] } | undefined;
  /** Keys follow each other faster than answers: a list on its way is not asked for again. */
  const onTheirWay = new Map<string, Promise<readonly Item[]>>();
  const take = (profile: string, items: readonly Item[]): void => {
    held = { profile, items };
  };
  async function ask(profile: string): Promise<readonly Item[]> {
    try {
      const items = (await load(profile)) ?? [];
      take(profile, items);
      return items;
    } finally {
      onTheirWay.delete(profile);
    }
  }
  return {
    take,
    async of(profile) {
      if (held?.profile === profile && held.items.length > 0) return held.items;
      const asked = onTheirWay.get(profile) ?? ask(profile);
      onTheirWay.set(profile, asked);
      return asked;
    },
    forget() {
      held = undefined;
    },
  };
}
