// Builds a panel: a page of the site in a frame, with the desk's controls and the strips by which it is moved and sized.
import { h } from '#ui/h.ts';
import type { Panel, PanelOptions } from '../bridges.ts';
import { pageIn, whenUsedIn } from '../frames.ts';
import { whenPageLost } from '../lost/lost-pages.ts';
import { EDGES, openingSize, openingSpot } from '../rules/geometry.ts';
import { panelPage } from '../rules/panel-page.ts';
import { windowIcon } from '../window-icon.ts';
import { stepBack } from './closing.ts';
import { awaitOwnClose, bindControls, showBar } from './panel-controls.ts';
import { noteLeftField, noteWayBack, takeFocus } from './panel-focus.ts';
import { bindHandle, bindHeading } from './panel-gestures.ts';
import { docked, fitSeen, front, setFolded, setFull } from './placing.ts';
import { desk, onPhone, panels, put, view } from './state.ts';
import { syncWindowTheme } from './theme.ts';

const MAY = 'camera; microphone; fullscreen; clipboard-write; autoplay; display-capture; payment *';

export function buildPanel(key: string, address: URL, options: PanelOptions): Panel {
  const title = options.title ?? '';
  const control = (act: string, label: string, icon: SVGSVGElement, onclick: () => void, pressed?: 'false') =>
    h('button', { type: 'button', 'data-act': act, 'aria-label': label, title: label, 'aria-pressed': pressed, onclick }, icon);
  const state = (name: string): boolean => panel.classList.contains(name);

  const bar = h(
    'header',
    { class: 'room-window-bar', role: 'group', 'aria-label': 'Window', 'data-name': title },
    h(
      'span',
      { class: 'room-window-actions' },
      control('refresh', 'Refresh', windowIcon('refresh'), refresh),
      control('back', 'Back', windowIcon('back'), () => stepBack(panel)),
      control('min', 'Minimise', windowIcon('fold'), () => changeShape(() => setFolded(panel, !state('is-collapsed'))), 'false'),
      control('max', 'Full size', windowIcon('expand', 'restore'), () => changeShape(() => setFull(panel, !state('is-max'))), 'false'),
    ),
  );
  const frame = h('iframe', { title, allow: MAY, src: address.href });
  const edges = EDGES.map((edge) =>
    h('span', {
      class: 'room-window-edge',
      'aria-hidden': 'true',
      'data-edge': edge,
      title: 'Drag the outer edge to resize; drag just inside to move',
    }),
  );
  const section = h('section', { class: 'room-window zunt-loading', 'data-embed': key, role: 'dialog', 'aria-label': title, tabindex: -1 });
  const lost = h(
    'p',
    { class: 'room-window-lost', role: 'status', hidden: true },
    'No connection. This opens as soon as the line is back.',
  );
  section.append(bar, frame, lost, ...edges);
  const panel: Panel = Object.assign(section, {
    loads: 0,
    stepped: 0,
    unfold: () => changeShape(() => setFolded(panel, false)),
    markStepped() {
      panel.stepped = performance.now();
    },
  });

  function changeShape(change: () => void): void {
    if (onPhone()) return;
    change();
    fitSeen(panel);
    syncWindowTheme();
  }

  function refresh(): void {
    panel.classList.add('zunt-loading');
    panel.loads -= 1;
    try {
      frame.contentWindow!.location.reload();
    } catch {
      // Another site's page cannot be told to load again.
      frame.setAttribute('src', frame.src);
    }
  }

  const page = panelPage(address);
  if (page === 'letter') panel.dataset.zuntLetterWindow = '1';
  if (page === 'chat') panel.dataset.zuntChatWindow = '1';
  panel.classList.toggle('is-bare', !!options.bare);
  panel.classList.toggle('is-docked', !!options.dock);
  panel.classList.add('has-controls');

  let endWatch = (): void => {};
  if (page === 'chat' || page === 'other') showBar(panel, true);
  else endWatch = awaitOwnClose(panel);
  frame.addEventListener('load', () => {
    panel.loads += 1;
    endWatch();
    endWatch = bindControls(panel);
    bindHeading(panel);
    noteLeftField(panel);
    panel.classList.remove('zunt-loading');
    fitSeen(panel);
    syncWindowTheme();
    // The page goes on where its window took the focus, unless the person has moved on meanwhile.
    if (document.activeElement === panel) takeFocus(panel);
  });
  const use = (): void => {
    front(panel);
    window.zuntBackFirst?.(frame);
    noteWayBack(panel);
  };
  panel.addEventListener('pointerdown', use, { capture: true });
  // Its buttons are seen when the keyboard reaches them.
  bar.addEventListener('focusin', () => front(panel));
  whenUsedIn(frame, use);
  bringPageAgain(panel, frame, lost, refresh);
  bar.addEventListener('dblclick', (event) => {
    if (!(event.target as Element).closest('button')) changeShape(() => setFull(panel, !state('is-max')));
  });
  bindHandle(panel, bar);
  for (const [index, edge] of edges.entries()) bindHandle(panel, edge, EDGES[index]);

  const size = openingSize(view(), options);
  const others = panels().map(({ style }) => ({ left: Number.parseFloat(style.left), top: Number.parseFloat(style.top) }));
  const spot = options.dock ? { left: innerWidth - size.width, top: 0 } : openingSpot(view(), size, others, keptAtSides());
  put(panel, { ...size, ...spot });
  desk.layer!.append(panel);
  if (options.onTop) liftOut(panel);
  if (options.dock) docked();
  front(panel);
  takeFocus(panel, options);
  return panel;
}

/** A page that takes longer to begin is not on its way. */
const SILENT_MS = 8000;

/** Loads a page `again` that was lost on the line, and says so meanwhile in place of the browser's own words. */
function bringPageAgain(panel: Panel, frame: HTMLIFrameElement, words: HTMLElement, again: () => void): void {
  const say = (): void => {
    panel.classList.add('zunt-loading');
    words.hidden = false;
  };
  whenPageLost(frame, again, say);
  // A dead line gives no answer at all. A page that has begun is on its way, however long its files take.
  const dead = setTimeout(() => pageIn(frame)?.document.URL === 'about:blank' && say(), SILENT_MS);
  frame.addEventListener('load', () => {
    clearTimeout(dead);
    words.hidden = true;
  });
}

/** What panels lift into the page lies over the desk. An older browser leaves the panel below it. */
function liftOut(panel: Panel): void {
  panel.popover = 'manual';
  panel.showPopover?.();
}

/** How far from its sides a page with a desk keeps what new panels leave free. */
function keptAtSides(): { left: number; right: number } {
  const kept = { left: 0, right: 0 };
  for (const part of document.querySelectorAll('[data-beside-windows]')) {
    const { left, right } = part.getBoundingClientRect();
    if (left < innerWidth / 4 && right < innerWidth / 2) kept.left = Math.max(kept.left, right);
    else if (left > innerWidth / 2 && right > (3 * innerWidth) / 4) kept.right = Math.max(kept.right, innerWidth - left);
  }
  return kept;
}
