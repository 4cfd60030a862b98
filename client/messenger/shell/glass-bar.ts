// The ten glass buttons under the chats: the way to the platform's other places.
import { CHAT_WINDOW, COCKPIT_PART } from '#page/page-flags.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { appsPlace, glassRow, type Place, placeOf } from '../rules/glass-ten.ts';
import { state } from '../state.ts';
import '../glass-ten.css';
import './glass-bar.css';

const isFramed = window !== window.parent;
/** A page around that has these areas is always asked for them. */
const ASKED_FOR = ['mail', 'home', 'land'];

export function installGlassBar(): void {
  // The desk has the ten buttons beside the column.
  if (!CHAT_WINDOW || COCKPIT_PART) return;
  const row = h('div');
  // Of constant names alone.
  row.innerHTML = glassRow();
  const bar = h('nav', { id: 'chatGlassbar', class: `chat-glassbar${isFramed ? ' is-framed' : ''}`, 'aria-label': 'ZUNT Land' }, row);
  $('#chatContacts').append(bar);
  bar.addEventListener('click', ({ target }) => {
    const area = (target as Element).closest<HTMLElement>('.glass-ten')?.dataset.area;
    if (area === 'messages') $('#chatContactList').scrollTo({ top: 0, behavior: 'smooth' });
    else if (area === 'apps') openApps();
    else if (area) goTo(area);
  });
}

const open = ({ address, ...options }: Place): unknown => window.zuntDesktopWindow?.(address, options);

function openApps(): void {
  const place = appsPlace(navigator.userAgent, !!window.zuntDesktop?.openWindow);
  if (typeof place === 'string') window.top!.location.assign(place);
  else open(place);
}

function goTo(area: string): void {
  if (isFramed && (ASKED_FOR.includes(area) || takesAreas())) {
    parent.postMessage({ source: 'zunt-window', type: 'goto', area }, location.origin);
    return;
  }
  const place = placeOf(area, state.profile);
  if (place) open(place);
}

/** Whether the page around leads to the platform's places itself. The office leaves that to the chat. */
export function takesAreas(): boolean {
  try {
    return typeof window.parent.zuntWindowGoto === 'function';
  } catch {
    // Another site's page.
    return false;
  }
}
