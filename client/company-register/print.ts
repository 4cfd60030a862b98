// Prints parts of the page alone: a copy of them stands by itself while the browser prints.
import { h } from '#ui/h.ts';

const CONTAINER = 'xrPrint';
const PRINTING = 'xr-printing';

export async function printSheets(parts: readonly HTMLElement[], look: string): Promise<void> {
  const copies = parts.map((part) => part.cloneNode(true) as HTMLElement);
  const container = h('div', { id: CONTAINER, class: look }, copies);
  const pictures = [...container.querySelectorAll('img')];
  for (const picture of pictures) {
    // Paper is sharper than any screen.
    if (picture.dataset.full) {
      picture.removeAttribute('srcset');
      picture.removeAttribute('sizes');
      picture.src = picture.dataset.full;
    }
    picture.removeAttribute('loading');
  }
  document.getElementById(CONTAINER)?.remove();
  document.body.append(container);
  document.body.classList.add(PRINTING);
  addEventListener(
    'afterprint',
    () => {
      container.remove();
      // Another print may have begun meanwhile.
      if (!document.getElementById(CONTAINER)) document.body.classList.remove(PRINTING);
    },
    { once: true },
  );
  // One that was lost on the line is asked for once more, and one that cannot be had holds up no print.
  const askAgain = (picture: HTMLImageElement): Promise<void> => {
    picture.src += '';
    return picture.decode();
  };
  await Promise.all(pictures.map((picture) => picture.decode().catch(() => askAgain(picture).catch(() => {}))));
  // Another print has taken its place.
  if (container.isConnected) window.print();
}
