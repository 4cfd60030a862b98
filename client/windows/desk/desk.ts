// The floating desk: other pages of the site in panels over this one. One in a window; framed pages use the one around them.
import { onceAFrame } from '#ui/once-a-frame.ts';
import type { Desk, Panel, PanelOptions } from '../bridges.ts';
import { pageIn, pageWithDesk } from '../frames.ts';
import { keyboardIsGivenBack } from '../keyboard/writing-on.ts';
import { ownAddress, panelIdentity, panelKey } from '../rules/launch-address.ts';
import { asksForBank, chatsAsked, placeAsked } from '../rules/panel-page.ts';
import { closeByBack } from './closing.ts';
import { detach } from './detach.ts';
import { relay, takeMessages } from './messages.ts';
import { buildPanel } from './panel.ts';
import { takeFocus } from './panel-focus.ts';
import { coverFloating, docked, fitSeen, front, keepWhole, letWindowsForward, uncoverFloating } from './placing.ts';
import { desk, frameOf, onPhone, openPanels, panels } from './state.ts';
import { syncWindowTheme } from './theme.ts';

/** The sheet of the desk, for pages that do not carry it themselves. */
export interface DeskLook {
  style: string;
  nonce: string;
}

let look: DeskLook | undefined;
let heedsPages = true;
let furtherPanels = 0;

/** Makes the desk of this window, or gives back the one that it has. */
export function startZuntWindows(style?: DeskLook, listen = true): Desk {
  if (window.zuntWindows) return window.zuntWindows;
  look = style;
  heedsPages = listen;
  if (look && !look.nonce && !document.querySelector('[data-zunt-window-style]')) {
    // Pages that allow no inline styles get the look from the site's sheet.
    const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href: '/public-app-window' });
    link.dataset.zuntWindowStyle = '';
    document.head?.append(link);
  }
  const bridge: Desk = {
    open,
    detach,
    front: bringForward,
    fitSeen,
    relay,
    get layer() {
      return layer();
    },
  };
  window.zuntWindows = bridge;
  return bridge;
}

function open(key: string, link: string, options: PanelOptions = {}): Panel | boolean | null {
  const address = ownAddress(link, new URL(location.origin));
  if (!address) return null;
  const owner = pageWithDesk();
  if (owner && owner !== window) return owner.zuntWindows!.open(key, address.href, options);
  if (window !== window.parent) return null;

  const app = window.zuntNativeDesktop?.() ?? window.zuntDesktop;
  if (app?.openWindow) {
    address.searchParams.set('own', '1');
    return (
      app.openWindow(address.href, { name: String(key), title: nativeTitle(), width: options.width, height: options.height }) !== false
    );
  }
  if (address.searchParams.get('own') === '1') address.searchParams.delete('own');

  layer();
  // A sign-in lies over everything anyway, and nobody may have asked for it.
  if (!options.onTop) coverFloating();
  const identity = panelIdentity(String(key), address);
  const there = openPanels();
  const shown =
    there.find((panel) => panel.dataset.zuntPanelIdentity === identity) ??
    there.find(showsChats(address)) ??
    there.find(showsPlace(address)) ??
    (asksForBank(address) ? there.find(showsOwnBank) : undefined);
  if (shown) {
    shown.unfold();
    bringForward(shown);
    takeFocus(shown, options);
    // It isn't loaded again, and may have gone on from what its address asks for.
    pageIn(frameOf(shown))?.document.dispatchEvent(new Event('zunt:asked-again'));
    return shown;
  }
  const mark = panelKey(String(key));
  const taken = panels().some((panel) => panel.dataset.embed === mark);
  const panel = buildPanel(taken ? `${mark}-view-${++furtherPanels}` : mark, address, options);
  panel.dataset.zuntPanelIdentity = identity;
  fitSeen(panel);
  closeByBack(panel);
  return panel;
}

/** On a phone it hides the others, and Back leaves it first. */
function bringForward(panel: Panel): void {
  front(panel);
  window.zuntBackFirst?.(frameOf(panel));
}

/** Several addresses lead to the chats. A second window of them would show the same half-typed words. */
function showsChats(address: URL): (panel: Panel) => boolean {
  const mailbox = chatsAsked(address);
  const isTheirs = (panel: Panel): boolean => !mailbox || pageIn(frameOf(panel))?.document.body?.dataset.ixoProfile === mailbox;
  return (panel) => mailbox !== undefined && panel.dataset.zuntChatWindow === '1' && isTheirs(panel);
}

/** The assistant leads by addresses of his own to what the other buttons open: a second window would lie over the letter that is written. */
function showsPlace(address: URL): (panel: Panel) => boolean {
  const asked = placeAsked(address);
  return (panel) => {
    const page = asked && pageIn(frameOf(panel));
    // The exchange writes the tab that is open behind its address.
    const shown = page && placeAsked(new URL(page.location.pathname + page.location.search, address));
    return !!shown && shown.place === asked!.place && [page!.document.body?.dataset.ixoProfile, ''].includes(asked!.mailbox);
  };
}

/** A second one would hide a half-typed transfer. Visitors find an example at the same addresses, or are asked to sign in. */
function showsOwnBank(panel: Panel): boolean {
  const page = pageIn(frameOf(panel));
  return !!page?.document.querySelector('[data-bank][data-mode="member"]') && asksForBank(new URL(page.location.href));
}

/** The Mac app shows a native title; a blank sign keeps it empty. */
export const nativeTitle = (host: Window = window): string => (host.webkit?.messageHandlers?.zuntDesk ? '\u2800' : '');

function layer(): HTMLElement {
  if (desk.layer) return desk.layer;
  const made = document.createElement('div');
  made.className = 'room-windows';
  made.classList.toggle('is-phone', onPhone());
  document.body.append(made);
  desk.layer = made;
  if (look && getComputedStyle(made).position !== 'fixed') {
    const style = Object.assign(document.createElement('style'), { textContent: look.style, nonce: look.nonce });
    document.head?.append(style);
  }
  watch(made);
  return made;
}

function watch(made: HTMLElement): void {
  // A turned screen or a keyboard sends many of these; one frame answers them all.
  let resized = false;
  const fitSoon = onceAFrame(() => {
    if (resized) keepWhole();
    resized = false;
    fitSeen();
    syncWindowTheme();
  });
  const refit = (): void => {
    resized = true;
    fitSoon();
  };
  window.visualViewport?.addEventListener('resize', fitSoon);
  window.visualViewport?.addEventListener('scroll', fitSoon);
  new ResizeObserver(fitSoon).observe(made);
  window.addEventListener('resize', refit);
  matchMedia('(pointer: coarse)').addEventListener('change', refit);
  navigator.windowControlsOverlay?.addEventListener('geometrychange', syncWindowTheme);
  new MutationObserver(() => {
    if (desk.moving && !desk.moving.panel.isConnected) desk.moving.end();
    uncoverFloating();
    docked();
  }).observe(made, { childList: true });
  for (const use of ['pointerdown', 'focusin'])
    document.addEventListener(
      use,
      ({ target }) => !keyboardIsGivenBack() && (target as Element).closest('dialog, [aria-modal="true"]') && letWindowsForward(),
      { capture: true },
    );
  if (heedsPages) takeMessages();
}
