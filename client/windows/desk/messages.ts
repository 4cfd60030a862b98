// What the pages in panels ask of the desk. The office answers "open-window", "open-meeting" and "notice" itself.
import { h } from '#ui/h.ts';
import { showNotice } from '#ui/notice.ts';
import type { DeskMessage, Panel } from '../bridges.ts';
import { closePanel, removePanel, setAside } from './closing.ts';
import { fitSeen, front, moveTo, setFull, standBeside } from './placing.ts';
import { frameOf, onPhone, panels } from './state.ts';
import { syncWindowTheme } from './theme.ts';

export function takeMessages(): void {
  window.addEventListener('message', ({ origin, source, data }) => {
    if (origin !== location.origin || !source) return;
    const panel = panels().find((each) => frameOf(each).contentWindow === source);
    if (panel) relay(panel, data ?? {});
  });
}

export function relay(panel: Panel, { source, type, ...fields }: DeskMessage): void {
  const fromCards = source === 'zunt-cards';
  if (!fromCards && source !== 'zunt-window') return;
  const state = (name: string): boolean => panel.classList.contains(name);
  // A page whose panel has no bar moves and enlarges it by its own header.
  const steers = (fromCards || state('is-bare')) && !onPhone();

  if (type === (fromCards ? 'close' : 'done')) removePanel(panel);
  // A page that still sends something: nobody needs to see that.
  else if (type === 'aside' && !fromCards) setAside(panel, !!fields.on);
  else if (type === 'notice' && !fromCards && !window.zuntShowsNotices) tell(fields);
  else if (type === 'move' && steers && !state('is-max') && !state('is-docked')) {
    // A press inside the frame never reaches the panel, so this brings it to the front.
    front(panel);
    moveTo(panel, panel.offsetLeft + pixels(fields.dx), panel.offsetTop + pixels(fields.dy));
    fitSeen(panel);
  } else if (type === 'beside' && !onPhone() && !state('is-max') && !state('is-docked')) {
    standBeside(panel, pixels(fields.left), pixels(fields.width));
  } else if (type === 'full' && steers) {
    front(panel);
    setFull(panel, fromCards ? fields.on !== false : !!fields.on);
    fitSeen(panel);
    syncWindowTheme();
  } else if (type === 'stepped' && !fromCards) panel.markStepped();
  else if (type === 'goto' && !fromCards && (state('is-bare') || panel.dataset.zuntChatWindow === '1'))
    goTo(String(fields.area ?? ''), { remove: () => closePanel(panel) });
}

/** What a panel's page had to say when it closed, such as that a mail was sent. */
function tell({ message, error, duration }: DeskMessage): void {
  const region = document.querySelector<HTMLElement>('.toast-region') ?? h('div', { class: 'toast-region', role: 'status' });
  if (!region.isConnected) document.body.append(region);
  showNotice(region, String(message ?? ''), error ? 'error' : '', typeof duration === 'number' ? duration : undefined);
}

const pixels = (value: unknown): number => (Number.isFinite(value) ? Number(value) : 0);

/** Leads to an area of the platform for the chat that floats over this page. */
function goTo(area: string, asking: { remove(): void }): void {
  if (window.zuntWindowGoto?.(area, asking)) return;
  if (area === 'land' && document.querySelector('.landing-quick')) asking.remove();
  else if (area === 'land') location.assign('/marketplace');
  else if (area === 'home' || area === 'mail') location.assign('/?app=1&view=mail');
  else if (area === 'contacts') window.zuntWindows?.open('own-contacts', '/?embed=contacts&window=1', { title: 'Vadozud Evereravo' });
}
