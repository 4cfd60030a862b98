// Shows articles in a popup, on every page that carries them. Runs once, after the page's markup.
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import './bridge.ts';

/** An article has one date, wherever it is read. */
const LONG_DATE: Intl.DateTimeFormatOptions = { year: 'numeric', month: 'long', day: 'numeric', timeZone: 'UTC' };

function longDate(time: string): string {
  try {
    return new Intl.DateTimeFormat(undefined, LONG_DATE).format(new Date(time));
  } catch {
    return '';
  }
}

for (const time of document.querySelectorAll<HTMLElement>('[data-published]:not([data-published=""], .ex-news-time)'))
  time.textContent = longDate(time.dataset.published!);

const overlay = document.getElementById('pwOverlay');
if (overlay) startPopup(overlay);

function startPopup(overlay: HTMLElement): void {
  const shell = overlay.querySelector<HTMLElement>('.pw-shell')!;
  const [expandButton, closeButton, content] = ['pwExpand', 'pwClose', 'pwContent'].map((id) => document.getElementById(id)!) as [
    HTMLElement,
    HTMLElement,
    HTMLElement,
  ];
  shell.tabIndex = -1;
  let before: Element | null = null;
  const readingStep = stepWhileOpen(close);

  function widen(isWide: boolean): void {
    shell.classList.toggle('pw-expanded', isWide);
    expandButton.ariaPressed = String(isWide);
    expandButton.ariaLabel = isWide ? 'Collapse article' : 'Expand article';
    expandButton.textContent = isWide ? '⤡' : '⤢';
  }

  function open(slug: string): boolean {
    const copies = [...document.querySelectorAll<HTMLElement>('.pw-reader-source')];
    const copy = copies.find(({ dataset }) => dataset.reader === slug);
    if (!copy) return false;
    // Whoever reads on to the next article goes back to where the first was opened.
    if (overlay.hidden) before = document.activeElement;
    content.replaceChildren(...copy.cloneNode(true).childNodes);
    widen(false);
    overlay.hidden = false;
    readingStep(true);
    document.documentElement.style.overflow = 'hidden';
    overlay.scrollTop = 0;
    // Not at the button: whoever reads on by the space bar would close it.
    shell.focus({ preventScroll: true });
    document.dispatchEvent(new CustomEvent('press-widget-open', { detail: { slug } }));
    return true;
  }

  function close(): void {
    readingStep(false);
    overlay.hidden = true;
    document.documentElement.style.overflow = '';
    content.replaceChildren();
    if (before instanceof HTMLElement) before.focus();
    before = null;
    document.dispatchEvent(new CustomEvent('press-widget-close'));
  }

  /** The page behind is out of reach for the keyboard too. */
  function stayInside(event: KeyboardEvent): void {
    const inside = shell.querySelectorAll<HTMLElement>('a[href], button, iframe, video[controls], audio[controls]');
    const stops = [...inside].filter((stop) => stop.checkVisibility());
    const edges = event.shiftKey ? [shell, stops[0]] : [stops.at(-1)];
    if (!edges.includes(document.activeElement as HTMLElement)) return;
    event.preventDefault();
    (event.shiftKey ? stops.at(-1) : stops[0])?.focus();
  }

  for (const opener of document.querySelectorAll<HTMLElement>('[data-press-open]')) {
    const leadsElsewhere = ({ target }: Event): boolean => ![null, opener].includes((target as Element).closest<HTMLElement>('a'));
    const slug = (): string => opener.dataset.pressOpen!;
    opener.addEventListener('click', (event) => {
      const isNewTab = opener.matches('a') && (event.ctrlKey || event.metaKey || event.shiftKey);
      if (!isNewTab && !leadsElsewhere(event) && open(slug())) event.preventDefault();
    });
    opener.addEventListener('keydown', (event) => {
      if (![' ', 'Enter'].includes(event.key) || leadsElsewhere(event)) return;
      if (open(slug())) event.preventDefault();
    });
  }
  closeButton.addEventListener('click', close);
  expandButton.addEventListener('click', () => widen(!shell.classList.contains('pw-expanded')));
  // Words that are chosen up to the article's edge end beside it, and the browser calls that a press there.
  let pressedAt: EventTarget | null = null;
  overlay.addEventListener('pointerdown', ({ target }) => {
    pressedAt = target;
  });
  overlay.addEventListener('click', ({ target }) => target === overlay && [null, overlay].includes(pressedAt as HTMLElement) && close());
  document.addEventListener('keydown', (event) => {
    // A window of the desk that was opened since lies over the article.
    if (overlay.hidden || document.querySelector('.room-windows.is-used-last')) return;
    if (event.key === 'Escape' && !event.defaultPrevented) {
      // A window of its own would take the same key for its own close.
      event.preventDefault();
      close();
    }
    if (event.key === 'Tab') stayInside(event);
  });
  window.PressWidget = { open, close };
}
