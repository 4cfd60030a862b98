// Tells of new messages on this device while no page is open: the browser's push service wakes the site's service worker.
import { api } from '#page/asking/api.ts';
import { serviceWorkerAddress } from '#page/device/service-worker.ts';
import { speakingAs } from '#page/people/person.ts';

/** The installable chat's page has a worker of its own; alerts belong to the whole site. */
const CHAT_PAGE = '/chatixo/messages';

const alertsOffered = (): boolean => 'serviceWorker' in navigator && 'PushManager' in window && 'Notification' in window;

export async function connectMessageAlerts({ ask = false } = {}): Promise<boolean> {
  const profile = speakingAs();
  if (!profile || !alertsOffered() || Notification.permission === 'denied') return false;
  // Nobody is asked who did not just press something.
  if (Notification.permission === 'default' && (!ask || (await Notification.requestPermission()) !== 'granted')) return false;
  await navigator.serviceWorker.register(serviceWorkerAddress());
  const registration =
    location.pathname === CHAT_PAGE ? await navigator.serviceWorker.getRegistration('/') : await navigator.serviceWorker.ready;
  if (!registration?.active) return false;
  const { publicKey } = await api<{ publicKey: string }>('/api/message-alerts/key');
  const key = bytesOf(publicKey);
  let subscription = await registration.pushManager.getSubscription();
  if (subscription && !isSame(subscription.options.applicationServerKey, key)) {
    await subscription.unsubscribe();
    subscription = null;
  }
  subscription ??= await registration.pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: key });
  await api('/api/message-alerts/devices', { method: 'POST', body: JSON.stringify({ profile, subscription }) });
  return true;
}

const bytesOf = (key: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(key.replaceAll('-', '+').replaceAll('_', '/')), (sign) => sign.charCodeAt(0));

function isSame(one: ArrayBuffer | null, other: Uint8Array): boolean {
  const bytes = new Uint8Array(one ?? []);
  return bytes.length === other.length && bytes.every((byte, at) => byte === other[at]);
}
