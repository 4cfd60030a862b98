import { h } from '#ui/h.ts';

type PdfWindow = NonNullable<Window['ZuntPdfWindow']>;

let loading: Promise<PdfWindow> | undefined;

/** The window that shows PDFs and pictures; its script comes with the first use. */
export function pdfWindowReady(): Promise<PdfWindow> {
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
