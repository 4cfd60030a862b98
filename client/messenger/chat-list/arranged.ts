// How the active mailbox has arranged its chats: what is pinned, what is archived, who is blocked.
import { api } from '#page/api.ts';
import type { ListsAnswer, PinsAnswer } from '../rules/records.ts';
import { state } from '../state.ts';

export interface Arranged extends PinsAnswer, ListsAnswer {
  profile: string;
}

const nothing = (profile: string): Arranged => ({ profile, pins: [], archived: [], blocked: [] });
let arranged = nothing('');

/** What is known of it. The first question of each mailbox loads it, and `loaded` hears when it is there. */
export function arrangedChats(loaded: () => void): Arranged {
  const { profile } = state;
  if (profile && arranged.profile !== profile) {
    arranged = nothing(profile);
    void load(arranged, loaded);
  }
  return arranged;
}

/** What cannot be read stays empty: the list is drawn without it. */
async function load(into: Arranged, loaded: () => void): Promise<void> {
  const query = new URLSearchParams({ profile: into.profile });
  const [pins, lists] = await Promise.allSettled([
    api<PinsAnswer>(`/api/messages/pins?${query}`),
    api<ListsAnswer>(`/api/messages/lists?${query}`),
  ]);
  if (pins.status === 'fulfilled') into.pins = pins.value.pins ?? [];
  if (lists.status === 'fulfilled') Object.assign(into, { archived: lists.value.archived ?? [], blocked: lists.value.blocked ?? [] });
  if (into === arranged) loaded();
}
