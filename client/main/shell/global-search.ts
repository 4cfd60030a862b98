// One field searches what every subsystem of the page offers.
import { additions, type SearchRow } from '#page/add-to-page.ts';
import { askedForView } from '#page/asking/zunt-draft.ts';
import { withoutTurns } from '#page/drawing/format.ts';
import { speakingAs } from '#page/people/person.ts';
import { MOST_FOUND } from '#page/rules/search-match.ts';
import { services } from '#page/services.ts';
import { pause } from '#page/waiting/pause.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { arrowRows } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { $ } from '../dom.ts';
import { showView } from './views.ts';

const LONGEST_CONTEXT = 6000;

interface Match extends SearchRow {
  type: string;
  symbol: IconName;
}

/** So many rows of what is at hand each source has for sure. */
const SURE = 2;

/** Who goes on typing asks for the whole words once. */
const PAUSE_MS = 180;

let running: AbortController | undefined;
const resultsStep = stepWhileOpen(endSearch);

const ROWS = '.search-row, .search-suggest';
const keepReachable = arrowRows($('#globalSearchResults'), ROWS);

for (const turn of ['pointerdown', 'focusin']) document.addEventListener(turn, makeWay);
addEventListener('blur', makeWay);
for (const news of ['record-saved', 'mail-changed'] as const) hearOtherWindows(news, searchAgain);
$('#globalSearchResults').addEventListener('keydown', leaveRows, { capture: true });

/** The results stay until the words go. While somebody works elsewhere they fold into the field, off the list under them. */
function makeWay({ target }: Event): void {
  const searching = target instanceof Node && $('.global-search')!.contains(target);
  $('#globalSearchResults').classList.toggle('folded', !searching);
}

/** Another window saved something that the words may be about. */
function searchAgain(): void {
  const { value } = $('#globalSearch');
  const isInRows = $('#globalSearchResults').contains(document.activeElement);
  if (value.trim() && !isInRows) void renderGlobalSearch(value);
}

/** From the field the down arrow leads into the rows, and from the first row back. */
export const enterRows = (): void => $('#globalSearchResults').querySelector<HTMLElement>(ROWS)?.focus();

function leaveRows(event: KeyboardEvent): void {
  const isFirst = event.target === $('#globalSearchResults').querySelector(ROWS);
  if (event.key !== 'Escape' && !(event.key === 'ArrowUp' && isFirst)) return;
  event.preventDefault();
  event.stopPropagation();
  if (event.key === 'Escape') endSearch();
  $('#globalSearch').focus();
}

/** The words go from the field, and the mail list is whole again. */
export function endSearch(): void {
  $('#globalSearch').value = '';
  void renderGlobalSearch('');
}

/** Searches while somebody types. Only the newest search draws. */
export async function renderGlobalSearch(query: string): Promise<void> {
  running?.abort();
  running = new AbortController();
  const { signal } = running;
  for (const { search } of additions()) search?.typed?.(query);
  const panel = $('#globalSearchResults');
  panel.hidden = !query.trim();
  resultsStep(!panel.hidden);
  if (panel.hidden) {
    panel.replaceChildren();
    return;
  }
  const searching = status('Searching authorised mail, contacts, people and documents…');
  // Earlier rows stay below until there are new ones: the panel must not jump with each key.
  if (panel.firstElementChild) panel.firstElementChild.replaceWith(searching);
  else panel.append(searching);
  await pause(PAUSE_MS);
  if (signal.aborted) return;
  const profile = speakingAs();
  const matches = await allMatches(query, profile, signal);
  if (signal.aborted) return;
  // The mailbox changed meanwhile: what is still in the field is looked for there.
  if (profile !== speakingAs()) await renderGlobalSearch(query);
  else drawMatches(query, matches);
}

const status = (words: string): HTMLElement => h('p', { class: 'search-state', role: 'status' }, words);

/** The rows of every source, which go on meaning the mailbox `profile`. A source that cannot be had gives none. */
async function allMatches(query: string, profile: string, signal: AbortSignal): Promise<Match[]> {
  const sources = additions().flatMap(({ search }) => search ?? []);
  const found = await Promise.all(
    sources.map(async ({ type, symbol, find }) => {
      const rows = await Promise.resolve(find(query, profile, signal)).catch(() => []);
      return rows.map((row) => ({ ...row, type, symbol }));
    }),
  );
  const matches = found.flat();
  const isNear = ({ further }: Match): boolean => !further;
  const all = [...matches.filter(isNear), ...matches.filter(({ further }) => further)];
  // A full mailbox leaves room for the person of that name.
  const sure = found.flatMap((rows) => rows.filter(isNear).slice(0, SURE));
  const kept = [...new Set([...sure, ...all])].slice(0, MOST_FOUND);
  return all.filter((row) => kept.includes(row));
}

function drawMatches(query: string, matches: readonly Match[]): void {
  const count = matches.length === 1 ? '1 result' : `${matches.length} results`;
  const suggest = h('button', {
    class: 'search-suggest',
    type: 'button',
    tabindex: -1,
    onclick: () => void askZuntForSearch(query, matches),
  });
  suggest.append(icon('i-sparkles'), 'Ask Z.U.N.T for a secure suggestion');
  $('#globalSearchResults').replaceChildren(
    h(
      'header',
      { class: 'search-head', role: 'status' },
      h('strong', {}, matches.length ? count : 'No exact matches'),
      h('small', {}, 'Authorised workspace data'),
    ),
    ...matches.map(matchRow),
    ...(services.composer ? [suggest] : []),
  );
  keepReachable();
}

function matchRow({ type, symbol, title, detail, open }: Match): HTMLButtonElement {
  const press = (): void => {
    // It has led somewhere.
    endSearch();
    void open();
  };
  return h(
    'button',
    { class: 'search-row', type: 'button', tabindex: -1, onclick: press },
    icon(symbol),
    h('span', {}, h('strong', { dir: 'auto' }, withoutTurns(title)), h('small', { dir: 'auto' }, withoutTurns(detail) || type)),
    h('em', {}, type),
  );
}

/** Hands the words and the rows to the assistant, which answers in its own view. */
async function askZuntForSearch(query: string, matches: readonly Match[]): Promise<void> {
  const panel = $('#globalSearchResults');
  const waiting = status('Z.U.N.T is preparing a secure suggestion…');
  panel.replaceChildren(waiting);
  const context = JSON.stringify(matches.map(({ type, title, detail }) => ({ type, title, detail }))).slice(0, LONGEST_CONTEXT);
  const prompt = `Help me find authorised records related to: ${query}. Suggest the most useful next action without inventing records.`;
  const isNewest = askedForView();
  try {
    const { text = '' } = (await services.composer?.requestZuntDraft('search', prompt, context)) ?? {};
    const isShown = isNewest();
    if (isShown) {
      $('#zuntResult').textContent = text;
      $('#zuntResult').hidden = false;
    }
    // Other words were looked for since.
    if (!waiting.isConnected) return;
    // Whoever works elsewhere by now stays there, and finds it where they asked.
    if (!isShown || panel.matches('.folded')) {
      waiting.textContent = text;
      return;
    }
    showView('zunt');
    panel.hidden = true;
  } catch (failure) {
    if (waiting.isConnected) panel.replaceChildren(status((failure as Error).message));
  }
}
