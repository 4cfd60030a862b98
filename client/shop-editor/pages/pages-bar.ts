// The shop's pages: opened, named, connected and taken away from the bar above the page.
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { wheelSideways } from '#ui/wheel-sideways.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { centre } from '../properties/looks-chooser.ts';
import { api, doOnce, write } from '../request.ts';
import type { ShopEditorState, ShopPageEntry } from '../rules/answers.ts';
import { FRONT_PAGE } from '../rules/content.ts';
import { takePage } from '../saving/page-record.ts';
import { changed, dropSaves, isSettled, saved } from '../saving/saving.ts';
import { takeUnsaved } from '../saving/unsaved.ts';
import { drawStatus, say, show } from '../status.ts';
import { shopAddress, state } from '../working-record.ts';
import { isWriting, writeInPlace } from '../written-in-place.ts';

const ARMED_MS = 5000;

/** The page whose removal waits for its second press. */
let removing = '';
let disarming: ReturnType<typeof setTimeout> | undefined;

const complain = (failure: unknown): void => say((failure as Error).message, true);
const addressOf = ({ slug }: ShopPageEntry): string => `/pages/${encodeURIComponent(slug)}`;

type PagesAnswer = Pick<ShopEditorState, 'pages'>;
const takePages = ({ pages = [] }: PagesAnswer): void => {
  state.pages = pages;
};

const small = (sign: string, title: string, label: string, press: () => void, className = ''): HTMLElement =>
  h('button', { class: `pe-small ${className}`.trim(), type: 'button', title, 'aria-label': label, onclick: press }, sign);

function pageChip(entry: ShopPageEntry): HTMLElement {
  const isOpen = entry.slug === state.pageSlug;
  const press = (): void => void openPage(entry.slug);
  return h(
    'button',
    { class: isOpen ? 'is-on' : '', type: 'button', title: entry.name, 'aria-current': isOpen && 'page', onclick: press },
    entry.name,
  );
}

/** What can be done with the open page. */
function ownControls(entry: ShopPageEntry): HTMLElement[] {
  const isArmed = removing === entry.slug;
  return [
    h(
      'button',
      {
        class: entry.extra ? '' : 'is-on',
        type: 'button',
        title: entry.extra ? 'Connect page' : 'Disconnect page',
        'aria-pressed': String(!entry.extra),
        onclick: () => void markPage(entry),
      },
      entry.extra ? 'Extra' : 'Connected',
    ),
    small('✎', 'Rename', `Rename ${entry.name}`, () => namePage(entry)),
    isArmed
      ? h('button', { class: 'is-over', type: 'button', title: 'Take away', onclick: () => void removePage(entry) }, 'Take this page away?')
      : small('×', 'Take away', `Take ${entry.name} away`, () => void removePage(entry)),
  ];
}

async function copyAddress(): Promise<void> {
  const address = location.origin + shopAddress(state.pageSlug);
  try {
    await navigator.clipboard.writeText(address);
    say('Address copied');
  } catch {
    say(address);
  }
}

/** The open page comes into sight once, then the row stays where it was scrolled to. */
let shownPage: string | undefined;

function drawPages(): void {
  if (isWriting($('#pePages'))) return;
  const open = state.pages.find(({ slug }) => slug === state.pageSlug);
  const connected = state.pages.filter(({ extra }) => !extra);
  const mark = (): HTMLElement => h('span', { 'aria-hidden': 'true' }, '›');
  $('#pePages').replaceChildren(
    pageChip(FRONT_PAGE),
    ...connected.flatMap((entry) => [mark(), pageChip(entry)]),
    ...state.pages.filter(({ extra }) => extra).map(pageChip),
    ...(open ? ownControls(open) : []),
    ...(state.pages.length < config.maxPages ? [small('+', 'New page', 'New page', () => namePage())] : []),
    h('span', { class: 'pe-address', title: 'This page’s address' }, shopAddress(state.pageSlug)),
    h(
      'button',
      { class: 'pe-small', type: 'button', title: 'Copy the address', 'aria-label': 'Copy', onclick: () => void copyAddress() },
      icon('i-copy'),
    ),
  );
  if (shownPage !== state.pageSlug) centre($('#pePages'));
  shownPage = state.pageSlug;
}

function disarm(): void {
  clearTimeout(disarming);
  removing = '';
}

let opened = 0;
/** The page that was pressed last, until it is there. */
let opening: Promise<void> | undefined;

function openPage(slug: string): Promise<void> {
  const mine = showPage(slug).finally(() => {
    if (opening === mine) opening = undefined;
  });
  opening = mine;
  return mine;
}

