// Who shows a panel's Full size and Close: its page where it has controls of its own, the chat's header once its sheet has room
// for them, else the desk's bar. No panel is ever without a way to close it.
import { h } from '#ui/h.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import type { Panel } from '../bridges.ts';
import { pageIn } from '../frames.ts';
import { countsOnDesk, panelPage } from '../rules/panel-page.ts';
import { windowIcon } from '../window-icon.ts';
import { closePanel } from './closing.ts';
import { fitSeen } from './placing.ts';
import { button, desk, frameOf, onPhone } from './state.ts';

const OWN_CLOSE = '[data-page-close], [data-own-close], button[aria-label="Close settings"], button[aria-label="Close window"]';

/** How often a page that closes itself is looked at. */
const LOOK_MS = 1000;

/** Shows or hides the desk's bar with its two buttons. */
export function showBar(panel: Panel, shown: boolean): void {
  if (shown === (panel.dataset.zuntChatControls === '1')) return;
  if (shown) {
    panel.dataset.zuntChatControls = '1';
    const onclick = () => closePanel(panel);
    const looks = { type: 'button', 'data-legacy-chat-close': '', 'aria-label': 'Close', title: 'Close' };
    panel.querySelector('.room-window-actions')!.append(h('button', { ...looks, onclick }, windowIcon('close')));
  } else {
    delete panel.dataset.zuntChatControls;
    panel.querySelector('[data-legacy-chat-close]')!.remove();
  }
  // The page is told which corner to keep free.
  if (panel.isConnected) fitSeen(panel);
}

/** Settles the controls for the document that a panel has loaded. Returns what ends the watch over it. */
export function bindControls(panel: Panel): () => void {
  const page = pageIn(frameOf(panel));
  const address = page && new URL(page.location.href);
  const kind = address && panelPage(address);
  if (page && kind === 'chat') return bindChat(panel, page);
  if (kind === 'own' || kind === 'letter') return awaitOwnClose(panel);
  showBar(panel, !address || countsOnDesk(address) || !shows(page, OWN_CLOSE));
  return () => {};
}

const shows = (page: Window | undefined, controls: string): boolean =>
  [...(page?.document.querySelectorAll(controls) ?? [])].some((control) => control.checkVisibility({ visibilityProperty: true }));

/** A page that closes itself has no bar, except while it shows nothing to close it by: it waits, hangs or has failed. */
export function awaitOwnClose(panel: Panel): () => void {
  const timer = setInterval(() => {
    if (panel.isConnected) showBar(panel, !shows(pageIn(frameOf(panel)), `${OWN_CLOSE}, [aria-label^="Close"]`));
    else clearInterval(timer);
  }, LOOK_MS);
  return () => clearInterval(timer);
}

/** The chat's header takes the two buttons over while its sheet lays them out there, and gives them back otherwise. */
function bindChat(panel: Panel, page: Window): () => void {
  const { document: chat } = page;
  const ended = new AbortController();
  const { signal } = ended;
  const find = <Found extends HTMLElement>(selector: string) => chat.querySelector<Found>(selector);
  let embedded = false;

  function update(): void {
    const { body } = chat;
    if (signal.aborted || !panel.isConnected || !body) return;
    const full = find<HTMLButtonElement>('#chatFullscreen');
    const close = find<HTMLButtonElement>('#chatClose');
    const head = find('#chatHead');
    const tools = find('#chatContacts .chat-find-tools');
    const asked = embedded || body.classList.contains('zunt-chat-parent-close');
    const hasRoom = asked && page.getComputedStyle(body).getPropertyValue('--cix-inline-window-controls').trim() === '1';
    if (hasRoom && full && close && head && tools) {
      embedded = true;
      const home = body.classList.contains('chat-open') ? head : tools;
      if (full.parentElement !== home || close.parentElement !== home) home.append(full, close);
      setClass(body, 'zunt-chat-controls-embedded', true);
      setClass(body, 'zunt-chat-parent-close', false);
      setHidden(full, onPhone());
      setHidden(close, false);
      copyState(button(panel, 'max'), full);
      showBar(panel, false);
      return;
    }
    if (embedded) {
      embedded = false;
      setClass(body, 'zunt-chat-controls-embedded', false);
      setClass(body, 'zunt-chat-parent-close', true);
      for (const control of [full, close]) if (control) setHidden(control, true);
    }
    showBar(panel, true);
  }

  function pressed(event: MouseEvent): void {
    const control = (event.target as Element).closest<HTMLButtonElement>('#chatFullscreen, #chatClose');
    if (!embedded || !panel.isConnected || !control || control.hidden || control.disabled) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (control.id === 'chatClose') closePanel(panel);
    else if (!onPhone()) button(panel, 'max').click();
    update();
  }

  // Every new message changes the chat's page, so a burst of changes is looked at once.
  const soon = onceAFrame(update);
  const watch = new MutationObserver((records) => {
    if (!panel.isConnected) end();
    else if (records.some(({ target }) => concernsControls(target))) soon();
  });
  const concernsControls = (target: Node): boolean =>
    [chat.body, chat.head, panel, desk.layer].includes(target as HTMLElement) ||
    (target as Element).matches('#chatHead, #chatContacts, #chatFullscreen, #chatClose, .chat-find-tools, .chat-find');
  function end(): void {
    ended.abort();
    watch.disconnect();
  }

  const early = { capture: true, signal };
  chat.addEventListener('click', pressed, early);
  chat.addEventListener('load', (event) => (event.target as Element).matches?.('link') && update(), early);
  page.addEventListener('resize', soon, { signal });
  watch.observe(chat.body, { attributeFilter: ['class', 'hidden'], childList: true, subtree: true });
  watch.observe(chat.head, { childList: true });
  watch.observe(panel, { attributeFilter: ['class'] });
  watch.observe(desk.layer!, { childList: true });
  update();
  return end;
}

function setClass(element: Element, name: string, on: boolean): void {
  if (element.classList.contains(name) !== on) element.classList.toggle(name, on);
}

function setHidden(control: HTMLElement, hidden: boolean): void {
  if (control.hidden !== hidden) control.hidden = hidden;
}

function copyState(from: HTMLButtonElement, to: HTMLButtonElement): void {
  for (const name of ['aria-pressed', 'aria-label', 'title']) {
    const value = from.getAttribute(name) ?? '';
    if (to.getAttribute(name) !== value) to.setAttribute(name, value);
  }
}
