// A device that was locked, because it was lost say, forgets what this site keeps on it.

import { askServer } from '#page/asking/ask-server.ts';
import { soonHeard } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { tellLockedOut } from '#windows/channel.ts';

let lockedOutChecked = false;

/** Tells the server once that this device was refused; it may answer that the device must forget everything. */
export async function lockedOut(): Promise<void> {
  if (lockedOutChecked) return;
  lockedOutChecked = true;
  try {
    const headers = { 'Content-Type': 'application/json' };
    const ask = () => askServer<{ cleared?: boolean }>('/auth/locked-out', { method: 'POST', headers, body: '{}', signal: soonHeard() });
    if ((await retry(ask)).cleared !== true) return;
    await clearLocalTraces();
    tellLockedOut();
  } catch {
    // Without an answer the device keeps what it has.
  }
}

/** Another window may still hold it open. */
const deleted = (name: string): Promise<void> =>
  new Promise((resolve) => {
    const request = indexedDB.deleteDatabase(name);
    for (const end of ['success', 'error', 'blocked']) request.addEventListener(end, () => resolve());
  });

/** Clears what this site keeps on the device. What cannot be cleared does not hold up the rest. */
export async function clearLocalTraces(): Promise<void> {
  const groups = [
    async () => {
      localStorage.clear();
      sessionStorage.clear();
    },
    async () => {
      for (const name of await caches.keys()) await caches.delete(name);
    },
    async () => {
      for (const { name } of (await indexedDB.databases?.()) ?? []) if (name) await deleted(name);
    },
    async () => {
      for (const registration of await navigator.serviceWorker.getRegistrations()) await registration.unregister();
    },
  ];
  for (const clear of groups) await clear().catch(() => {});
}
