// The views of the page: one is shown, on the home view two. A switch changes neither the address nor the history.
import type { SettingsBridge } from '#identity/services.ts';
import { $, $$ } from '#page/dom.ts';
import { openMessagesWindow, openOwnWindow } from '#page/own-windows/open.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { phoneLook } from '#page/phone-look.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { openBankWindow } from '../own-windows/bank-window.ts';
import { showAppHeaderMenu } from './menu-strip.ts';

const VIEWS = new Set(['home', 'mail', 'zunt', 'sectors', 'documents', 'messages', 'signature', 'settings']);

/** Shows a view. The bank and the settings open in windows of their own where they can. */
export function showView(asked: string): void {
  if (asked === 'finance') void openBankWindow();
  const name = asked === 'finance' ? 'mail' : asked;
  if (name === 'settings' && APP_EMBED !== 'settings' && openOwnWindow('settings')) return;
  if (name === 'messages') state.ixoLastActiveSurface = 'team-message';
  state.view = name;
  $('#appShell').classList.toggle('landing-active', name === 'home');
  showAppHeaderMenu();
  for (const panel of $$('.view-panel')) {
    const shown = isShown(panel, name);
    panel.hidden = !shown;
    panel.classList.toggle('active', shown);
  }
  for (const item of $$('.rail-item')) {
    const current = item.dataset.view === name;
    item.classList.toggle('active', current);
    if (current) item.setAttribute('aria-current', 'page');
    else item.removeAttribute('aria-current');
  }
  if (!VIEWS.has(name)) $('#placeholderTitle').textContent = name === 'marketplace' ? 'Marketplace — coming soon' : 'Workspace';
  loadView(name);
  closeMobileNav();
}

function isShown({ id, dataset }: HTMLElement, name: string): boolean {
  if (id === 'placeholderView') return !VIEWS.has(name);
  return dataset.panel === name || (name === 'home' && dataset.panel === 'mail');
}

/** Asks for what the view shows, afresh each time. Each load tells its own failure; parts of the settings do without. */
function loadView(name: string): void {
  if (name === 'documents') void services.files?.loadDocuments();
  if (name === 'messages') {
    // Without a messenger nothing that is written here would reach anybody.
    $('#messagesView').classList.toggle('is-waiting', !services.messenger);
    void services.messenger?.loadTeamMessages();
    void services.contacts?.loadContacts();
  }
  if (name !== 'settings') return;
  void services.mail?.loadExternalMailAccounts?.().catch(() => {});
  void services.mail?.loadAccountDeletion?.().catch(() => {});
  void mountSettings(window.zuntSecurity, $('#securitySecondStep'));
  void mountSettings(window.zuntPasswords, $('#securityPasswords'));
}

/** A part that the page does not have, or that cannot be had, leaves the rest of the settings usable. */
async function mountSettings(bridge: SettingsBridge | undefined, root: HTMLElement): Promise<void> {
  const part = root.closest<HTMLElement>('.settings-part')!;
  part.hidden = !bridge;
  try {
    await bridge?.mount(root, { buttonClass: 'secondary-button' });
  } catch {
    part.hidden = !root.firstElementChild;
  }
}

/** A control that leads to a view was used. The rail opens messages and documents in windows of their own. */
export function openControlView(control: HTMLElement): void {
  const view = control.dataset.view ?? '';
  const onRail = control.classList.contains('rail-item');
  if (view === 'messages') void services.mail?.connectMessageAlerts?.({ ask: true }).catch(() => {});
  if (view === 'messages' && onRail) openMessagesWindow();
  else if (!(view === 'documents' && onRail && openOwnWindow('documents'))) showView(view);
}

/** Slides the mail folders in, on screens too narrow to show them always. */
export function openMobileNav(): void {
  phoneLook('/nav-phone', () => setMobileNav(true));
}

export const closeMobileNav = (): void => setMobileNav(false);

export function toggleMobileNav(): void {
  if ($('#appShell').classList.contains('nav-open')) closeMobileNav();
  else openMobileNav();
}

function setMobileNav(open: boolean): void {
  const { classList } = $('#appShell');
  if (classList.contains('nav-open') === open) return;
  classList.toggle('nav-open', open);
  $('#mobileMenu').ariaExpanded = String(open);
  // The keyboard goes along.
  if (open) $('.folder-item.active')?.focus();
  else if ($('#mailNav').contains(document.activeElement)) $('#mobileMenu').focus();
}
