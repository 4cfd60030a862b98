// The views of the page: one is shown, on the home view two. A switch leaves the address alone.
import { additions, broughtAs } from '#page/add-to-page.ts';
import { $$ } from '#page/dom.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { speakingAs } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { $ } from '../dom.ts';
import { phoneLook } from '../phone-look.ts';
import { state } from '../state.ts';
import { showAppHeaderMenu } from './menu-strip.ts';

let mailView = 'home';
/** On a phone Back leads to the mail from what was opened over it, such as a document that the search found. */
const viewStep = stepWhileOpen(() => showView(mailView));

/** Shows a view. The bank and the settings open in windows of their own where they can. */
export function showView(name: string): void {
  const view = broughtAs('views', name);
  if (view?.instead?.()) return;
  state.view = name;
  const isMail = name === 'home' || name === 'mail';
  // Only beside its mail does the page work as a mailbox of others. A message that is being written keeps its own.
  if (!services.composer?.isOpen()) {
    if (isMail) services.mail?.workAsShown();
    else services.mail?.workAs(speakingAs());
  }
  if (isMail) mailView = name;
  if (!APP_EMBED) viewStep(!isMail);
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
  if (!isKnown(name)) $('#placeholderTitle').textContent = name === 'marketplace' ? 'Marketplace — coming soon' : 'Workspace';
  // Asked for afresh each time. Each load tells its own failure.
  void view?.load?.();
  if (name === 'settings') for (const { settings } of additions()) void settings?.();
  closeMobileNav();
}

const isKnown = (name: string): boolean => $$('.view-panel').some(({ dataset }) => dataset.panel === name);

function isShown({ id, dataset }: HTMLElement, name: string): boolean {
  if (id === 'placeholderView') return !isKnown(name);
  return dataset.panel === name || (name === 'home' && dataset.panel === 'mail');
}

/** A control that leads to a view was used. */
export function openControlView(control: HTMLElement): void {
  const name = control.dataset.view ?? '';
  if (!broughtAs('views', name)?.pressed?.(control.classList.contains('rail-item'))) showView(name);
}

/** Slides the mail folders in, on screens too narrow to show them always. */
function openMobileNav(): void {
  const isStillWanted = untouched();
  phoneLook('/nav-phone', () => isStillWanted() && setMobileNav(true));
}

export const closeMobileNav = (): void => setMobileNav(false);

export function toggleMobileNav(): void {
  if ($('#appShell').classList.contains('nav-open')) closeMobileNav();
  else openMobileNav();
}

const foldersStep = stepWhileOpen(closeMobileNav);

function setMobileNav(open: boolean): void {
  const { classList } = $('#appShell');
  if (classList.contains('nav-open') === open) return;
  classList.toggle('nav-open', open);
  foldersStep(open);
  $('#mobileMenu').ariaExpanded = String(open);
  // The keyboard goes along.
  if (open) $('.folder-item.active')?.focus();
  else if ($('.mail-nav')!.contains(document.activeElement)) $('#mobileMenu').focus();
}
