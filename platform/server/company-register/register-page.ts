// The register page as it leaves the server: its tabs, and what it is told.
import type { RegisterPageConfig } from '#company-register/rules/page-config.ts';
import { avatarTone, initials } from '#page/rules/initials.ts';
import { signedIn } from '../base/people/sessions.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { escapeText, page } from '../base/site/pages.ts';
import { papersOf } from '../companies/papers.ts';
import { emptyState } from '../companies/state.ts';
import { LAUNCH } from '../green-certificates/launch.ts';
import { GREEN_SETTINGS } from '../green-certificates/settings.ts';
import { INVITATION } from './artwork/invitation.ts';
import { CERTIFICATES } from './artwork/routes.ts';
import { draftOwner } from './drafts.ts';
import { EXAMPLE_APPLICATION, EXAMPLE_COMPANY, EXAMPLE_GREEN, EXAMPLE_GREEN_APPLICATION, EXAMPLE_PORTFOLIO, SHEETS } from './examples.ts';
import { PLATFORM } from './platform-text.ts';
import { ACCOUNTANT, AUDITORS, OFFICER_PROFILES } from './robots.ts';
import { SLIDES } from './slides.ts';

const TABS: RegisterPageConfig['tabs'] = [
  ['plc', 'Form a PLC'],
  ['reform', 'Reform into a PLC'],
  ['green', 'Green certificate'],
  ['asset', 'Asset'],
  ['bond', 'Bond'],
  ['commodity', 'Commodity'],
  ['future', 'Future'],
  ['cd', 'CD'],
  ['crypto', 'Crypto'],
  ['portfolio', 'Portfolio'],
];

function tabStrip(chosen: string): string {
  const buttons = TABS.map(([key, label]) => {
    const isChosen = key === chosen;
    return `<button type="button" role="tab" id="tab-${key}" aria-controls="pane-${key}" data-tab="${key}" aria-selected="${isChosen}" tabindex="${isChosen ? 0 : -1}">${escapeText(label)}</button>`;
  });
  const panes = TABS.map(
    ([key]) =>
      `<div class="xr-pane" role="tabpanel" id="pane-${key}" aria-labelledby="tab-${key}" data-pane="${key}"${key === chosen ? '' : ' hidden'}></div>`,
  );
  return `<nav aria-label="Registers"><div id="xrTabs" class="tabs" role="tablist">${buttons.join('')}</div></nav>\n<main>${panes.join('')}</main>`;
}

export function registerPage(asked: Asked, platform: Platform): Promise<Response> {
  const member = signedIn(asked, platform, 'member');
  const wanted = asked.req.query('tab');
  const tab = TABS.find(([key]) => key === wanted)?.[0] ?? TABS[0]![0];
  const config: RegisterPageConfig = {
    tab,
    tabs: TABS,
    signedIn: !!member,
    draftOwner: member ? draftOwner(member.id) : '',
    demo: {
      plc: EXAMPLE_APPLICATION,
      reform: EXAMPLE_COMPANY,
      green: EXAMPLE_GREEN,
      greenApplication: EXAMPLE_GREEN_APPLICATION,
      portfolio: EXAMPLE_PORTFOLIO,
    },
    green: GREEN_SETTINGS,
    launch: { ...LAUNCH, slides: SLIDES },
    sheets: SHEETS,
    ...CERTIFICATES,
    company: { ...emptyState(), templates: papersOf() },
    robotProfiles: OFFICER_PROFILES,
    books: {
      team: { accountant: ACCOUNTANT, auditors: AUDITORS },
      reports: [
        ['corporate', 'Corporate report'],
        ['management', 'Management report'],
        ['audit', 'Audit report'],
      ],
    },
    platform: PLATFORM,
    invitation: INVITATION,
    cardPayment: '/example-card-provider',
  };
  const json = JSON.stringify(config).replaceAll('<', '\\u003c');
  return page(asked, platform, 'company-register', {
    words: {
      person: member?.name ?? '',
      initials: initials(member?.name),
      tone: avatarTone(member?.name ?? ''),
      here: member ? 'member' : 'visitor',
    },
    part: `${tabStrip(tab)}\n<script type="application/json" id="xrConfig">${json}</script>`,
  });
}
