// The bond page's tabs, and the bands of buttons that scroll sideways.
import { pageData } from '#page/page-data.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import type { BondPageData } from '../rules/bond.ts';
import { loadChart } from './chart.ts';
import { openFirstDocument } from './documents.ts';

export const all = <Found extends HTMLElement = HTMLElement>(selector: string): Found[] => [...document.querySelectorAll<Found>(selector)];
export const find = <Found extends HTMLElement = HTMLElement>(selector: string): Found => document.querySelector<Found>(selector)!;
export const data = pageData<BondPageData>() as BondPageData;

const EDGE = 2;
const LINE = 16;

function toMiddle(button: HTMLElement): void {
  const band = button.parentElement!;
  if (band.scrollWidth <= band.clientWidth) return;
  const inside = button.offsetLeft - band.offsetLeft;
  band.scrollTo({ left: Math.max(0, inside - (band.clientWidth - button.offsetWidth) / 2), behavior: 'smooth' });
}

/** False when there is no such tab; then nothing changes. */
export function showTab(key: string, { silent = false } = {}): boolean {
  const tabs = all('.ex-tab');
  const chosen = tabs.find(({ dataset }) => dataset.tab === key);
  if (!chosen) return false;
  for (const tab of tabs) {
    tab.classList.toggle('active', tab === chosen);
    tab.ariaSelected = String(tab === chosen);
    tab.tabIndex = tab === chosen ? 0 : -1;
  }
  toMiddle(chosen);
  for (const panel of all('.ex-panel')) panel.hidden = panel.dataset.panel !== key;
  if (key === 'chart') loadChart();
  if (key === 'documents') openFirstDocument();
  if (silent) return true;
  try {
    history.replaceState(history.state, '', `#${key}`);
  } catch {
    // The tab shows all the same.
  }
  find('#exCenter').scrollIntoView({ behavior: 'smooth', block: 'start' });
  return true;
}

/** On a phone Back leads to the tab before. */
export function chooseTab(key: string): void {
  const before = find('.ex-tab.active').dataset.tab!;
  if (key !== before) letBackUndo(() => showTab(before));
  showTab(key);
}

/** Fades the edges behind which more follows, and lets a wheel turn sideways until the band ends. */
function bandScroll(band: HTMLElement | null): void {
  if (!band) return;
  const left = (): number => band.scrollWidth - band.clientWidth - band.scrollLeft;
  const mark = (): void => {
    band.classList.toggle('ex-band-l', band.scrollLeft > EDGE);
    band.classList.toggle('ex-band-r', left() > EDGE);
  };
  mark();
  band.addEventListener('scroll', onceAFrame(mark), { passive: true });
  addEventListener('resize', onceAFrame(mark));
  band.addEventListener(
    'wheel',
    (event) => {
      const { deltaX, deltaY, deltaMode } = event;
      const isOver = deltaY > 0 ? left() <= EDGE : band.scrollLeft <= EDGE;
      if (Math.abs(deltaY) <= Math.abs(deltaX) || band.scrollWidth <= band.clientWidth || isOver) return;
      event.preventDefault();
      band.scrollLeft += deltaY * (deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE : 1);
    },
    { passive: false },
  );
}

export function startTabs(): void {
  const band = find('#exTabs');
  for (const tab of all('.ex-tab')) tab.addEventListener('click', () => chooseTab(tab.dataset.tab!));
  band.addEventListener('keydown', (event) => {
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    const tabs = all('.ex-tab');
    const next = step && tabs[(tabs.indexOf(document.activeElement as HTMLElement) + step + tabs.length) % tabs.length];
    if (!next) return;
    event.preventDefault();
    next.focus();
    next.click();
  });
  for (const one of [band, document.querySelector<HTMLElement>('.ex-chart-tabs'), document.querySelector<HTMLElement>('#exTsChips')])
    bandScroll(one);
  const more = find('#exTabsMore');
  const offer = (): void => {
    more.hidden = band.scrollWidth - band.clientWidth - band.scrollLeft <= EDGE;
  };
  offer();
  band.addEventListener('scroll', onceAFrame(offer), { passive: true });
  addEventListener('resize', onceAFrame(offer));
  more.addEventListener('click', () => band.scrollBy({ left: Math.round(band.clientWidth * 0.7), behavior: 'smooth' }));
}
