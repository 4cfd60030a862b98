// The web in a window: asked in one's own words, answered above the results, and read in the window itself. Each step has an entry of its
// own in the history, which says in its address what it shows.
import { ApiError, askServer } from '#page/asking/ask-server.ts';
import { ownerOfPage } from '#page/asking/page-owner.ts';
import { announceFound } from '#page/drawing/announce.ts';
import { beginIn } from '#ui/begin-in.ts';
import { h } from '#ui/h.ts';
import { isPlainPress } from '#ui/is-plain-press.ts';
import { newest } from '#ui/newest.ts';
import { mayTakeKeyboard } from '#windows/keyboard/writing-on.ts';
import { $ } from './dom.ts';
import { answerPieces, hostOf, isReadHere, webAddress } from './rules/addresses.ts';
import type { AiSearchAnswer, AiSearchPage, AiSearchResult, AiSearchResults } from './rules/records.ts';

interface Step {
  /** The search. */
  q?: string;
  /** The page that is read. */
  open?: string;
}

const showings = newest();
let position = 0;
let furthest = 0;

const shownStep = (): Step => {
  const query = new URLSearchParams(location.search);
  return { q: query.get('q') ?? '', open: query.get('open') ?? '' };
};
interface Entry {
  i?: number;
  /** Who searched. */
  of?: string;
}
const entry = (): Entry => (history.state as Entry | null) ?? {};
const entryNumber = (): number => Number(entry().i) || 0;

function addressOf(step: Step): URL {
  const address = new URL(location.href);
  for (const key of ['q', 'open'] as const) {
    if (step[key]) address.searchParams.set(key, step[key]);
    else address.searchParams.delete(key);
  }
  return address;
}

/** Where somebody else has signed in since then, a tab that stayed open shows nothing of what was searched in it. */
function forgetOthers(): void {
  const { of } = entry();
  if (of && of !== ownerOfPage('member')) history.replaceState({ i: entryNumber() }, '', addressOf({}));
}

function ask<Answer>(path: string, query: Record<string, string>, signal?: AbortSignal): Promise<Answer> {
  const otherwise = 'The search did not answer. Try again.';
  return askServer<Answer>(`/api/ai-search${path}?${new URLSearchParams(query)}`, { otherwise, signal }).catch((failure) => {
    throw failure instanceof ApiError ? failure : new Error(otherwise);
  });
}

const waits = (): HTMLElement => h('div', { class: 'bs-waits', role: 'status', 'aria-label': 'Loading' }, h('i'), h('i'), h('i'));
function fill(...content: Node[]): void {
  $('#bsMain').replaceChildren(...content);
  $('#bsMain').scrollTop = 0;
}
const sayWhy = (failure: unknown): HTMLElement => h('p', { class: 'bs-why', role: 'alert' }, (failure as Error).message);

/** Inside the window where that can be, else in a tab of its own. */
const link = (address: string, properties: { class?: string; title?: string }, ...inside: (Node | string)[]): HTMLElement =>
  h(
    'a',
    {
      href: address,
      ...properties,
      ...(isReadHere(address) ? { 'data-open-here': '' } : { target: '_blank', rel: 'noopener noreferrer' }),
    },
    inside,
  );

function row({ url, title, snippet }: AiSearchResult): HTMLElement {
  const words = [h('span', { class: 'bs-host' }, hostOf(url)), h('strong', {}, title || url)];
  if (snippet) words.push(h('span', { class: 'bs-snippet' }, snippet));
  const address = webAddress(url);
  return h('li', {}, address ? link(address, { class: 'bs-row' }, ...words) : h('span', { class: 'bs-row' }, words));
}

async function showResults(q: string): Promise<void> {
  const isWanted = showings();
  fill(waits());
  try {
    const { results = [] } = await ask<Partial<AiSearchResults>>('', { q });
    if (!isWanted()) return;
    announceFound(q, results.length);
    const answer = h('section', { class: 'bs-answer', 'aria-label': 'Z.U.N.T answer' }, h('h2', {}, 'Z.U.N.T'), waits());
    const none = h('p', { class: 'bs-why' }, 'Nothing found.');
    fill(h('div', { class: 'bs-inner' }, answer, results.length > 0 ? h('ol', { class: 'bs-results' }, results.map(row)) : none));
    await showAnswer(q, results, answer, isWanted);
  } catch (failure) {
    if (isWanted()) fill(sayWhy(failure));
  }
}

/** It has to be written first, which takes its time: asked a second time meanwhile, as other readings are, it would be written twice. */
const WRITTEN_WITHIN_MS = 60_000;

