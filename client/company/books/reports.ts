import { today } from '#page/drawing/this-day.ts';
import { pdfWindowReady } from '#page/files/pdf-window.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { companyAddress } from '../calls.ts';
import { REPORTS } from '../rules/books.ts';
import type { CompanyRecord } from '../rules/records.ts';

/** Opens a report of the books in the PDF window. It can be saved and sent once the company is ready. */
async function readCompanyReport(url: string, title: string, downloadable: boolean): Promise<void> {
  const pdfWindow = await pdfWindowReady();
  await pdfWindow.open({ url, title, downloadUrl: downloadable ? `${url}&download=1` : '', downloadable });
}

export const companyReports = (company: () => CompanyRecord): HTMLElement =>
  h(
    'div',
    { class: 'company-actions' },
    REPORTS.map(([kind, label]) => {
      const read = (): void => {
        const { id, ready } = company();
        // The next press tries again.
        void readCompanyReport(`${companyAddress(id)}/reports/${kind}?day=${today()}`, label, ready).catch(() => {});
      };
      return h('button', { class: 'text-button', type: 'button', onclick: read }, icon('i-file-text'), label);
    }),
  );
