// The register page's frame: its tabs, what each reads, and how the open one is drawn.
import type { CorporateState } from '#company/rules/records.ts';
import type { ApiError } from '#page/asking/ask-server.ts';
import { announce } from '#page/drawing/announce.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { type Children, fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { holdCaret } from '#ui/hold-caret.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { whenHandsAreFree } from '#windows/keyboard/free-hands.ts';
import { api, REGISTER, readAgain } from './api.ts';
import { markChosen } from './certificates/designs.ts';
import { CERTIFICATE_TABS, certificateScroller, keepArtworkFresh } from './certificates/scroller.ts';
import { whenBack } from './coming-back.ts';
import { renderCompanies } from './companies.ts';
import { createRegisterDrafts } from './drafts/store.ts';
import { shutTopWindow, shutWindows } from './floating.ts';
import { renderGreen } from './green/green.ts';
import { invite } from './invitation.ts';
import { renderPortfolio } from './listings/portfolio.ts';
import { renderSheet } from './listings/sheet-tab.ts';
import { COMPANY, corporate, drawWith, newState, page, type Read, reading, render, signIn } from './page.ts';
import { chip, failed, loading } from './parts.ts';
import { openSheets } from './sheets.ts';

const LONGEST_RECORD = 100;
const FLUSH_WITHIN = 4000;

const tabButton = (tab: string): HTMLButtonElement => document.querySelector<HTMLButtonElement>(`[data-tab="${CSS.escape(tab)}"]`)!;
const paneOf = (tab: string): HTMLElement => document.querySelector<HTMLElement>(`[data-pane="${CSS.escape(tab)}"]`)!;

function choose(tab: string): void {
  const before = page.state.tab;
  if (tab !== before) letBackUndo(() => show(before));
  show(tab);
}

function show(tab: string): void {
  page.state.tab = tab;
  for (const [key] of page.config.tabs) {
    const isChosen = key === tab;
    Object.assign(tabButton(key), { ariaSelected: String(isChosen), tabIndex: isChosen ? 0 : -1 });
    paneOf(key).hidden = !isChosen;
  }
  try {
    history.replaceState(history.state, '', `?tab=${encodeURIComponent(tab)}`);
  } catch {
    // Browsers refuse too many of these at a time.
  }
  tabButton(tab).scrollIntoView({ block: 'nearest', inline: 'nearest' });
  render();
}

function stepTab(event: KeyboardEvent): void {
  const way = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
  if (!way) return;
  const keys = page.config.tabs.map(([key]) => key);
  const next = keys.at((keys.indexOf(page.state.tab) + way) % keys.length)!;
  event.preventDefault();
  choose(next);
  tabButton(next).focus();
}

async function read(): Promise<void> {
  const { state } = page;
  state.loading.corporate = true;
  let answer: Read<CorporateState> | undefined;
  try {
    answer = await api<CorporateState>(COMPANY);
    if (answer.registered === false) state.unregistered = true;
  } catch (failure) {
    const { status, message } = failure as ApiError;
    if (status === 403) state.unregistered = true;
    else answer = { error: message };
  }
  // What a change has answered meanwhile is newer.
  state.corporate ??= answer;
  state.loading.corporate = false;
  render();
}

/** What a tab holds. Meanwhile, and when the register cannot be read, it says so. */
function contentOf(tab: string): Children {
  const { state, config } = page;
  if (tab === 'portfolio') return renderPortfolio();
  if (tab === 'green') return renderGreen(choose);
  if (tab !== 'plc' && tab !== 'reform') return renderSheet(tab);
  if (reading()) return renderCompanies(tab, config.company);
  const known = state.corporate;
  if (known && !('error' in known)) return renderCompanies(tab, known);
  if (!known && !state.loading.corporate) void read();
  if (!known) return [loading()];
  const again = (): void => {
    state.corporate = undefined;
    render();
  };
  return [failed(known.error, again)];
}

