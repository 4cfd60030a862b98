// An installed app whose title bar belongs to the page paints its window controls in the outer page's theme colour. While a panel
// covers the whole window, that colour is the one of the panel's page.
import type { Panel } from '../bridges.ts';
import { pageIn } from '../frames.ts';
import { desk, frameOf, levelOf, openPanels } from './state.ts';

const THEME = 'meta[name="theme-color"]';
const NO_COLOUR = ['', 'inherit', 'initial', 'unset', 'revert', 'revert-layer', 'currentcolor', 'transparent'];

/** The page's own tag while it shows a panel's colour. */
let borrowed: { tag: HTMLMetaElement; created: boolean; own: string | null; written: string; watch: MutationObserver } | undefined;
let source: { page: Window; watch: MutationObserver } | undefined;

export function syncWindowTheme(): void {
  const page = pageFillingWindow();
  if (source?.page !== page) {
    source?.watch.disconnect();
    source = page && { page, watch: new MutationObserver(syncWindowTheme) };
    if (page) source?.watch.observe(page.document.head, { childList: true, subtree: true, attributeFilter: ['content', 'name', 'media'] });
  }
  const colour = page ? colourOf(page) : '';
  if (borrowed && (borrowed.tag.content !== borrowed.written || borrowed.watch.takeRecords().length > 0)) {
    // The page's own theme wrote the tag meanwhile: that is what it gets back.
    borrowed.own = borrowed.tag.getAttribute('content');
    borrowed.created = false;
  }
  borrowed?.watch.disconnect();
  if (colour) lend(colour);
  else giveBack();
}

function pageFillingWindow(): Window | undefined {
  if (!navigator.windowControlsOverlay?.visible || window !== window.parent || window.zuntNativeDesktop?.()?.openWindow) return undefined;
  const shown = openPanels().filter(
    (panel) => !panel.classList.contains('is-collapsed') && panel.checkVisibility({ visibilityProperty: true }),
  );
  const front = shown.reduce<Panel | undefined>((top, panel) => (top && levelOf(top) > levelOf(panel) ? top : panel), undefined);
  if (!front) return undefined;
  const { left, top, right, bottom } = front.getBoundingClientRect();
  // The desk begins below the title bar.
  const room = desk.layer!.getBoundingClientRect();
  const covers = left <= room.left + 1 && top <= room.top + 1 && right >= room.right - 1 && bottom >= room.bottom - 1;
  return covers ? pageIn(frameOf(front)) : undefined;
}

function colourOf(page: Window): string {
  const tags = [...page.document.querySelectorAll<HTMLMetaElement>(THEME)];
  const colour = tags.find(({ media }) => !media || page.matchMedia(media).matches)?.content.trim() ?? '';
  const usable = !NO_COLOUR.includes(colour.toLowerCase()) && !/var\(/i.test(colour) && CSS.supports('color', colour);
  return usable ? colour : '';
}

function lend(colour: string): void {
  if (!borrowed) {
    const found = document.querySelector<HTMLMetaElement>(THEME);
    const tag = found ?? document.head.appendChild(Object.assign(document.createElement('meta'), { name: 'theme-color' }));
    borrowed = { tag, created: !found, own: tag.getAttribute('content'), written: '', watch: new MutationObserver(syncWindowTheme) };
  }
  if (borrowed.tag.content !== colour) borrowed.tag.content = colour;
  borrowed.written = colour;
  borrowed.watch.observe(borrowed.tag, { attributeFilter: ['content'] });
}

function giveBack(): void {
  if (!borrowed) return;
  const { tag, created, own } = borrowed;
  borrowed = undefined;
  if (created) tag.remove();
  else if (own === null) tag.removeAttribute('content');
  else tag.content = own;
}
