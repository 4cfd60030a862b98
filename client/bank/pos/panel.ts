// Below the terminal stands what one of its service keys opened: one panel at a time, kept while the screen is drawn anew.
import { ApiError } from '#page/asking/ask-server.ts';
import { beginIn } from '#ui/begin-in.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { holdWordsFor } from '#windows/keyboard/typed-ahead.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { ask } from '../ask.ts';
import { bank } from '../page.ts';
import { request } from '../request.ts';
import type { BankView } from '../rules/records.ts';
import { posEndpoint } from './ledger.ts';
import { drawAgain, isShared, terminal } from './terminal.ts';

export interface PanelBody {
  node: HTMLElement;
  isOpen(): boolean;
}

function closePanel(): void {
  terminal.panel = undefined;
  drawAgain();
}

/** Told with each drawing. On a phone a panel fills the screen, and Back leads from it to the terminal. */
export const panelShown = stepWhileOpen(closePanel);

export function posActionPanel(title: string): PanelBody {
  const body = h('div', { class: 'pos-panel-body' });
  const close = h('button', { class: 'icon-button', type: 'button', 'aria-label': `Close ${title}`, title: 'Close' }, icon('i-x'));
  const panel = h(
    'section',
    { class: 'panel pos-panel', 'aria-label': title, tabindex: -1, dataset: { key: `panel ${title} ${Date.now()}` } },
    h('header', {}, h('h3', {}, title), close),
    body,
  );
  close.addEventListener('click', closePanel);
  terminal.panel = panel;
  drawAgain();
  const begin = (): void => {
    beginIn(body, isByKeys ? 'input' : 'input:not([type=radio], [type=hidden])');
    // Another amount than the till's is written in its place, and not before it.
    const { activeElement: field } = document;
    if (field instanceof HTMLInputElement && field.value === field.defaultValue) field.select();
  };
  // At the × the next blank would close it again.
  (writesOn() ?? panel).focus();
  // Who has pressed a key goes through it from its beginning. A letter that is typed before the form has come says the same of the panel.
  const isByKeys = panel.matches(':focus-visible');
  // Of an amount that is typed meanwhile the last digits alone would stand there.
  holdWordsFor(panel, { amounts: true });
  const isUntouched = untouched();
  // Most of what a service shows comes a moment after its title, below the window's edge.
  const growth = new ResizeObserver(() => {
    if (document.activeElement === panel) begin();
    if (isUntouched() && panel.isConnected) panel.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
    else growth.disconnect();
  });
  growth.observe(panel);
  for (const scroll of ['wheel', 'touchmove']) addEventListener(scroll, () => growth.disconnect(), { once: true, passive: true });
  return { node: body, isOpen: () => terminal.panel === panel };
}

export const posOwnApi = (): string => `/marketplace/api/bank/${encodeURIComponent(bank.division || 'holvant')}/me`;

const DEMO = 'Sign in to your own ZUNT account for this service. The demo uses example money only.';

export async function posActionRequest<Answer>(url: string, body?: unknown): Promise<Answer> {
  const method = body === undefined ? 'GET' : 'POST';
  if (bank.demo) {
    if (url.startsWith(posOwnApi())) return request<Answer>(url.slice(posOwnApi().length), { method, body });
    if (method === 'GET' && url === `${posEndpoint()}/register`) return { entries: [] } as Answer;
    if (!url.includes('/rates?')) throw new ApiError(403, {}, DEMO);
  }
  return ask<Answer>(url, { body, otherwise: 'Service unavailable' });
}

type Own = Pick<BankView, 'accounts' | 'user'> & { cards: NonNullable<BankView['cards']>; fees: NonNullable<BankView['fees']> };

export async function posOwnAccounts(): Promise<Own> {
  if (isShared()) return { accounts: [], cards: [], fees: [] };
  const view = await posActionRequest<BankView>(posOwnApi());
  return { ...view, cards: view.cards ?? [], fees: view.fees ?? [] };
}
