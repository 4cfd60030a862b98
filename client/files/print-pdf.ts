// An open PDF is printed page by page, alone. Browsers wait for nothing before they print, so the keys for it are heard here: the pages that
// nobody has scrolled to are drawn first.
import { deskDialogRoots } from '#windows/floating/lifted-dialog.ts';
import { isPrintKey, printAlone } from '#windows/print-alone.ts';
import { drawWhole } from './pdf-pages.ts';

/** The words of a sheet of A4 or Letter paper. */
const PAPER_WIDTH = 700;

/** While its window is open, or until what it gives back is called. */
export function printPdf(win: HTMLDialogElement, pages: HTMLElement): () => void {
  const lifted = deskDialogRoots.get(win);
  const isFront = (): boolean => {
    if (lifted) return lifted.ownerDocument.activeElement === lifted.host && !!pages.querySelector('.zunt-pdf-page');
    const open = [...document.querySelectorAll<HTMLElement>('dialog[open]')];
    const front = open.sort((one, other) => Number(one.style.zIndex) - Number(other.style.zIndex)).at(-1);
    return front === win && pages.isConnected && !!pages.querySelector('.zunt-pdf-page');
  };
  const forget = printAlone({
    part: () => (isFront() ? pages : undefined),
    prepare() {
      const { offsetWidth = PAPER_WIDTH } = pages.querySelector<HTMLElement>('.zunt-pdf-page') ?? {};
      pages.style.zoom = String(Math.min(1, PAPER_WIDTH / offsetWidth));
      return () => {
        pages.style.zoom = '';
      };
    },
  });
  const onKey = async (event: KeyboardEvent): Promise<void> => {
    if (!isPrintKey(event) || !isFront()) return;
    event.preventDefault();
    const release = await drawWhole(pages);
    win.ownerDocument.defaultView!.print();
    release();
  };
  const heard: GlobalEventHandlers = lifted ? win : document;
  heard.addEventListener('keydown', onKey);
  const end = (): void => {
    forget();
    heard.removeEventListener('keydown', onKey);
    win.removeEventListener('close', end);
  };
  win.addEventListener('close', end);
  return end;
}
