// Where somebody is on the trading screen: a tab of the member's area, and a part of the long page.
import { letBackUndo } from '#windows/back/back-steps.ts';
import { loadAdmin } from './admin.ts';
import { loadListings } from './data-bank.ts';
import { $$ } from './dom.ts';
import { state } from './state.ts';

export function showTab(tab: string): void {
  state.tab = tab;
  for (const button of $$('[data-tab]')) button.setAttribute('aria-selected', String(button.dataset.tab === tab));
  for (const pane of $$('[data-pane]')) pane.hidden = pane.dataset.pane !== tab;
  if (tab === 'admin') void loadAdmin();
  if (tab === 'list' || tab === 'review') void loadListings();
}

export function markPart(button: HTMLElement): void {
  for (const one of $$('[data-go]')) one.toggleAttribute('aria-current', one === button);
  button.setAttribute('aria-current', 'true');
}

/** On a phone Back leads to this place again, as at the bank. */
export function letBackReturn(): void {
  const { tab } = state;
  const top = scrollY;
  const part = $$('[data-go][aria-current]')[0]!;
  letBackUndo(() => {
    if (tab !== state.tab) showTab(tab);
    markPart(part);
    scrollTo({ top });
  });
}
