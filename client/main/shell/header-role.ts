// Who the person may be here besides a member: asked at the start and whenever the page comes back into view.

import { onFirstUse } from '#page/on-first-use.ts';
import { newest } from '#ui/newest.ts';
import { $ } from '../dom.ts';
import { administration as rights } from '../own-windows/administration.ts';

interface SessionSwitch {
  administration?: string;
  role?: string;
  privateBox?: unknown;
}

const questions = newest();

/** Shows what the device's sessions allow. An answer that a newer question overtook is dropped. */
export async function showHeaderRole(): Promise<void> {
  const wanted = questions();
  const answer = await sessionSwitch();
  if (!wanted()) return;
  const { administration, role, privateBox } = answer ?? {};
  renderAdministration(administration, role);
  const offered = administration === 'open' || administration === 'sign-in';
  // Most people have one side alone, and never need the switch.
  if (offered) await accountSwitch();
  if (!wanted()) return;
  const state = { private: !!privateBox, admin: administration === 'open', active: 'private' };
  window.zuntAccountSwitch?.($('.profile-control'), offered ? state : null);
}

const accountSwitch = onFirstUse(() => Promise.all([import('#windows/account-switch.ts'), import('#windows/account-switch.css')]));

async function sessionSwitch(): Promise<SessionSwitch | null> {
  try {
    const response = await fetch('/api/session-switch', { cache: 'no-store' });
    return response.ok ? ((await response.json()) as SessionSwitch | null) : null;
  } catch {
    return null;
  }
}

function renderAdministration(administration?: string, role = ''): void {
  const open = administration === 'open';
  Object.assign(rights, { administrationState: open ? 'open' : 'blocked', businessCommandSignIn: !open });
  $('#adminWord').hidden = !open;
  $('#adminWord').textContent = role || 'ADMIN';
  $('#adminLauncher').hidden = true;
  $('#businessCommandLauncher').hidden = !open;
}
