// The bank's page: which tile shows which screen, and the order in which it starts.

import { ownerOfPage } from '#page/asking/page-owner.ts';
import { rememberForTab } from '#page/device/device-storage.ts';
import { keepForms } from '#page/forms/kept-forms.ts';
import { localFormat } from '#page/rules/local-format.ts';
import { LostModule } from '#page/waiting/bring-files.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { typePoints } from '#ui/type-points.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import { openChannel } from '#windows/channel.ts';
import { mayLeave } from '#windows/closing/unfinished.ts';
import { arrange } from './columns.ts';
import { openExample } from './demo.ts';
import { feature } from './feature.ts';
import { fitIntoPlace } from './host.ts';
import { openOwnPage } from './own-pages.ts';
import { bank, drawWith, readPage, render } from './page.ts';
import { loadLogo } from './paper/drawing.ts';
import type { TransferKind } from './pos/transfers.ts';
import { load, request } from './request.ts';
import type { BankUser } from './rules/records.ts';
import { hasScreen, screenOf } from './screens.ts';
import { say, sayUnread } from './status-line.ts';
import { startTiles } from './tiles.ts';
import { followPresses } from './writing.ts';

const day = localFormat(undefined, { dateStyle: 'medium' });

/** Members are told who they are, staff whose account is open. */
function shownPerson(): Partial<BankUser> {
  const { user, accounts = [] } = bank.data ?? {};
  if (!bank.back) return user ?? {};
  const account = accounts.find(({ id }) => id === bank.selected);
  return { username: account?.holderEmail, name: account?.holderName, since: account?.openedAt };
}

function showUser(): void {
  const { username, name, since } = shownPerson();
  const facts: Record<string, string | undefined> = { username, name, since: since && day.format(new Date(since)) };
  for (const element of bank.root.querySelectorAll<HTMLElement>('[data-user]')) element.textContent = facts[element.dataset.user!] || '—';
}

const typeBoxes = (): NodeListOf<HTMLInputElement> => bank.root.querySelectorAll<HTMLInputElement>('[data-type]');

/** Members see which kinds of account they have; staff choose with the same boxes whom they see. */
function showTypes(): void {
  if (bank.back) return;
  const held = new Set(bank.data!.accounts.map(({ type }) => type));
  for (const box of typeBoxes()) box.checked = held.has(box.dataset.type!);
}

function draw(): void {
  if (!bank.data) return;
  showUser();
  showTypes();
  for (const tile of bank.root.querySelectorAll<HTMLElement>('[data-tile]')) {
    tile.setAttribute('aria-pressed', String(tile.dataset.tile === bank.tile));
  }
  const asked = (bank.data.asked ?? []).map((words) => h('p', { class: 'bk-note', dataset: { key: words } }, words));
  const parts = [...asked, ...arrange(bank.tile, partsOf(bank.tile))];
  // What stands on another screen is another thing, whatever it looks like.
  parts.forEach((part, index) => {
    part.dataset.key ??= `${bank.tile} ${index}`;
  });
  fill(bank.view, parts);
}

function partsOf(tile: string): HTMLElement[] {
  const told = bank.features[tile];
  if (told && !hasScreen(tile)) return feature(told);
  const screen = screenOf(hasScreen(tile) ? tile : 'accounts', (why) => {
    if (bank.tile !== tile) return;
    sayUnread(why);
    const isLost = why instanceof LostModule;
    const again = async (): Promise<void> => {
      if (!isLost) showService(tile);
      else if (await mayLeave()) location.reload();
    };
    const label = isLost ? 'Load the page again' : 'Try again';
    fill(bank.view, h('div', { class: 'state' }, h('button', { class: 'button', type: 'button', onclick: again }, label)));
  });
  return screen?.() ?? [h('div', { class: 'state' }, h('span', { class: 'spinner', role: 'status', 'aria-label': 'Loading' }))];
}

/** Tiles that are keys of the card terminal, each with the panel that it opens there. */
const PAYMENT_KEYS: Record<string, TransferKind | undefined> = {
  ...{ checkout: undefined, togo: undefined, connect: undefined },
  ...{ card2card: 'cardCard', banktransfer: 'send', cashloadtransfer: 'cardAccount' },
};

async function openTerminal(key: string): Promise<void> {
  openService('pos');
  const kind = PAYMENT_KEYS[key];
  try {
    if (key === 'connect') {
      (await import('./pos/terminal.ts')).fillDraft({ mode: 'offline' });
      render();
    }
    if (kind) void (await import('./pos/transfers.ts')).posTransfers(kind);
  } catch {
    // The terminal's screen comes with the same script, and says that it could not be loaded.
  }
}

function openService(tile: string): void {
  if (openOwnPage(tile)) return;
  if (!bank.demo && Object.hasOwn(PAYMENT_KEYS, tile)) return void openTerminal(tile);
  const before = bank.tile;
  if (tile !== before) letBackUndo(() => showService(before));
  showService(tile);
}

function showService(tile: string): void {
  bank.tile = tile;
  bank.visits += 1;
  say();
  render();
  // What staff have open on a screen comes with the answers for that screen alone; members see what has come since.
  if (bank.back || !bank.data) void load();
  else if (!bank.demo) void load(false);
  if (bank.view.getBoundingClientRect().top < 0) bank.view.scrollIntoView({ behavior: 'smooth' });
}

/** The card suite tells here that a card looks different now. */
const followCards = (): void => openChannel('zunt-bank-cards').hear(() => void load(false));

/** Money also comes from people elsewhere: whoever comes back to this window sees it. */
function followOthers(): void {
  hearOtherWindows('bank-changed', () => void load(false));
  document.addEventListener('visibilitychange', () => !document.hidden && void load(false));
}

async function loadUsers(): Promise<void> {
  const { users } = await request<{ users?: typeof bank.users }>('/users').catch(() => ({ users: [] }));
  bank.users = users ?? [];
}

export function startBank(root: HTMLElement): void {
  readPage(root);
  drawWith(draw);
  if (bank.demo) openExample();
  else loadLogo();
  typePoints(bank.view);
  const owner = ownerOfPage(bank.back ? 'admin' : 'member');
  // What visitors write would stand there for the next of them.
  if (owner) keepForms(bank.view, () => `zunt-bank-form:${owner}:`);
  followPresses();
  startTiles(openService);
  for (const box of typeBoxes()) {
    box.disabled = !bank.back;
    box.addEventListener('change', render);
  }
  followCards();
  if (!bank.demo) followOthers();
  for (const link of root.querySelectorAll('a[href^="/?app=1"]')) {
    link.addEventListener('click', () => rememberForTab('zunt-bank-return', location.pathname + location.search));
  }
  // The checkout page hands its invoice to the terminal, whichever screen is shown.
  addEventListener('message', (message) => {
    if (message.data?.source === 'zunt-checkout') void import('./pos/checkout-invoice.ts').then(({ takeInvoice }) => takeInvoice(message));
  });
  fitIntoPlace();
  // Its files come while the bank answers.
  screenOf(bank.tile, () => {});
  void load();
  if (bank.back) void loadUsers();
}
