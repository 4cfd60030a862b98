// The controls of the client's own frame: top bar, rail, places, search, settings.
import { textSize } from '#page/device/text-size.ts';
import { $$ } from '#page/dom.ts';
import { guardAgainstAutofill, isAutofilled } from '#page/forms/autofill-guard.ts';
import { closeMainClient, closeOwnWindow, markOwnClose } from '#page/own-windows/leave.ts';
import { APP_EMBED } from '#page/page-flags.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { arrowControls } from '#ui/arrow-rows.ts';
import { beginIn } from '#ui/begin-in.ts';
import { menuUnderButton } from '#ui/menu-under-button.ts';
import { $ } from '../dom.ts';
import { openAdmin, openAdministration, openBusinessCommand, openProductAdministration } from '../own-windows/administration.ts';
import { goToPage } from '../start/line-gone.ts';
import { openLoginWindow } from '../start/session.ts';
import { changeTextSize, showTextSize } from './text-size.ts';
import { closeMobileNav, openControlView, showView, toggleMobileNav } from './views.ts';

const landWindow = () => import('../own-windows/land-window.ts');
const globalSearch = onFirstUse(() => import('./global-search.ts'));

export const SHELL: readonly WiringRow[] = [
  // Top bar
  click('#mainClientClose', closeMainClient),
  click('#adminWord', openAdministration),
  click('#headerLogin', (event) => {
    event.preventDefault();
    openLoginWindow();
  }),

  // Views and places
  click('#skipToView', skipToView),
  click('#mobileMenu', toggleMobileNav),
  click('#mobileScrim', closeMobileNav),
  click('[data-view]', (_, control) => openControlView(control)),
  // Whoever walks the rail by keys stays on it.
  click('[data-view="zunt"]', (event) => (event as MouseEvent).detail > 0 && beginIn($('#zuntCommandForm'), 'textarea')),
  click('[data-external-url]', (_, { dataset }) => window.open(dataset.externalUrl, '_blank', 'noopener,noreferrer')),
  click('[data-icon-link]', async (_, { dataset, title }) => (await landWindow()).openIconLink(dataset.iconLink!, title)),
  click('#landingHome', async (event) => {
    event.preventDefault();
    (await landWindow()).openLandWindow();
  }),
  { control: '#placesMenu', event: 'wired', action: (_, menu) => menuUnderButton(menu) },
  click('.place', () => $('#placesMenu').hidePopover()),
  click('#landWindowClose', () => $('#landWindow').close()),
  click('#contractsLauncher', async () => (await landWindow()).openContractsWindow()),
  click('#cardSuiteLauncher', async () => (await import('../own-windows/card-window.ts')).openCardWindow()),
  click('#adminLauncher', openAdministration),
  click('#productAdminLauncher', openProductAdministration),
  click('#bondTeamLauncher', () => openAdmin('bond')),
  click('#businessCommandLauncher', openBusinessCommand),
  click('#letterCreatorLauncher', () => goToPage('/office')),
  {
    control: '#letterCreatorLauncher',
    event: 'wired',
    // In a window on the desk the office is around it already.
    action(_, office) {
      office.hidden = window !== window.top;
    },
  },
  click('[aria-controls="connectToolsPanel"]', async () => (await import('./connect-tools.ts')).toggleConnectTools()),
  click('#ownHallLauncher', () => goToPage('/my-hall')),

  // Settings
  { control: '#securityClose', event: 'wired', action: (_, control) => markOwnClose(control) },
  click('#securityClose', () => (APP_EMBED === 'settings' ? closeOwnWindow() : showView('mail'))),

  // Search
  click('#globalSearchClear', () => {
    void endSearch();
    $('#globalSearch').focus();
  }),
  { control: '#globalSearch', event: 'wired', action: () => guardAgainstAutofill($('#globalSearch')) },
  { control: '#globalSearch', event: 'input', action: searchTyped },
  {
    control: '#globalSearch',
    event: 'keydown',
    async action(event) {
      const { value } = $('#globalSearch');
      const { key } = event as KeyboardEvent;
      if (key === 'Escape') void endSearch();
      if (!['Enter', 'ArrowDown'].includes(key) || !value.trim()) return;
      event.preventDefault();
      if (key === 'Enter') void search(value);
      else (await globalSearch()).enterRows();
    },
  },

  // Text size
  click('#textSmaller', () => changeTextSize(textSize - 0.1)),
  click('#textLarger', () => changeTextSize(textSize + 0.1)),
  click('#textSizeValue', () => changeTextSize(1)),
  { control: '#textSizeValue', event: 'wired', action: showTextSize },
];

/** Gives the focus to the first row of the view, else to its first control. */
function skipToView(): void {
  const view = $$('.view-panel.active').at(-1);
  const first = view?.querySelector<HTMLElement>('.row[tabindex="0"]') ?? view?.querySelector<HTMLElement>('button, a[href], input');
  first?.focus();
}

/** A browser that fills the field by itself must not start a search. */
function searchTyped(event: Event): void {
  const field = $('#globalSearch');
  if (!(event instanceof InputEvent) && isAutofilled(field)) field.value = '';
  else void search(field.value);
}

/** Without words there is nothing to end. */
export async function endSearch(): Promise<void> {
  if ($('#globalSearch').value) (await globalSearch()).endSearch();
}

async function search(words: string): Promise<void> {
  (await globalSearch()).renderGlobalSearch(words);
}

/** One Tab to the rail, arrows through it. */
export const bindRail = (): void => arrowControls($('.rail')!, 'button:not([hidden])')();
