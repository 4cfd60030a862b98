// The named channels by which the site's pages talk, whichever release they run: names and messages stay as they are. What the windows of
// the main client tell each other goes through `page/window-channel.ts`, which has one of them.

export const canTalk = typeof BroadcastChannel === 'function';

export interface Channel<Told, Heard = Told> {
  /** The others go on without it where windows cannot talk, or when something in it cannot be sent. */
  tell(news: Told): void;
  /** Whoever may go before the page does gives a signal, or closes the channel. */
  hear(heard: (news: Heard | null) => unknown, until?: { signal?: AbortSignal }): void;
  close(): void;
}

/** It does not hear itself, but others in this page under the same name. */
export function openChannel<Told, Heard = Told>(name: string): Channel<Told, Heard> {
  const channel = canTalk ? new BroadcastChannel(name) : undefined;
  return {
    tell(news) {
      try {
        channel?.postMessage(news);
      } catch {
        // They learn it in another way, or later.
      }
    },
    hear(heard, until = {}) {
      channel?.addEventListener('message', ({ data }: MessageEvent<Heard | null>) => void heard(data), until);
    },
    close: () => channel?.close(),
  };
}

/** For a page that says one thing and has nothing to hear. */
export function tellOnce(name: string, news: object): void {
  const channel = openChannel<object>(name);
  channel.tell(news);
  channel.close();
}

const SIGN_INS = 'zunt-signed-in';

/** The member has signed out in another window. */
export function whenSignedOut(work: () => unknown, until?: { signal: AbortSignal }): void {
  openChannel<string>(SIGN_INS).hear((news) => (news === 'signed out' ? work() : undefined), until);
}

/** This device was locked: no page of it goes on showing what its person had open, this one neither. */
export function tellLockedOut(): void {
  const signIns = openChannel<string>(SIGN_INS);
  for (const news of ['signed out', 'administration left']) signIns.tell(news);
}
