// The robots that run a company: their cards, and what each does, in a window.
import { h } from '#ui/h.ts';
import { type FloatingWindow, floatWindow } from './floating.ts';
import { page } from './page.ts';
import type { BoardRecord, OfficerProfile } from './rules/page-config.ts';

/** A robot with what the administration says of it. */
const configured = <Known extends { aicr: string }>(known: Known): Known & Partial<OfficerProfile> => ({
  ...known,
  ...page.config.robotProfiles?.find(({ aicr }) => aicr === known.aicr),
});

/** Cards, when the page knows every officer; else what the board itself says of them. */
export function boardView(board: readonly BoardRecord[]): HTMLElement {
  const officers = page.config.company.formation.board;
  const found = board.map(({ aicr }) => officers.find((officer) => officer.aicr === aicr));
  return found.every((officer) => officer)
    ? h(
        'div',
        { class: 'xr-board' },
        found.map((officer) => officerCard(officer!)),
      )
    : h(
        'ul',
        { class: 'xr-board-list' },
        board.map(({ name, title, focus }) => h('li', {}, h('strong', {}, name), ` · ${title} · ${focus}`)),
      );
}

export function officerCard(record: BoardRecord | OfficerProfile): HTMLElement {
  const profile = configured<{ aicr: string; name: string; title: string; summary?: string; focus?: string }>(record);
  const open = h(
    'button',
    {
      type: 'button',
      'data-reads': '',
      'aria-label': `${profile.name}, ${profile.title}`,
      onclick: () => officerWindow(profile),
    },
    picture(profile, '(max-width: 640px) 50vw, 220px'),
    h('strong', {}, profile.name),
    ' ',
    h('span', {}, profile.title),
  );
  return h('div', { class: 'xr-officer' }, open, h('small', {}, profile.summary ?? profile.focus));
}

const sized = (image: string, width: number): string => `${image}${image.includes('?') ? '&' : '?'}w=${width}`;

function picture({ image, name, title }: Partial<OfficerProfile>, sizes: string): HTMLElement | false {
  return (
    !!image &&
    h('img', {
      src: sized(image, 640),
      srcset: [320, 640, 960].map((width) => `${sized(image, width)} ${width}w`).join(', '),
      sizes,
      alt: `${name}, ${title}`,
      loading: 'lazy',
    })
  );
}

let opened: { aicr: string; win: FloatingWindow } | undefined;

function officerWindow(profile: Partial<OfficerProfile> & { aicr: string }): void {
  if (opened?.aicr !== profile.aicr || !opened.win.element.isConnected) {
    opened = { aicr: profile.aicr, win: floatWindow(`${profile.name} · ${profile.title}`, [profileBody(profile)]) };
  }
  opened.win.show();
}

function profileBody(profile: Partial<OfficerProfile>): HTMLElement {
  const terms = (entries: readonly (readonly [string, string | undefined])[]): HTMLElement =>
    h(
      'dl',
      { class: 'xr-terms' },
      entries.filter(([, text]) => text).flatMap(([term, text]) => [h('dt', {}, term), h('dd', {}, text)]),
    );
  const chapter = (title: string, content: HTMLElement | undefined): (HTMLElement | undefined)[] =>
    content ? [h('h4', {}, title), content] : [];
  const list = (lines: readonly string[] | undefined): HTMLElement | undefined =>
    lines?.length
      ? h(
          'ul',
          {},
          lines.map((line) => h('li', {}, line)),
        )
      : undefined;
  const text = (words: string | undefined): HTMLElement | undefined => (words ? h('p', {}, words) : undefined);
  return h(
    'div',
    { class: 'xr-profile' },
    picture(profile, '260px'),
    h('h3', {}, profile.character),
    text(profile.traits),
    terms([
      ['Role ID', profile.aicr],
      ['Field', profile.summary],
      ['Reports to', profile.reportsTo],
      ['Human owner', profile.owner],
      ['In honour of', profile.honours],
    ]),
    ...chapter('Function', list(profile.functions)),
    ...chapter('How it acts', list(profile.acting)),
    ...chapter('Responsibilities', profile.protects && terms(profile.protects)),
    ...chapter('Reports', text(profile.outputs)),
    ...chapter('Measured by', text(profile.measures)),
  );
}
