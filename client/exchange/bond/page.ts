// The order in which the bond page comes to life.

import type { AttachmentServices } from '#files/services.ts';
import { announceFound } from '#page/drawing/announce.ts';
import { saveToDevice } from '#page/files/file-data.ts';
import { type AmountField, readAmount } from '#page/rules/amounts.ts';
import { searchable } from '#page/rules/searchable.ts';
import { h } from '#ui/h.ts';
import { csvOf, foundEntries, type SearchEntry, searchIndex, wholeDollars, yieldOf } from '../rules/bond.ts';
import type { Side } from '../rules/records.ts';
import { startTrading } from '../trading/trading.ts';
import { startChart } from './chart.ts';
import { openDocument, startDocuments } from './documents.ts';
import { startNewsTab, startStockNews } from './news.ts';
import { all, chooseTab, data, find, showTab, startTabs } from './tabs.ts';
import { openTicket, startTickets } from './ticket-dialog.ts';

export function startBondPage(openPdf: AttachmentServices['openPdf']): void {
  startBrand();
  startTabs();
  startSearch();
  startIssuer();
  startRisks();
  startYield();
  startTables();
  startStockNews();
  startNewsTab();
  startDocuments(openPdf);
  startChart();
  startTrades();
  startTrading();
  showTab(decodeURIComponent(location.hash.slice(1)), { silent: true });
  addEventListener('pageshow', applyKept);
}

/** Browsers put an amount, a word and ticks back for whoever comes back to the page, after it has loaded, and tell nobody. */
function applyKept(): void {
  for (const field of all('#exYieldAmount, #exRiskSearch, #exPosterToggle, #exDocEndless'))
    for (const told of ['input', 'change']) field.dispatchEvent(new Event(told));
}

/** In a window on the desk the office is around it already. */
function startBrand(): void {
  if (window === window.top) return;
  for (const way of ['href', 'data-page-before']) document.querySelector('.ex-bar > .brand')?.removeAttribute(way);
}

function startSearch(): void {
  const index = searchIndex(data.EX_TAB_LABELS, data.EX_DOCS, data.EX_BOND.series);
  const field = find<HTMLInputElement>('#exSearch');
  const list = find('#exSearchResults');
  const hide = (): void => {
    list.hidden = true;
  };
  function goTo({ type, key }: SearchEntry): void {
    chooseTab(type === 'doc' ? 'documents' : key);
    if (type === 'doc') void openDocument(key);
    hide();
    // Enter would otherwise lead the keyboard back into the field (`keep-focus.ts`), which keeps a phone's keyboard open.
    find('.ex-tab.active').focus({ preventScroll: true });
  }
  function renderSearchResults(): void {
    const entries = foundEntries(index, field.value);
    const buttons = entries.map((entry) =>
      h('button', { type: 'button', onclick: () => goTo(entry) }, entry.label, entry.type === 'doc' && ' (document)'),
    );
    list.replaceChildren(...(buttons.length ? buttons : [h('button', { type: 'button', disabled: true }, 'No matches')]));
    list.hidden = !field.value.trim();
    announceFound(field.value, entries.length);
  }
  field.addEventListener('input', renderSearchResults);
  field.addEventListener('keydown', ({ key }) => {
    if (key === 'Enter') list.querySelector<HTMLElement>('button:enabled')?.click();
    if (key === 'Escape') hide();
  });
  document.addEventListener('click', ({ target }) => !(target as Element).closest('.ex-search') && hide());
}

function startIssuer(): void {
  for (const question of all('.ex-faq-q')) {
    question.addEventListener('click', () => {
      const answer = question.nextElementSibling as HTMLElement;
      answer.hidden = !answer.hidden;
      question.ariaExpanded = String(!answer.hidden);
      question.querySelector('.ex-faq-caret')!.textContent = answer.hidden ? '+' : '−';
    });
  }
  for (const tab of all('.ex-tc-tab')) {
    tab.addEventListener('click', () => {
      for (const one of all('.ex-tc-tab')) {
        one.classList.toggle('active', one === tab);
        one.ariaPressed = String(one === tab);
      }
      for (const panel of all('.ex-tc-panel')) panel.hidden = panel.dataset.tcpanel !== tab.dataset.tc;
    });
  }
}

function startRisks(): void {
  for (const head of all('.ex-risk-group-head')) {
    head.addEventListener('click', () => {
      const items = all('.ex-risk-items').find(({ dataset }) => dataset.riskitems === head.dataset.riskgroup);
      head.ariaExpanded = String(!items?.classList.toggle('ex-collapsed'));
    });
  }
  const field = find<HTMLInputElement>('#exRiskSearch');
  field.addEventListener('input', () => {
    const needle = searchable(field.value.trim());
    for (const item of all('.ex-risk-item')) item.hidden = !searchable(item.dataset.risktext!).includes(needle);
    for (const group of all('.ex-risk-group')) group.hidden = !!needle && !group.querySelector('.ex-risk-item:not([hidden])');
  });
}

const AMOUNT: AmountField = { notation: 'either', decimals: 2 };

function startYield(): void {
  const amount = find<HTMLInputElement>('#exYieldAmount');
  const show = (): void => {
    const found = yieldOf(Number(readAmount(amount.value, AMOUNT)), data.EX_BOND);
    if (!found) return;
    find('#exYieldSemi').textContent = wholeDollars(found.perCoupon);
    find('#exYieldAnnual').textContent = wholeDollars(found.annual);
    find('#exYieldTotal').textContent = wholeDollars(found.total);
  };
  amount.addEventListener('input', show);
  show();
}

function startTables(): void {
  for (const button of all('[data-csv]')) {
    button.addEventListener('click', () => {
      let rows: unknown[][];
      try {
        rows = JSON.parse(button.dataset.csv!);
      } catch {
        return;
      }
      saveToDevice(new Blob([csvOf(rows)], { type: 'text/csv;charset=utf-8' }), `${button.dataset.csvName || 'export'}.csv`);
    });
  }
  for (const button of all('[data-print]')) {
    button.addEventListener('click', () => {
      const target = document.querySelector(button.dataset.print!);
      if (!target) return;
      document.body.classList.add('ex-print-target-active');
      target.classList.add('ex-print-target');
      window.print();
      document.body.classList.remove('ex-print-target-active');
      target.classList.remove('ex-print-target');
    });
  }
}

const SLOW_MS = 300;

/** Shows on a slow line that what a button opens is on its way. Gives what ends it. */
function showWait(button: HTMLElement): () => void {
  const slow = setTimeout(() => {
    button.ariaBusy = 'true';
  }, SLOW_MS);
  return () => {
    clearTimeout(slow);
    button.ariaBusy = null;
  };
}

function startTrades(): void {
  startTickets();
  let endWait = (): void => {};
  const isAtBank = new URLSearchParams(location.search).get('banking') === '1';
  const failed = find('#exTradeError');
  for (const button of all('[data-action][data-security]')) {
    button.addEventListener('click', async () => {
      const { action, security = '' } = button.dataset;
      failed.hidden = true;
      if (!isAtBank) {
        endWait();
        const end = showWait(button);
        endWait = end;
        await openTicket(action as Side, security);
        end();
        return;
      }
      try {
        await window.zuntPortfolioTrade?.({ side: action === 'sell' ? 'SELL' : 'BUY', symbol: security });
      } catch (failure) {
        failed.textContent = (failure as Error).message;
        failed.hidden = false;
      }
    });
  }
}
