import { h } from '#ui/h.ts';
import { fieldInUse, stillThere } from '#windows/frames.ts';

type PdfWindow = NonNullable<Window['ZuntPdfWindow']>;

let loading: Promise<PdfWindow> | undefined;

function loadWindow(): Promise<PdfWindow> {
  loading ??= new Promise<PdfWindow>((resolve, reject) => {
    const fail = (): void => {
      // Asked for again, it is loaded again.
      loading = undefined;
      script.remove();
      reject(new Error('The PDF window is not available'));
    };
    const script = h('script', {
      src: '/pdf-window',
      onload: () => (window.ZuntPdfWindow ? resolve(window.ZuntPdfWindow) : fail()),
      onerror: fail,
    });
    if (window.ZuntPdfWindow) resolve(window.ZuntPdfWindow);
    else document.head.append(script);
  });
  return loading;
}

/**
 * The window that shows PDFs and pictures; its script comes with the first use. Asked for at the press: what opens late leaves the keyboard
 * to whoever writes elsewhere by then.
 */
export async function pdfWindowReady(): Promise<PdfWindow> {
  const isThere = stillThere();
  const pdfWindow = await loadWindow();
  const opening =
    <Wanted, Shown>(open: (wanted: Wanted) => Shown) =>
    (wanted: Wanted): Shown => {
      const field = isThere() ? undefined : fieldInUse();
      const shown = open(wanted);
      field?.focus({ preventScroll: true });
      return shown;
    };
  return { ...pdfWindow, open: opening(pdfWindow.open), picture: opening(pdfWindow.picture) };
}
