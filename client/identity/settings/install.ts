// The settings on a page's window. Their modules are loaded when the settings are first shown.
import type {} from '../services.ts';
import { zuntSessionHeaders } from '../session-headers.ts';

declare global {
  interface Window {
    zuntSessionHeaders?(): Record<string, string>;
  }
}

window.zuntSessionHeaders = () => zuntSessionHeaders();
window.zuntSecurity = {
  mount: async (root, options) => (await import('./second-step.ts')).mount(root, options),
  async workstations(control) {
    // Workstations are invited by the bank, not from here.
    if (!control) return;
    control.hidden = true;
    control.onclick = null;
  },
};
window.zuntPasswords = { mount: async (root, options) => (await import('./passwords.ts')).mount(root, options) };
