// The settings on a page's window. Their modules are loaded when the settings are first shown.
import { addToPage } from '#page/add-to-page.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { $ } from '../dom.ts';
import type { SettingsBridge } from '../services.ts';
import { zuntSessionHeaders } from '../session-headers.ts';

declare global {
  interface Window {
    zuntSessionHeaders?(): Record<string, string>;
  }
}

const secondStep = onFirstUse(() => import('./second-step.ts'));
const passwords = onFirstUse(() => import('./passwords.ts'));

window.zuntSessionHeaders = () => zuntSessionHeaders();
window.zuntSecurity = {
  mount: async (root, options) => (await secondStep()).mount(root, options),
  async workstations(control) {
    // Workstations are invited by the bank, not from here.
    if (!control) return;
    control.hidden = true;
    control.onclick = null;
  },
};
window.zuntPasswords = { mount: async (root, options) => (await passwords()).mount(root, options) };

/** Rows that show somebody already. */
const shown = new WeakSet<HTMLElement>();
async function showAccount(row: HTMLElement): Promise<void> {
  if (shown.has(row)) return;
  shown.add(row);
  try {
    const [{ bindAccountRow }] = await Promise.all([import('../account-row.ts'), import('../account-row.css')]);
    const { name = '', emails: [address = ''] = [] } = state.identity ?? {};
    Object.assign(row.dataset, { name, address });
    row.querySelector('strong')!.textContent = name;
    bindAccountRow(row, () => window.zuntSignIn!.signOut());
  } catch (failure) {
    shown.delete(row);
    throw failure;
  }
}
services.account = { showAccount };

addToPage({
  settings() {
    void showAccount($('#settingsAccount'));
    void mountSettings(window.zuntSecurity, $('#securitySecondStep'));
    void mountSettings(window.zuntPasswords, $('#securityPasswords'));
  },
});

/** A part that cannot be had leaves the rest of the settings usable. */
async function mountSettings(bridge: SettingsBridge | undefined, root: HTMLElement): Promise<void> {
  const part = root.closest<HTMLElement>('.settings-part')!;
  part.hidden = !bridge;
  try {
    await bridge?.mount(root, { buttonClass: 'secondary-button' });
  } catch {
    part.hidden = !root.firstElementChild;
  }
}
