// The panel that tells how a computer connects the folder store as a drive.
import { api } from '#page/asking/api.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { $ } from './dom.ts';
import { storeMailbox } from './store-mailbox.ts';

interface Credential {
  username?: string;
  credential?: { username?: string };
}

export async function toggleDriveConnect(): Promise<void> {
  const panel = $('#driveConnect');
  panel.hidden = !panel.hidden;
  $('#driveButton').setAttribute('aria-expanded', String(!panel.hidden));
  if (panel.hidden) return;
  const isThere = untouched();
  panel.scrollIntoView({ block: 'nearest' });
  await showDrive();
  // Its lower parts have come since.
  if (isThere()) panel.scrollIntoView({ block: 'nearest' });
}

/** What the panel says belongs to one mailbox. */
export async function showDrive(): Promise<void> {
  $('#driveStatus').textContent = '';
  const profile = storeMailbox();
  const facts = $('#driveAddress').parentElement!;
  try {
    const answer = await api<Credential>(`/api/mailboxes/${encodeURIComponent(profile)}/drive-credential`);
    if (profile !== storeMailbox()) return;
    showDriveCredential(answer);
    facts.hidden = false;
  } catch (failure) {
    if (profile !== storeMailbox()) return;
    facts.hidden = true;
    $('#driveStatus').textContent = (failure as Error).message;
  }
  const sync = await import('./device-sync.ts').catch(() => undefined);
  await sync?.showCloudSync();
}

function showDriveCredential({ username, credential }: Credential): void {
  $('#driveAddress').textContent = `${location.host}/cloud`;
  $('#driveUser').textContent = username || credential?.username || '';
}
