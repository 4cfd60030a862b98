// Everything that is changed is saved as the page's draft, shortly after. What the server could not take yet stays in this window, through
// a reload too.
import { ApiError } from '#page/ask-server.ts';
import { busy } from '#page/busy.ts';
import { recallForTab, rememberForTab } from '#page/device-storage.ts';
import { hearOtherWindows, tellOtherWindows } from '#page/window-channel.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { acceptArrangement, kept } from './arrangement.ts';
import { config } from './config.ts';
import { $ } from './dom.ts';
import { hub } from './hub.ts';
import { api } from './request.ts';
import type { PageSave, SavedPage, ShopEditorState } from './rules/answers.ts';
import { changesBetween, type PageChanges, withChanges } from './rules/page-changes.ts';
import type { ShopPageDraft } from './rules/record.ts';
import { saveChain } from './rules/save-chain.ts';
import { drawStatus, say } from './status.ts';
import { here, state } from './working-record.ts';

const LISTS = ['repository', 'carousels', 'pictures', 'documents', 'folders', 'pages'] as const;

/** Takes a server's answer in. The page on the screen stays what the seller made. */
export function adopt(data: Partial<ShopEditorState>): void {
  for (const name of LISTS) if (name in data) Object.assign(state, { [name]: data[name] ?? [] });
  state.live = data.live;
  state.liveAt = data.liveAt ?? '';
  state.draftAt = data.draftAt ?? '';
  state.saved = data.draft;
  state.version = data.version;
}

/** Opens a page that was read: what is on the screen from now on, and where saves go. */
export function takePage(answer: ShopEditorState): void {
  adopt(answer);
  state.page = structuredClone(answer.draft);
  state.selected = '';
  state.undo = undefined;
  $('#peUndo').hidden = true;
}

/** The page as it is saved, with what the seller asks of the assistant. */
function pageToSave(): ShopPageDraft {
  const { instruction: _, ...page } = kept();
  const instruction = $('#peAiText').value.trim();
  return { ...page, ...(instruction && { instruction }) };
}

interface Copy {
  page: ShopPageDraft;
  path: string;
  changes: PageChanges | undefined;
  version: number | undefined;
}

const chain = saveChain<Copy, SavedPage>({
  copy() {
    const page = pageToSave();
    return { page, path: here(), changes: state.saved && changesBetween(state.saved, page), version: state.version };
  },
  send: ({ page, path, changes, version }) =>
    busy(() => api<SavedPage>('PUT', { page, changes: changes ?? { page: {}, blocks: {} }, version } satisfies PageSave, path)),
  taken(answer, sent, isNewest) {
    // Another page may have been opened since.
    offerSignIn(false);
    if (sent.path !== here()) return;
    if (answer.version !== state.version) tellSaved(answer);
    adopt(answer);
    takeOthersChanges(sent.page, answer.draft);
    if (isNewest) drawStatus();
  },
  failed(failure) {
    say(failure.message, true);
    offerSignIn(failure instanceof ApiError && failure.status === 401);
  },
  clock: { start: (work, time) => setTimeout(work, time), stop: (timer) => clearTimeout(timer as number) },
});

/** Whose session has ended signs in beside the page, which keeps what was changed meanwhile. */
function offerSignIn(isNeeded: boolean): void {
  const link = $('#peSignIn');
  link.hidden = !isNeeded;
  link.href = `/register?next=${encodeURIComponent(location.pathname + location.search)}&relogin=1#login`;
}

function overwrite<Of extends object>(old: Of, next: Of): Of {
  for (const name of Object.keys(old) as (keyof Of)[]) if (!(name in next)) delete old[name];
  return Object.assign(old, next);
}

/** Another window has changed this page as well: its work joins what stands here, and what was changed here since stays. */
function takeOthersChanges(sent: ShopPageDraft, draft: ShopPageDraft): void {
  if (!changesBetween(sent, draft)) return;
  const merged = withChanges(draft, changesBetween(sent, pageToSave()));
  acceptArrangement(merged);
  // The records stay the same ones: a drag or a field of the panel may hold them.
  const known = new Map(state.page.blocks.map((block) => [block.id, block]));
  const blocks = merged.blocks.map((block) => {
    const old = known.get(block.id);
    return old ? overwrite(old, block) : block;
  });
  overwrite(state.page, { ...merged, blocks });
  if (document.activeElement !== $('#peAiText')) $('#peAiText').value = merged.instruction ?? '';
  hub.draw?.();
}

