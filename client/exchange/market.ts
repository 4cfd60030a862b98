// Brings the trading screen to life.
import { arrowControls } from '#ui/arrow-rows.ts';
import { typePoints } from '#ui/type-points.ts';
import { bindAccount } from './account.ts';
import { bindAdmin } from './admin.ts';
import { bindBook } from './book.ts';
import { bindChart } from './chart.ts';
import { loadListings } from './data-bank.ts';
import { $, $$ } from './dom.ts';
import { bindInstrument } from './instrument.ts';
import { bindList, showSecurity } from './list.ts';
import { bindListings, leadToListing } from './listings.ts';
import { bindMember, loadMe } from './member.ts';
import { write } from './parts.ts';
import { letBackReturn, markPart, showTab } from './places.ts';
import { keepInAddress, loadMarkets, loadSymbol } from './reading.ts';
import type { MarketPageConfig } from './rules/records.ts';
import { begin, config, state } from './state.ts';
import { bindTicket, renderTicket } from './ticket.ts';
import { watchWorld } from './world.ts';

const TABS: Record<string, string> = { portfolio: 'positions', actions: 'actions', list: 'list' };

function jump(button: HTMLElement): void {
  const target = button.dataset.go!;
  const tab = TABS[target];
  if (button.ariaCurrent !== 'true' || (tab && tab !== state.tab)) letBackReturn();
  if (tab) showTab(tab);
  const section = document.getElementById(tab ? 'portfolio' : target)!;
  section.scrollIntoView({ behavior: 'smooth', block: 'start' });
  // The keyboard goes along.
  section.tabIndex = -1;
  section.focus({ preventScroll: true });
  markPart(button);
}

/** What the other side has sent or decided. Counsel goes on reading the sheet that is open. */
function hearOfListings(): void {
  const bank = state.listings;
  const isRead = !!bank && 'review' in bank && bank.review.some(({ id }) => id === state.openListing);
  if (state.tab === 'list' || (state.tab === 'review' && !isRead)) void loadListings();
}

const tick = (): void => write($('#xcClock'), `${new Date().toISOString().slice(11, 19)} UTC`);

/** A folded window of the desk counts as visible; its frame does not show. */
const isFolded = (): boolean => window.frameElement?.checkVisibility() === false;

/** In a window that nobody sees no timer runs; seen again, everything is read at once. */
function keepGoing(): void {
  const works: [work: () => unknown, milliseconds: number][] = [
    [tick, 1000],
    [loadSymbol, 2000],
    [loadMarkets, 6000],
    [() => config.signedIn && loadMe(), 15_000],
    [hearOfListings, 15_000],
  ];
  let timers: ReturnType<typeof setInterval>[] = [];
  const follow = (): void => {
    for (const timer of timers) clearInterval(timer);
    const isSeen = document.visibilityState === 'visible';
    timers = isSeen ? works.map(([work, milliseconds]) => setInterval(() => isFolded() || work(), milliseconds)) : [];
    if (isSeen) tick();
  };
  follow();
  // A sheet is sent, or written in, from its company's window as well.
  addEventListener('focus', hearOfListings);
  document.addEventListener('visibilitychange', () => {
    follow();
    if (document.visibilityState !== 'visible') return;
    void loadMarkets();
    void loadSymbol();
    if (config.signedIn) void loadMe();
    hearOfListings();
  });
}

export function startMarket(): void {
  begin(JSON.parse($('#xcConfig' as '#market')?.textContent || '{}') as Partial<MarketPageConfig>);
  // In a window on the desk the office is around it already.
  const isFramed = window !== window.top;
  document.querySelector('.xc-page')!.classList.toggle('in-panel', isFramed);
  if (isFramed) for (const way of ['href', 'data-page-before']) $('#xcHome').removeAttribute(way);
  typePoints(document.body);
  bindMember();
  for (const button of $$('[data-go]')) button.addEventListener('click', () => jump(button));
  bindList();
  addEventListener('popstate', keepInAddress);
  bindInstrument();
  bindBook();
  bindChart();
  bindTicket();
  for (const button of $$('[data-tab]')) {
    button.addEventListener('click', () => {
      if (button.dataset.tab !== state.tab) letBackReturn();
      showTab(button.dataset.tab!);
    });
  }
  arrowControls($('#xcTabs'), '[role=tab]:not([hidden])')();
  bindAccount();
  bindListings();
  bindAdmin();
  watchWorld();
  void loadMarkets();
  void loadSymbol();
  void loadMe();
  void loadListings();
  keepGoing();
  renderTicket();
  showPlace('start');
  // Whoever asks for this window again means what it was opened for. Its page's own address names the security that it has gone on to.
  document.addEventListener('zunt:asked-again', () => {
    const symbol = new URL((window.frameElement as HTMLIFrameElement).src).searchParams.get('symbol');
    if (symbol) showSecurity(symbol);
    // Whoever writes there already stays at their words.
    showPlace('nearest');
  });
}

/** The bank's staff come from their own desk, and a company's owner from the register. */
function showPlace(block: ScrollLogicalPosition): void {
  const asked = new URLSearchParams(location.search);
  const tab = asked.get('tab');
  if (tab !== 'admin' && tab !== 'list') return;
  const listing = asked.get('listing');
  if (listing) leadToListing(listing);
  showTab(tab);
  $('#portfolio').scrollIntoView({ block });
}
