import { withVisit } from '#main/rules/last-stores.ts';
import { recall, remember } from '#page/device/device-storage.ts';
import { pdfWindowReady } from '#page/files/pdf-window.ts';
import { installWindows } from '#windows/install.ts';

const NEXT_AFTER = 4000;

const strips = document.querySelectorAll<HTMLElement>('.sp-strip');

/** Moves a strip by what it shows; past its end it begins again. */
function step(strip: HTMLElement, direction: number): void {
  const row = strip.querySelector<HTMLElement>('.sp-row')!;
  const end = row.scrollWidth - row.clientWidth;
  const isAtEnd = direction > 0 ? row.scrollLeft >= end - 2 : row.scrollLeft <= 2;
  row.scrollTo({ left: isAtEnd ? (direction > 0 ? 0 : end) : row.scrollLeft + direction * row.clientWidth, behavior: 'smooth' });
}

function runByThemselves(): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  setInterval(() => {
    for (const strip of strips)
      if ('byItself' in strip.dataset && !document.hidden && !strip.matches(':hover, :focus-within')) step(strip, 1);
  }, NEXT_AFTER);
}

/** Words that come in do so when they come into sight; those that move do so only there. */
function showMotions(): void {
  const sight = new IntersectionObserver((reports) => {
    for (const { target, isIntersecting } of reports) if (isIntersecting) target.classList.add('is-shown');
  });
  for (const words of document.querySelectorAll('[class*="sp-motion-"]')) sight.observe(words);
}

async function openLarge(button: HTMLElement): Promise<void> {
  const beside = [...(button.parentElement?.querySelectorAll<HTMLElement>('[data-large]') ?? [])];
  // A carousel has each of them several times.
  const paths = [...new Set(beside.map(({ dataset }) => dataset.large!))];
  const pictures = paths.map((path) => `${path}?w=2560`);
  (await pdfWindowReady()).picture({ pictures, ravav: paths.indexOf(button.dataset.large!), title: document.title });
}

document.addEventListener('click', (event) => {
  const target = event.target as Element;
  const stepper = target.closest<HTMLElement>('[data-step]');
  if (stepper) step(stepper.closest<HTMLElement>('.sp-strip')!, Number(stepper.dataset.step));
  const large = target.closest<HTMLElement>('[data-large]');
  if (large) void openLarge(large);
  const link = target.closest<HTMLAnchorElement>('a[data-document]');
  if (!link) return;
  const downloadable = 'mayDownload' in link.dataset;
  // The browser's own viewer always offers to save what it shows.
  if (downloadable && (event.ctrlKey || event.metaKey || event.shiftKey)) return;
  event.preventDefault();
  void pdfWindowReady().then(
    (shown) => shown.open({ url: link.href, title: link.dataset.document, downloadable }),
    () => downloadable && location.assign(link.href),
  );
});

/** The office shows the shops that this device visited last. */
function noteVisit(): void {
  const { shop: name, picture = '' } = document.body.dataset;
  const [path] = /^\/marketplace\/shop\/[^/]+/.exec(location.pathname) ?? [];
  if (!name || !path) return;
  remember('zuntLastStores', withVisit(recall('zuntLastStores'), { path, name, picture }));
}

installWindows();
noteVisit();
showMotions();
runByThemselves();
