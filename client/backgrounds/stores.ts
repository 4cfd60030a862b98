// Where the choice of a background is kept: a guest's on their device, a member's with the server. Both follow the same rules.
import type { DocumentsAnswer } from '#files/rules/filed-documents.ts';
import type { MessengerServices } from '#messenger/services.ts';
import { newId } from '#page/rules/new-id.ts';
import { soonHeard } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { type ChatWallpaper, changeSelection, type WallpaperChange, type WallpaperView, wallpaperView } from './rules/background-model.ts';

export const GUEST_RECORD = 'chatixo.guest.appearance.v2';
const LAST_VIEW = 'chatixo.background:';
const CLOUD_PICTURE = /^image\/(jpeg|png|webp|gif|avif)$/i;
const LARGEST_CLOUD_PICTURE = 60 * 1024 * 1024;

export interface CloudPictureChoice {
  label: string;
  thumbnail: string;
  source: string;
}

export interface WallpaperStore {
  /** Whose background is shown; empty while that is nobody's. */
  owner(): string;
  load(): Promise<WallpaperView>;
  /** Fails with words for the person when the change is refused. */
  save(change: WallpaperChange): Promise<WallpaperView>;
  /** Calls back when another window changed the choice, until the signal ends that. */
  heard?(again: () => void, signal: AbortSignal): void;
  /** What this tab last heard of an owner's background. */
  cached?(owner: string): WallpaperView | null;
  /** The owner's own pictures among their cloud files. */
  cloud?(): Promise<CloudPictureChoice[]>;
}

export function guestStore(): WallpaperStore {
  let last: ChatWallpaper = {};
  const read = (): ChatWallpaper => {
    try {
      const kept: unknown = JSON.parse(localStorage.getItem(GUEST_RECORD) ?? '{}');
      if (kept && typeof kept === 'object') last = kept;
    } catch {
      // What was read last still holds.
    }
    return last;
  };
  const write = (record: ChatWallpaper): void => {
    localStorage.setItem(GUEST_RECORD, JSON.stringify(record));
    last = record;
  };

  const kept = read();
  let owner = kept.owner || newId();
  if (!kept.owner) {
    try {
      write({ ...kept, owner });
    } catch {
      // Their order of the cards then lasts as long as the page.
    }
  }
  const view = (): WallpaperView => {
    const record = read();
    owner = record.owner || owner;
    return wallpaperView(owner, record);
  };
  return {
    owner: () => owner,
    load: async () => view(),
    async save({ photo, ...change }) {
      const record = read();
      const next = photo === undefined ? changeSelection(owner, record, change) : { ...record, key: 'photo', photo };
      try {
        write({ ...next, owner });
      } catch {
        throw new Error('The browser could not save this choice. Check the available device storage.');
      }
      return view();
    },
  };
}

const recordOf = (profile: string): string => `chat-background/${profile}`;

export function memberStore({ api, state }: Pick<MessengerServices, 'api' | 'state'>): WallpaperStore {
  const owner = (): string => state.profile || '';
  function keep(profile: string, { wallpaper }: { wallpaper: WallpaperView }): WallpaperView {
    try {
      sessionStorage.setItem(LAST_VIEW + profile, JSON.stringify(wallpaper));
    } catch {
      // The next page asks the server before it shows the choice.
    }
    return wallpaper;
  }
  return {
    owner,
    async load() {
      const profile = owner();
      return keep(profile, await api(`/api/chat-wallpaper?${new URLSearchParams({ profile })}`));
    },
    async save(change) {
      const profile = owner();
      const body = JSON.stringify({ profile, ...change });
      // Carried out twice, a choice is the same.
      const ask = (): Promise<{ wallpaper: WallpaperView }> => {
        // Nothing else can be chosen meanwhile. A photo takes longer.
        const signal = change.photo === undefined ? soonHeard() : undefined;
        return api('/api/chat-wallpaper', { method: 'PUT', body, signal });
      };
      const saved = keep(profile, await retry(ask, { waits: [1000, 3000] }));
      tellOtherWindows('record-saved', { record: recordOf(profile) });
      return saved;
    },
    heard: (again, signal) => hearOtherWindows('record-saved', ({ record }) => record === recordOf(owner()) && again(), { signal }),
    cached(profile) {
      try {
        return JSON.parse(sessionStorage.getItem(LAST_VIEW + profile) ?? 'null');
      } catch {
        return null;
      }
    },
    async cloud() {
      const profile = owner();
      const { documents } = await api<DocumentsAnswer>(`/api/documents?${new URLSearchParams({ profile, folders: '1' })}`);
      const address = (id: string, width: number): string =>
        `/api/mailboxes/${encodeURIComponent(profile)}/cloud/pictures?id=${encodeURIComponent(id)}&w=${width}`;
      return documents
        .filter(
          ({ ownerProfileId, contentType = '', size }) =>
            ownerProfileId === profile && CLOUD_PICTURE.test(contentType) && !(Number(size) > LARGEST_CLOUD_PICTURE),
        )
        .map(({ id, fileName }) => ({ label: fileName, thumbnail: address(id, 320), source: address(id, 1920) }));
    },
  };
}
