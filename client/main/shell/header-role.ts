// Who the person may be here besides a member: asked at the start and whenever the page comes back into view.

import { $, $$ } from '#page/dom.ts';
import { newest } from '#ui/newest.ts';
import { administration as rights } from '../own-windows/administration.ts';

interface SessionSwitch {
  administration?: string;
  role?: string;
  privateBox?: unknown;
}

interface AccountState {
  private: boolean;
  admin: boolean;
  active: 'private' | 'admin';
}

declare global {
  interface Window {
    /** Places the Private / Admin switch before an element; without a state it removes it. */
    zuntAccountSwitch?(anchor: Element, state: AccountState | null): HTMLElement | null;
  }
}

const questions = newest();

/** Shows what the device's sessions allow. An answer that a newer question overtook is dropped. */
export async function showHeaderRole(): Promise<void> {
  const wanted = questions();
  const answer = await sessionSwitch();
  if (!wanted()) return;
  const { administration, role, privateBox } = answer ?? {};
  renderAdministration(administration, role);
  const anchor = $$('.profile-control')[0];
  if (!anchor) return;
  const offered = administration === 'open' || administration === 'sign-in';
  window.zuntAccountSwitch?.(anchor, offered ? { private: !!privateBox, admin: administration === 'open', active: 'private' } : null);
}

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
