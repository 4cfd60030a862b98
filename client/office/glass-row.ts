// The ten glass buttons on the desk: the way to everything else.
import { placeOf } from '#messenger/rules/glass-ten.ts';
import type { LaunchOptions } from '#windows/bridges.ts';
import { $ } from './dom.ts';
import { bringColumnForward } from './in-front.ts';

const calm = matchMedia('(prefers-reduced-motion: reduce)');

export function installGlassRow(): void {
  $('#glassRow').addEventListener('click', ({ target }) => {
    const area = (target as Element).closest<HTMLElement>('.glass-ten')?.dataset.area;
    if (area === 'messages') showChats();
    else if (area === 'apps') openApps();
    else if (area) openArea(area);
  });
}

function showChats(): void {
  bringColumnForward();
  const frame = $('#columnFrame');
  frame.focus();
  const chats = frame.contentDocument;
  if (chats?.body.classList.contains('chat-open')) chats.getElementById('chatBack')?.click();
  chats?.getElementById('chatContacts')?.scrollTo({ top: 0, behavior: calm.matches ? 'auto' : 'smooth' });
}

function openArea(area: string): void {
  const place = placeOf(area, $('#glassRow').dataset.profile ?? '');
  if (!place) return;
  const { address, ...options } = place;
  open(address, options);
}

/** Inside the platform's apps one chooses between them; anywhere else one gets them. */
function openApps(): void {
  if (!navigator.userAgent.includes('ZUNTLandApp')) open('/register#download', { name: 'apps', title: 'APPs', width: 1100, height: 900 });
  else if (window.zuntDesktop?.openWindow) open('/app?own=1', { name: 'zunt-app-selector', title: 'APPs', width: 720, height: 540 });
  else location.assign('/app');
}

function open(address: string, options: LaunchOptions): void {
  if (!window.zuntDesktopWindow?.(address, options)) location.assign(address);
}