/** Turns a drawn pane into what readers see: filled with an example, and nothing to send. */
function readOnly(pane: HTMLElement): void {
  for (const control of pane.querySelectorAll<HTMLInputElement>('input, select, textarea, button:not([data-reads]), [data-collects]')) {
    control.disabled = true;
  }
  for (const none of pane.querySelectorAll('.xr-empty')) none.remove();
  for (const title of pane.querySelectorAll('.xr-box > header > h2'))
    if (!title.nextElementSibling?.matches('.chip')) title.after(chip('example', { example: 'Example' }));
  for (const row of pane.querySelectorAll('.xr-do')) {
    row.replaceWith(
      h(
        'div',
        { class: 'xr-do' },
        page.config.signedIn
          ? h('p', { class: 'xr-note' }, 'Only a registered user registers here.')
          : [
              h('button', { class: 'button primary', type: 'button', onclick: () => signIn() }, 'Login'),
              h('button', { class: 'button', type: 'button', onclick: () => signIn('register') }, 'Registration'),
            ],
      ),
    );
  }
}

/** Finds a field again after a drawing: by its name and the entry of a list that it belongs to, and among several of one name by its place. */
function sameNamed(pane: Element, field: Element): () => Element | undefined {
  const entryOf = (one: Element): string => one.closest<HTMLElement>('[data-entry]')?.dataset.entry ?? '';
  const nameOf = (one: Element): string => `${one.getAttribute('name') || one.ariaLabel || one.id} ${entryOf(one)}`;
  const named = (): Element[] => [...pane.querySelectorAll('input, select, textarea')].filter((one) => nameOf(one) === name);
  const name = nameOf(field);
  const place = named().indexOf(field);
  return () => {
    const next = named()[place];
    // No draft keeps what somebody searches for.
    if (next && next !== field && field.matches('[type=search]')) {
      (next as HTMLInputElement).value = (field as HTMLInputElement).value;
      next.dispatchEvent(new Event('input'));
    }
    return next;
  };
}

type DrawnBefore = 'nothing' | 'the same step' | 'another record' | 'another tab';

let drawnLast: { tab: string; record: string } | undefined;
/** Notes what is drawn now, and says what stood there before. */
function noteDrawing(tab: string): DrawnBefore {
  const last = drawnLast;
  const record = page.state.open[tab] ?? '';
  const { named } = page.state;
  drawnLast = { tab, record };
  page.state.named = undefined;
  if (!last) return 'nothing';
  if (last.tab !== tab) return 'another tab';
  // A new record that has got its id is the step that it was.
  return record === last.record || (named && named === record) ? 'the same step' : 'another record';
}

/** Another window has changed what the open step holds. */
let isAnew = false;

function draw(): void {
  const { drafts, state } = page;
  const { tab } = state;
  const pane = paneOf(tab);
  drafts?.leave();
  // The company may have been formed in another window.
  const formed = corporate()?.applications.find(({ id, status }) => id === state.open.plc && status === 'formed');
  if (formed) state.open.plc = formed.companyId;
  const before = noteDrawing(tab);
  const wasDue = pane.querySelector('[data-road="fees"]');
  const openAgain = before === 'the same step' && openSheets(pane);
  holdCaret(
    (field) => (before === 'the same step' && pane.contains(field) ? sameNamed(pane, field) : undefined),
    () => {
      if (isAnew) pane.replaceChildren();
      isAnew = false;
      fill(pane, CERTIFICATE_TABS.includes(tab) && certificateScroller(tab), contentOf(tab));
      if (openAgain) openAgain();
      if (reading()) readOnly(pane);
      else drafts?.attach(pane, tab, state.open[tab]);
    },
  );
  markChosen();
  const isOpened = before === 'another record' || state.isAsked;
  state.isAsked = false;
  if (isOpened || before === 'another tab') {
    // What was sent from the foot of one step opens another, which begins above.
    const opened = isOpened && pane.querySelector('[data-opens] > header');
    const head = opened || pane.querySelector('.xr-box > header');
    head?.scrollIntoView({ block: 'nearest' });
    // The keyboard stays at what was pressed; another tab says itself that it is chosen.
    if (isOpened) announce(head?.querySelector('h2')?.textContent ?? '');
  }
  // Whoever has paid goes on with the company, which is formed further up than the card was typed.
  else if (wasDue) pane.querySelector('[data-road="form"]')?.scrollIntoView();
}

