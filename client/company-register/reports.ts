// Reports and other PDFs open in the platform's window.
import { today } from '#page/drawing/this-day.ts';
import { pdfWindowReady } from '#page/files/pdf-window.ts';
import { h } from '#ui/h.ts';
import { shutWindows } from './floating.ts';
import { page } from './page.ts';
import { act, message } from './parts.ts';

export async function readPdf(address: string, title: string, isDownloadable: boolean): Promise<void> {
  shutWindows();
  const { open } = await pdfWindowReady();
  void open({
    url: address,
    title,
    downloadable: isDownloadable,
    ...(isDownloadable && { downloadUrl: `${address}${address.includes('?') ? '&' : '?'}download=1` }),
  });
}

/** One button for each report; the books make it when it is opened. Where several companies stand, `company` says whose they are. */
export function reportLinks(base: string, isDownloadable: boolean, company?: string): HTMLElement {
  const line = message();
  const buttons = page.config.books.reports.map(([kind, label]) => {
    const button = act(label, '', line, () => readPdf(`${base}/${kind}?day=${today()}`, label, isDownloadable));
    button.dataset.reads = '';
    return button;
  });
  return h('div', { class: 'xr-reports', role: company && 'group', 'aria-label': company }, buttons, line);
}
