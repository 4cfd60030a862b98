// Which sound a call rings with here: for each mailbox that is used on this device, and for the device itself.
import { recall, remember } from '#page/device/device-storage.ts';
import { type CallSound, DEFAULT_TONE, isAlertMode, isCallSound, isTone } from '../rules/tones.ts';

const KEY = 'zunt-call-tone';
const MODES_CACHE = 'chatixo-call-alerts-v1';
const MODE_ADDRESS = '/chatixo/call-alert-mode';

export const toneKey = (owner: string): string => (owner ? `${KEY}:${encodeURIComponent(owner)}` : KEY);

/** For a page whose storage is closed. */
const inThisPage = new Map<string, CallSound>();

/** A mailbox that has chosen nothing rings with the device's tone; the device's alert mode stays its own. */
export function chosenCallTone(owner = ''): CallSound {
  const ofDevice = owner ? recall(KEY) : null;
  const chosen = recall(toneKey(owner)) ?? (ofDevice && isTone(ofDevice) ? ofDevice : null) ?? inThisPage.get(toneKey(owner));
  return chosen && isCallSound(chosen) ? chosen : DEFAULT_TONE;
}

export function chooseCallTone(id: string, owner = ''): CallSound {
  if (!isCallSound(id)) return chosenCallTone(owner);
  inThisPage.set(toneKey(owner), id);
  remember(toneKey(owner), id);
  if ('caches' in window) publish(owner, isAlertMode(id) && id !== 'personal' ? id : 'tone');
  return id;
}

let publishing: Promise<void> = Promise.resolve();

/** Tells the site's service worker, which announces calls that come while no page is open. The last choice is the last that it hears. */
function publish(owner: string, mode: string): void {
  const address = owner ? `${MODE_ADDRESS}?profile=${encodeURIComponent(owner)}` : MODE_ADDRESS;
  publishing = publishing
    .then(async () => (await caches.open(MODES_CACHE)).put(address, new Response(mode, { headers: { 'Content-Type': 'text/plain' } })))
    .catch(() => {});
}