/** Draws the open step from the beginning, with what a draft has of it. A paper that is open there is opened again. */
function beginAnew(): void {
  const pane = paneOf(page.state.tab);
  const tiles = (): HTMLElement[] => [...pane.querySelectorAll<HTMLElement>('.xr-sheet')];
  const open = tiles().findIndex((tile) => tile.matches(':has(+ .xr-float:not([hidden]))'));
  isAnew = true;
  holdCaret(
    (field) => (pane.contains(field) ? sameNamed(pane, field) : undefined),
    () => {
      if (open >= 0) shutWindows();
      render();
      tiles()[open]?.click();
    },
  );
}

/** A file that was chosen and not sent belongs to no draft. */
function markSaved(): void {
  const waits = [...document.querySelectorAll<HTMLInputElement>('input[type="file"]')].some(({ files }) => files?.length);
  if (!waits) window.zuntWindowClose?.markSaved();
}

async function refresh(): Promise<void> {
  page.drafts?.capture();
  await Promise.race([page.drafts?.flush(), new Promise((resolve) => setTimeout(resolve, FLUSH_WITHIN))]);
  markSaved();
  location.reload();
}

export function startRegister(): void {
  const config = JSON.parse(document.getElementById('xrConfig')!.textContent!);
  page.config = config;
  page.state = newState(config.tab);
  const { state } = page;
  drawWith(whenHandsAreFree(draw));
  page.drafts = createRegisterDrafts({ owner: config.draftOwner, state, beginAnew });
  const record = new URLSearchParams(location.search).get('record');
  if (record && record.length <= LONGEST_RECORD) state.open[config.tab] = record === 'new' ? '' : record;

  // In a panel on the desk the office is around it already, and the panel's controls lie over the head's right end.
  if (window !== window.top) {
    document.querySelector('.register-top')!.classList.add('in-panel');
    document.querySelector('.xr-head > a')!.removeAttribute('href');
  }
  const tabs = document.getElementById('xrTabs')!;
  tabs.addEventListener('click', ({ target }) => {
    const tab = (target as Element).closest<HTMLElement>('[data-tab]')?.dataset.tab;
    if (tab) choose(tab);
  });
  tabs.addEventListener('keydown', stepTab);
  // Whoever asks for this window again means the tab that it was opened for.
  document.addEventListener('zunt:asked-again', () => {
    const asked = new URL((window.frameElement as HTMLIFrameElement).src).searchParams.get('tab');
    if (asked && asked !== state.tab) choose(asked);
  });
  document.getElementById('xrSignIn')?.addEventListener('click', () => signIn());
  document.getElementById('xrInvite')!.addEventListener('click', invite);
  document.getElementById('xrRefresh')!.addEventListener('click', () => void refresh());
  document.addEventListener('keydown', (event) => {
    if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing && shutTopWindow()) event.preventDefault();
  });

  tabButton(config.tab).scrollIntoView({ block: 'nearest', inline: 'nearest' });

  keepArtworkFresh();
  // What an open record waits for happens elsewhere: a transfer at the bank, papers on a lawyer's desk, work in another window.
  const lookAgain = (): unknown => corporate() && readAgain();
  whenBack(lookAgain);
  hearOtherWindows('record-saved', ({ record }) => record === REGISTER && lookAgain());

  if (page.drafts) void page.drafts.init().then(render);
  else render();
}
