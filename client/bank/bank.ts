// The bank's page: which tile shows which screen, and the order in which it starts.
import { rememberForTab } from '#page/device-storage.ts';
import { h } from '#ui/h.ts';
import { yourAccounts } from './accounts.ts';
import { arrange } from './columns.ts';
import { openExample } from './demo.ts';
import { exchangeForm } from './exchange.ts';
import { feesForm } from './fees.ts';
import { fitIntoPlace } from './host.ts';
import { ledger } from './ledger.ts';
import { bank, drawWith, readPage, render } from './page.ts';
import { loadLogo } from './paper/pages.ts';
import { load, say } from './request.ts';
import { receive, sendMoney } from './send-money.ts';
import { startTiles } from './tiles.ts';
import { followTyping, keyboardPlace } from './typed.ts';

const VIEWS: Record<string, () => HTMLElement[]> = {
  accounts: yourAccounts,
  money: () => [...sendMoney(), ...exchangeForm(), ...receive()],
  ledger: () => [...feesForm(), ...ledger()],
};

/** A tile that only tells something. */
function feature(tile: string): HTMLElement[] {
  const told = bank.features[tile];
  if (!told) return yourAccounts();
  const { title, icon, more } = told;
  const picture = icon && h('img', { src: `/bank-assets/${icon}.webp`, width: 200, height: 200, alt: '' });
  return [
    h('h2', {}, title.toUpperCase()),
    h(
      'article',
      { class: 'panel bk-feature' },
      picture,
      h('h3', {}, title),
      more.map((text) => h('p', {}, text)),
    ),
  ];
}

const day = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium' });

function showUser(): void {
  if (bank.back) return;
  const { username, name, since } = bank.data?.user ?? {};
  const facts: Record<string, string | undefined> = { username, name, since: since && day.format(new Date(since)) };
  for (const element of bank.root.querySelectorAll<HTMLElement>('[data-user]')) element.textContent = facts[element.dataset.user!] || '—';
}

function draw(): void {
  if (!bank.data) return;
  const goOnTyping = keyboardPlace(bank.view);
  showUser();
  for (const tile of bank.root.querySelectorAll<HTMLElement>('[data-tile]')) {
    tile.setAttribute('aria-pressed', String(tile.dataset.tile === bank.tile));
  }
  bank.view.replaceChildren(...arrange(bank.tile, (VIEWS[bank.tile] ?? (() => feature(bank.tile)))()));
  goOnTyping();
}

function openService(tile: string): void {
  bank.tile = tile;
  say();
  render();
  bank.view.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
}

export function startBank(root: HTMLElement): void {
  readPage(root);
  drawWith(draw);
  if (bank.demo) openExample();
  else loadLogo();
  followTyping(bank.view);
  startTiles(openService);
  for (const link of root.querySelectorAll('a[href^="/?app=1"]')) {
    link.addEventListener('click', () => rememberForTab('zunt-bank-return', location.pathname + location.search));
  }
  fitIntoPlace();
  void load();
}
