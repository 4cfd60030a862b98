// The ten glass buttons on the desk: the way to everything else.
import { appsPlace, type Place, placeOf } from '#messenger/rules/glass-ten.ts';
import { bringChatsBack } from './column-chats.ts';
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
  if (bringChatsBack()) return;
  const chats = frame.contentDocument;
  if (chats?.body.classList.contains('chat-open')) chats.getElementById('chatBack')?.click();
  chats?.getElementById('chatContacts')?.scrollTo({ top: 0, behavior: calm.matches ? 'auto' : 'smooth' });
}

function openArea(area: string): void {
  const place = placeOf(area, $('#glassRow').dataset.profile ?? '');
  if (place) open(place);
}

function openApps(): void {
  const place = appsPlace(navigator.userAgent, !!window.zuntDesktop?.openWindow);
  if (typeof place === 'string') location.assign(place);
  else open(place);
}

function open({ address, ...options }: Place): void {
  if (!window.zuntDesktopWindow?.(address, options)) location.assign(address);
}
