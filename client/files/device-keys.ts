// The keys with which computers and phones reach a mailbox's files. They go straight to the app that asked and are kept nowhere here.
import { api } from '#page/asking/api.ts';
import { recall, remember } from '#page/device/device-storage.ts';
import type { DesktopCloudSync, DesktopSyncKey } from '#windows/apps/app-bridges.ts';
import type { DriveDeviceKey } from './rules/drive-devices.ts';

const DECLINED = 'zunt-cloud-home-declined';

export const devicesAddress = (mailbox: string, device?: string): string =>
  `/api/mailboxes/${encodeURIComponent(mailbox)}/drive-devices${device ? `/${encodeURIComponent(device)}` : ''}`;

export const dropKey = (mailbox: string, device: string): Promise<unknown> => api(devicesAddress(mailbox, device), { method: 'DELETE' });

/** Makes a key and hands it over. One that nobody took, because the app refused or failed, is taken away again. */
export async function withNewKey<Taken>(mailbox: string, handOver: (key: DriveDeviceKey) => Promise<Taken>): Promise<Taken> {
  const key = await api<DriveDeviceKey>(devicesAddress(mailbox), { method: 'POST' });
  let taken: Taken | undefined;
  try {
    taken = await handOver(key);
    return taken;
  } finally {
    if (!taken) await dropKey(mailbox, key.device).catch(() => {});
  }
}

export const forDesktop = (mailbox: string, { username, key, device }: DriveDeviceKey): DesktopSyncKey => ({
  username,
  password: key,
  device,
  mailbox,
});

/** Keeps the files on this computer too, once; who refused is not asked again. */
export async function keepOnComputer(sync: DesktopCloudSync | undefined, mailbox: string): Promise<void> {
  if (!sync?.home || !mailbox || recall(DECLINED)) return;
  if ((await sync.list?.())?.some(({ home }) => home)) return;
  const isKept = await withNewKey(mailbox, (key) => sync.home!(forDesktop(mailbox, key)));
  if (!isKept) remember(DECLINED, '1');
}
