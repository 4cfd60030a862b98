// Who the person may be here besides a member: asked at the start and whenever the page comes back into view.

import { askServer } from '#page/asking/ask-server.ts';
import type { SessionSwitch } from '#page/rules/person.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { newest } from '#ui/newest.ts';
import { $ } from '../dom.ts';
import { administration as rights, tellRightsKnown } from '../own-windows/administration.ts';
import { mayUseBankBackOffice } from '../own-windows/bank-window.ts';

const questions = newest();

/** Shows what the device's sessions allow. An answer that a newer question overtook is dropped. */
export async function showHeaderRole(): Promise<void> {
  const wanted = questions();
  const answer = await askServer<SessionSwitch>('/api/session-switch', { cache: 'no-store' }).catch(() => undefined);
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

const accountSwitch = onFirstUse(() =>
  Promise.all([import('#windows/other-pages/account-switch.ts'), import('#windows/other-pages/account-switch.css')]),
);

function renderAdministration(administration?: string, role = ''): void {
  const open = administration === 'open';
  Object.assign(rights, { administrationState: open ? 'open' : 'blocked', businessCommandSignIn: !open });
  // The answer is there when the bank is opened.
  void mayUseBankBackOffice();
  tellRightsKnown();
  $('#adminWord').hidden = !open;
  $('#adminWord').textContent = role || 'ADMIN';
  $('#adminLauncher').hidden = true;
  $('#businessCommandLauncher').hidden = !open;
}
