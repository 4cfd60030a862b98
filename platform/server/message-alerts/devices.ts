// Devices that are told of new messages while no page is open, through the push service of their browser.
import { generateRequestDetails, generateVAPIDKeys } from 'web-push';
import { type Database, row, rows, run } from '../base/data/database.ts';
import { lock, unlock } from '../base/data/secrets.ts';
import { personOfSession } from '../base/people/sessions.ts';
import type { Platform } from '../base/platform.ts';
import { mailboxesOf } from '../mail/mailboxes.ts';

interface Alert {
  title: string;
  body: string;
  /** The page it leads to. */
  url: string;
  /** A later alert of the same name takes its place. */
  tag: string;
}

/** The push services of browsers. Nothing of ours goes to any other address that a device names. */
const SERVICES = /(?:^|\.)(?:googleapis\.com|push\.services\.mozilla\.com|notify\.windows\.com|push\.apple\.com)$/;
export const isService = (endpoint: string): boolean => {
  const { protocol, hostname } = URL.canParse(endpoint) ? new URL(endpoint) : { protocol: '', hostname: '' };
  return protocol === 'https:' && SERVICES.test(hostname);
};

interface Keys {
  publicKey: string;
  privateKey: string;
}

/** Those of the settings, else keys of this system's own, made at the first need. */
export function keysOf(platform: Platform): Keys {
  const { pushPublicKey, pushPrivateKey } = platform.settings;
  if (pushPublicKey && pushPrivateKey) return { publicKey: pushPublicKey, privateKey: pushPrivateKey };
  const kept = row<{ public_key: string; private_key: string }>(platform.database, 'select * from alert_keys');
  if (kept) return { publicKey: kept.public_key, privateKey: unlock(platform, kept.private_key) };
  const made = generateVAPIDKeys();
  run(platform.database, 'insert into alert_keys values (?, ?)', made.publicKey, lock(platform, made.privateKey));
  return made;
}

interface Device {
  endpoint: string;
  p256dh: string;
  auth: string;
}

const GONE = [404, 410];
const WAITS_MS = 10_000;
const KEPT_SECONDS = 24 * 3600;

async function tell(platform: Platform, { endpoint, ...keys }: Device, alert: Alert): Promise<void> {
  const { settings } = platform;
  const vapidDetails = { subject: settings.publicSite || 'mailto:postmaster@zunt.example', ...keysOf(platform) };
  const { method, headers, body } = generateRequestDetails({ endpoint, keys }, JSON.stringify(alert), {
    vapidDetails,
    TTL: KEPT_SECONDS,
    urgency: 'high',
  });
  const answer = await fetch(endpoint, {
    method,
    headers: headers as Record<string, string>,
    body: new Uint8Array(body!),
    redirect: 'error',
    signal: AbortSignal.timeout(WAITS_MS),
  });
  if (GONE.includes(answer.status)) forget(platform.database, endpoint);
}

const forget = (database: Database, endpoint: string) => run(database, 'delete from alert_devices where endpoint = ?', endpoint);

/** Tells every device of these mailboxes whose person still reads them. Nobody waits for it, and what can't be told is lost. */
export function alertMailboxes(platform: Platform, mailboxes: readonly string[], alert: Alert): void {
  for (const mailbox of mailboxes) {
    const devices = rows<Device & { session: string }>(platform.database, 'select * from alert_devices where mailbox = ?', mailbox);
    for (const { endpoint, p256dh, auth, session } of devices) {
      const person = personOfSession(platform.database, session);
      if (person && mailboxesOf(platform, { id: person }).some(({ id }) => id === mailbox))
        void tell(platform, { endpoint, p256dh, auth }, alert).catch(() => {});
    }
  }
}