/** Opens another page, once everything on this one is saved. */
async function showPage(slug: string): Promise<void> {
  opened += 1;
  const wanted = opened;
  if (slug === state.pageSlug) return;
  const isThere = stillThere();
  const { name } = [FRONT_PAGE, ...state.pages].find((page) => page.slug === slug) ?? { name: 'the page' };
  if (!isSettled()) show(`Opening “${name}”…`);
  const isSaved = await saved();
  // Another page may have been pressed meanwhile: the last one counts.
  if (wanted !== opened) return;
  // Under whoever writes on, the next words would be lost.
  if (!isThere()) return say(`You went on working here, so “${name}” was not opened`);
  if (!isSaved) return;
  disarm();
  const stage = $('#peStage');
  stage.classList.add('zunt-loading');
  // Nothing is changed on a page that is about to go.
  $('#pe').inert = true;
  try {
    const answer = await api<ShopEditorState>('GET', undefined, `?${new URLSearchParams({ ...(slug && { page: slug }), only: 'page' })}`);
    state.pageSlug = slug;
    const address = new URL(location.href);
    if (slug) address.searchParams.set('page', slug);
    else address.searchParams.delete('page');
    history.replaceState(history.state, '', address);
    takePage(answer);
    const wasUnsaved = takeUnsaved();
    hub.offerUndo?.();
    $('#peAiText').value = state.page.instruction ?? '';
    hub.draw?.();
    drawStatus();
    if (wasUnsaved) changed();
    stage.scrollTo({ top: 0 });
    void hub.drawCovers?.();
  } catch (failure) {
    complain(failure);
  } finally {
    $('#pe').inert = false;
    stage.classList.remove('zunt-loading');
    drawPages();
    if (isThere()) $('#pePages').querySelector<HTMLElement>('[aria-current]')?.focus({ preventScroll: true });
  }
}

/** Names a page in place, or makes a new one. */
function namePage(entry?: ShopPageEntry): void {
  const name = h('input', {
    class: 'input',
    type: 'text',
    maxlength: 60,
    placeholder: 'Page',
    'aria-label': entry ? `Rename ${entry.name}` : 'New page',
    value: entry?.name,
  });
  writeInPlace(name, {
    async done(written = '') {
      const wanted = written.trim();
      const isThere = stillThere();
      try {
        if (wanted && wanted !== entry?.name) {
          const answer = await (entry
            ? write<PagesAnswer & { made?: ShopPageEntry }>('PUT', { name: wanted }, addressOf(entry))
            : doOnce<PagesAnswer & { made?: ShopPageEntry }>({ name: wanted }, '/pages', wanted));
          takePages(answer);
          // Whoever writes on the open page meanwhile finds the new one in the bar.
          if (answer.made && isThere()) {
            await openPage(answer.made.slug);
            if (state.pageSlug === answer.made.slug) return;
          }
        }
      } catch (failure) {
        complain(failure);
      }
      drawPages();
    },
  });
  $('#pePages').replaceChildren(name);
  name.focus();
  name.select();
}

/** Makes a page stand on its own, or connects it again. */
async function markPage(entry: ShopPageEntry): Promise<void> {
  goOnAt(() => $('#pePages').querySelector('[aria-pressed]'));
  try {
    takePages(await write<PagesAnswer>('PUT', { extra: !entry.extra }, addressOf(entry)));
    drawPages();
    hub.draw?.();
  } catch (failure) {
    complain(failure);
  }
}

async function removePage(entry: ShopPageEntry): Promise<void> {
  if (removing !== entry.slug) {
    goOnAt(() => $('#pePages').querySelector('.is-over'));
    disarm();
    removing = entry.slug;
    disarming = setTimeout(() => {
      disarm();
      // On a phone the question stood there alone, and the row has lost its place.
      shownPage = undefined;
      drawPages();
    }, ARMED_MS);
    drawPages();
    return;
  }
  disarm();
  await saved();
  say(`Taking “${entry.name}” away…`);
  try {
    takePages(await write<PagesAnswer>('DELETE', undefined, addressOf(entry)));
    // Who has gone on to another page stays there, with what they write.
    await opening;
    if (entry.slug !== state.pageSlug) return drawPages();
    dropSaves();
    await openPage('');
  } catch (failure) {
    complain(failure);
    drawPages();
  }
}

export function bindPages(): void {
  hub.drawPages = drawPages;
  for (const strip of [$('#pePages'), $('#peTools')]) wheelSideways(strip);
}
