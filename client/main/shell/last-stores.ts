import { recall } from '#page/device/device-storage.ts';
import { orStandIn } from '#page/files/second-try.ts';
import { deskWindows } from '#page/own-windows/device.ts';
import { h } from '#ui/h.ts';
import { isPlainPress } from '#ui/is-plain-press.ts';
import { $ } from '../dom.ts';
import { type LastStore, lastStores } from '../rules/last-stores.ts';
import { goToPage, sayLineGone } from '../start/line-gone.ts';

const NOTED_STORES = 'zuntLastStores';

/** Draws the row of last visited stores and keeps it current. */
export function bindLastStores(): void {
  renderLastStores();
  addEventListener('storage', ({ key }) => (key === NOTED_STORES || key === null) && renderLastStores());
  addEventListener('pageshow', ({ persisted }) => persisted && renderLastStores());
}

function renderLastStores(): void {
  const stores = lastStores(recall(NOTED_STORES));
  $('#lastStoresRow').replaceChildren(...stores.map(storeLink));
  $('#lastStores').hidden = stores.length === 0;
  document.documentElement.classList.toggle('has-last-stores', stores.length > 0);
}

function storeLink(store: LastStore): HTMLAnchorElement {
  const { path, name, title, picture } = store;
  const initial = new Text(([...name.trim()][0] ?? '').toUpperCase());
  const image = picture && orStandIn(h('img', { alt: '', loading: 'lazy', decoding: 'async', draggable: 'false', src: picture }), initial);
  return h(
    'a',
    { class: 'last-store', href: path, title, onclick: (event) => openLastStore(event, store) },
    h('span', { class: 'last-store-picture', 'aria-hidden': 'true' }, image || initial),
    h('span', { class: 'last-store-name' }, name),
  );
}

function openLastStore(event: MouseEvent, { path, name }: LastStore): void {
  if (!isPlainPress(event)) return;
  event.preventDefault();
  const address = new URL(path, location.origin);
  const title = name || 'Store';
  if (!navigator.onLine) sayLineGone();
  else if (deskWindows()) window.zuntDesktopWindow?.(address.href, { name: 'store', title, width: 1440, height: 900 });
  else
    void import('../own-windows/land-window.ts').then(
      ({ openLandFrame }) => openLandFrame(address.pathname, title),
      () => goToPage(address.pathname),
    );
}