async function showAnswer(q: string, results: readonly AiSearchResult[], block: HTMLElement, isWanted: () => boolean): Promise<void> {
  const written = ask<Partial<AiSearchAnswer>>('/answer', { q }, AbortSignal.timeout(WRITTEN_WITHIN_MS));
  const { answer = '' } = await written.catch(() => ({ answer: '' }));
  if (!isWanted()) return;
  if (!answer) return block.remove();
  const pieces = answerPieces(answer, results).map((piece) =>
    typeof piece === 'string' ? piece : h('sup', {}, link(piece.address, { title: piece.title }, piece.mark)),
  );
  block.lastElementChild!.replaceWith(h('p', {}, pieces));
}

async function showPage(url: string): Promise<void> {
  const isWanted = showings();
  const address = webAddress(url);
  const outside = address
    ? h('a', { class: 'bs-open', href: address, target: '_blank', rel: 'noopener noreferrer' }, 'Open the page ↗')
    : '';
  fill(waits());
  try {
    const page = await ask<AiSearchPage>('/page', { url });
    if (!isWanted()) return;
    const host = hostOf(page.url || url);
    const paragraphs = page.paragraphs.map((words) => h('p', {}, words));
    fill(
      h(
        'article',
        { class: 'bs-inner bs-page' },
        h('p', { class: 'bs-host' }, host, ' · ', outside),
        h('h1', {}, page.headline || host),
        paragraphs,
      ),
    );
  } catch (failure) {
    if (isWanted()) fill(sayWhy(failure), h('p', { class: 'bs-why' }, outside));
  }
}

function render({ q = '', open = '' }: Step): void {
  $('#bsQuery').value = q;
  $('#bsBack').disabled = position <= 0;
  $('#bsForward').disabled = position >= furthest;
  document.title = q ? `${q} · AI Search` : 'AI Search';
  if (open) void showPage(open);
  else if (q) void showResults(q);
  else {
    showings();
    fill(h('p', { class: 'bs-welcome' }, 'Ask the web in your own words.'));
    if (mayTakeKeyboard()) beginIn($('#bsForm'));
  }
}

function go(step: Step): void {
  position += 1;
  furthest = position;
  history.pushState({ i: position, of: ownerOfPage('member') }, '', addressOf(step));
  render(step);
}

const tellHost = (type: 'stepped' | 'done'): void => parent.postMessage({ source: 'zunt-window', type }, location.origin);

function close(): void {
  if (window.zuntLeaveWindow) window.zuntLeaveWindow('/office');
  else window.close();
}

export function installSearchWindow(): void {
  forgetOthers();
  position = furthest = entryNumber();
  history.replaceState({ of: ownerOfPage('member'), ...entry(), i: position }, '');
  render(shownStep());
  if (!$('#bsQuery').value && mayTakeKeyboard()) $('#bsQuery').focus();
  // Its button on the desk leads back to it: for another search, to half-typed words, or to the page that is read.
  document.addEventListener('zunt:asked-again', () => {
    const { q, open } = shownStep();
    if (!open && $('#bsQuery').value === q && mayTakeKeyboard()) beginIn($('#bsForm'));
  });

  $('#bsForm').addEventListener('submit', (event) => {
    event.preventDefault();
    const q = $('#bsQuery').value.trim();
    if (!q) return;
    // Whoever has searched reads on, and a phone's keyboard leaves the results free.
    $('#bsMain').focus();
    go({ q });
  });
  $('#bsMain').addEventListener('click', (press) => {
    const opened = (press.target as Element).closest<HTMLAnchorElement>('[data-open-here]');
    if (!opened || !isPlainPress(press)) return;
    press.preventDefault();
    go({ q: shownStep().q, open: opened.href });
  });
  for (const [button, steps] of [
    [$('#bsBack'), -1],
    [$('#bsForward'), 1],
  ] as const)
    button.addEventListener('click', ({ detail }) => {
      // Not at the button: whoever reads on by the space bar would go a step further.
      if (detail > 0) $('#bsMain').focus();
      history.go(steps);
    });
  // The window around a framed page has a close control.
  $('#bsClose').hidden = window !== window.parent;
  $('#bsClose').addEventListener('click', close);
  addEventListener('popstate', () => {
    forgetOthers();
    position = entryNumber();
    furthest = Math.max(furthest, position);
    render(shownStep());
  });
  addEventListener('message', ({ origin, source, data }: MessageEvent<{ source?: string; type?: string } | null>) => {
    if (origin !== location.origin || source !== parent || source === window || data?.source !== 'zunt-room') return;
    if (data.type === 'close') tellHost('done');
    // At the first step the window closes, which is the host's to do.
    if (data.type !== 'back' || position <= 0) return;
    history.back();
    tellHost('stepped');
  });
}
