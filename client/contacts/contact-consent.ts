// Asks once a person and device whether the device's contacts may come into the address book.
import { api } from '#page/asking/api.ts';
import { recall, remember } from '#page/device/device-storage.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { openFloatingWindow } from '#windows/floating/window-stack.ts';
import { untilHandsRest } from '#windows/keyboard/still-there.ts';
import { $ } from './dom.ts';

const ANSWER_KEY = 'zunt-contact-sync-consent';
const ASKED = '/api/contact-sync/asked';
/** Nobody waits for the question. */
const PAUSE_MS = 2000;
type Answer = 'granted' | 'later';

export async function maybeShowContactSyncConsent(): Promise<void> {
  if (APP_EMBED || !services.contacts?.deviceContactsReader?.() || recall(ANSWER_KEY)) return;
  const asked = await api<{ asked?: unknown }>(ASKED).then(
    ({ asked }) => asked !== false,
    () => true,
  );
  // Written before the question shows: who leaves it unanswered is not asked again.
  remember(ANSWER_KEY, 'later');
  if (asked) return;
  tellServer('later');
  await untilHandsRest(PAUSE_MS);
  openFloatingWindow($('#contactSyncConsentDialog'), { byItself: true });
}

export function resolveContactSyncConsent(granted: boolean): void {
  remember(ANSWER_KEY, granted ? 'granted' : 'later');
  $('#contactSyncConsentDialog').close();
  if (!granted) return;
  tellServer('granted');
  void services.contacts?.importMobileContacts?.();
}

function tellServer(answer: Answer): void {
  void api(ASKED, { method: 'PUT', body: JSON.stringify({ answer }) }).catch(() => {});
}