/** Where the open page is saved. */
const pageAddress = (): string => `${config.api}${here()}`;

/** Other windows with this page on the screen take in what was saved. */
export const tellSaved = ({ version = 0 }: SavedPage): void => tellOtherWindows('shop-page-saved', { page: pageAddress(), version });

/** Until the page was read there is nothing to save, and an empty page must not take its place. */
const isRead = (): boolean => !!state.saved;

/** Every step that changes the page ends with this. */
export function changed(): void {
  say('Saving…');
  if (isRead()) chain.change();
  hub.draw?.();
}

/** Saves the page in its present state; false when that failed. */
export async function save(): Promise<boolean> {
  if (isRead()) return chain.save();
  say('The page is not available', true);
  return false;
}

/** Sees to it that everything on the screen is saved. Whoever leaves or replaces the page asks first. */
export const saved = (): Promise<boolean> => chain.saved();

/** Whether the server has everything that is on the screen. */
export const isSettled = (): boolean => chain.isSettled();

/** Drops what waits to be saved on a page that was taken away. */
export function dropSaves(): void {
  chain.reset();
}

export async function saveSection(button: HTMLButtonElement, section: string): Promise<void> {
  button.disabled = true;
  button.setAttribute('aria-busy', 'true');
  say(`Saving ${section}…`);
  try {
    if (await save()) say(`${section} saved · draft only`);
  } finally {
    button.disabled = false;
    button.removeAttribute('aria-busy');
  }
}

/** The heading of a section, with its own save button. */
export function sectionHeading(title: string): HTMLHeadingElement {
  const label = `Save ${title} section`;
  const button = h(
    'button',
    { class: 'pe-save icon-button', type: 'button', title: label, 'aria-label': label, onclick: () => void saveSection(button, title) },
    icon('i-save'),
  );
  return h('h2', { class: 'pe-head' }, title, button);
}

export function bindSaving(): void {
  for (const button of $('#pe').querySelectorAll<HTMLButtonElement>('[data-pe-save]'))
    button.addEventListener('click', () => void saveSection(button, button.dataset.peSave!));
  $('#peAiText').addEventListener('input', () => {
    if (isRead()) chain.change();
    say('Unsaved instructions');
  });
  window.addEventListener('pagehide', keepUnsaved);
  followOtherWindows();
}

/** Reads the page again, because another window may have saved it. What was changed here stays. */
async function readOthersChanges(): Promise<void> {
  const page = pageAddress();
  const answer = await api<ShopEditorState>('GET', undefined, `${here()}${here() ? '&' : '?'}only=page`).catch(() => undefined);
  if (!answer || !state.saved || page !== pageAddress() || (answer.version ?? 0) <= (state.version ?? 0)) return;
  const before = state.saved;
  adopt(answer);
  takeOthersChanges(before, answer.draft);
  if (isSettled()) drawStatus();
}

function followOtherWindows(): void {
  hearOtherWindows('shop-page-saved', ({ page, version }) => {
    if (page === pageAddress() && version > (state.version ?? 0)) void readOthersChanges();
  });
  // Somebody else may look after the shop on another device.
  document.addEventListener('visibilitychange', () => {
    if (document.hidden || !isRead()) return;
    if ($('#peSignIn').hidden) void readOthersChanges();
    else void save();
  });
}

/** Browsers send no more than 64 kB for a page that has gone. */
const AFTER_LEAVING = 60_000;

/** What was not saved when the page goes is sent after it, and kept in this tab in case it is only loaded again. */
function keepUnsaved(): void {
  // What is still being written counts as well.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  const changes = state.saved && changesBetween(state.saved, pageToSave());
  if (!changes) return;
  const body = JSON.stringify({ changes } satisfies PageSave);
  rememberForTab(pageAddress(), JSON.stringify(changes));
  if (body.length > AFTER_LEAVING) return;
  void fetch(config.api + here(), { method: 'PUT', keepalive: true, headers: { 'Content-Type': 'application/json' }, body }).catch(
    () => undefined,
  );
}

/** Puts back what a reload of this tab left unsaved; true when there was something. */
export function takeUnsaved(): boolean {
  const kept = recallForTab(pageAddress());
  if (!kept || !state.saved) return false;
  rememberForTab(pageAddress(), undefined);
  const page = withChanges(state.page, JSON.parse(kept) as PageChanges);
  if (!changesBetween(state.saved, page)) return false;
  state.page = page;
  return true;
}
