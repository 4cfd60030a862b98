// A company's stock certificates: a tile for each shareholder's, which opens both sides and prints them.
import type { CompanyRecord } from '#company/rules/records.ts';
import { isFixed } from '#company/rules/steps.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { companyReads } from '../company-reads.ts';
import { floatWindow } from '../floating.ts';
import { act, failed, loading, message, note } from '../parts.ts';
import { printAlone } from '../print.ts';
import type { CertificateSet } from '../rules/certificates.ts';
import { sheets } from '../sheets.ts';
import { stockSides } from './sides.ts';

const WIDEST = 980;

export function certificateSheet(title: string, summary: string, sides: HTMLElement[]): HTMLElement {
  const line = message();
  const print = act('Print', 'primary', line, () => printAlone(sides, 'xr-certificates'));
  print.dataset.reads = '';
  const win = floatWindow(
    title,
    [h('div', { class: 'xr-certificate' }, sides), h('div', { class: 'xr-actions' }, line, print)],
    true,
    WIDEST,
  );
  const tile = h(
    'button',
    { class: 'xr-sheet', type: 'button', 'data-reads': '', 'data-state': 'done', onclick: () => win.show() },
    h('strong', {}, title),
    h('small', {}, summary),
    h('span', { class: 'xr-mark' }, icon('i-award')),
  );
  return h('div', { class: 'xr-sheet-cell' }, tile);
}

export const stockSheets = ({ company, certificates, paper }: CertificateSet): HTMLElement =>
  sheets(
    ...certificates.map((certificate) =>
      certificateSheet(
        `Stock certificate ${certificate.serial}`,
        `${certificate.holder} · ${certificate.shares} shares`,
        stockSides(company, certificate, paper),
      ),
    ),
  );

const certificates = companyReads<CertificateSet>('certificates');

/** The certificates' part of a company's box. */
export function certificatesPart(company: CompanyRecord, lawFirm: string): HTMLElement {
  const read = isFixed(company) ? certificates.of(company) : undefined;
  const shown = (): Node => {
    if (!isFixed(company)) return note(`After the acceptance by ${lawFirm}.`);
    if (!read) return loading();
    return 'error' in read ? failed(read.error, () => certificates.again(company)) : stockSheets(read);
  };
  return lasting('certificates', [read, isFixed(company)], () => ({
    node: h('section', { class: 'xr-step' }, h('h3', {}, 'Certificates'), shown()),
  }));
}
