// A company's stock certificates: a tile for each shareholder's, which opens both sides and prints them.
import type { CompanyRecord } from '#company/rules/records.ts';
import { isFixed } from '#company/rules/steps.ts';
import { searchedRows } from '#page/drawing/searched-rows.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { api } from '../api.ts';
import { companyReads } from '../company-reads.ts';
import { type FloatingWindow, floatWindow } from '../floating.ts';
import { COMPANY } from '../page.ts';
import { act, failed, loading, message, note, sayMeanwhile } from '../parts.ts';
import { printSheets } from '../print.ts';
import type { CertificateSet, StockCertificate } from '../rules/certificates.ts';
import { sheets } from '../sheets.ts';
import { stockSides } from './sides.ts';

const WIDEST = 980;

/** A tile that opens a certificate. Its sides are made once somebody looks at them. */
export function certificateSheet(title: string, summary: string, sides: () => HTMLElement[]): HTMLElement {
  let win: FloatingWindow | undefined;
  const open = (): void => {
    win ??= certificateWindow(title, sides());
    win.show();
  };
  const tile = h(
    'button',
    { class: 'xr-sheet', type: 'button', 'data-title': title, 'data-reads': '', 'data-state': 'done', onclick: open },
    h('strong', {}, title),
    h('small', {}, summary),
    h('span', { class: 'xr-mark' }, icon('i-award')),
  );
  return h('div', { class: 'xr-sheet-cell' }, tile);
}

function certificateWindow(title: string, sides: HTMLElement[]): FloatingWindow {
  const line = message();
  const print = act('Print', 'primary', line, () => {
    sayMeanwhile(line, 'Loading…');
    return printSheets(sides, 'xr-certificates');
  });
  print.dataset.reads = '';
  return floatWindow(title, [line, h('div', { class: 'xr-certificate' }, sides)], true, WIDEST, print);
}

const stockSheet = ({ company, paper }: CertificateSet, certificate: StockCertificate): HTMLElement =>
  certificateSheet(`Stock certificate ${certificate.serial}`, `${certificate.holder} · ${certificate.shares} shares`, () =>
    stockSides(company, certificate, paper),
  );

/** Tiles, or a list with a search in it when there are too many to look through. `read` gives those from a place on. */
function stockSheets(set: CertificateSet, read: (from: number, text: string) => Promise<CertificateSet>): HTMLElement {
  const { certificates: first, count } = set;
  if (count <= first.length) return sheets(...first.map((certificate) => stockSheet(set, certificate)));
  const list = searchedRows<StockCertificate>({
    label: 'Stock certificates',
    page: first.length,
    read: async (from, text) => {
      const found = await read(from, text);
      return { entries: found.certificates, count: found.count };
    },
    key: ({ serial }) => serial,
    mark: (certificate) => JSON.stringify(certificate),
    draw: (certificate) => stockSheet(set, certificate),
  });
  list.show(count, first);
  return h('div', { class: 'xr-certificate-list' }, list.search, list.rows);
}

const certificates = companyReads<CertificateSet>('certificates');

const readMore = ({ id }: CompanyRecord, from: number, text: string): Promise<CertificateSet> =>
  api(`${COMPANY}/${encodeURIComponent(id)}/certificates?${new URLSearchParams({ from: String(from), find: text })}`);

/** The certificates' part of a company's box. */
export function certificatesPart(company: CompanyRecord, lawFirm: string): HTMLElement {
  const read = isFixed(company) ? certificates.of(company) : undefined;
  const shown = (): Node => {
    if (!isFixed(company)) return note(`After the acceptance by ${lawFirm}.`);
    if (!read) return loading();
    return 'error' in read
      ? failed(read.error, () => certificates.again(company))
      : stockSheets(read, (from, text) => readMore(company, from, text));
  };
  return lasting('certificates', [read, isFixed(company)], () => ({
    node: h('section', { class: 'xr-step' }, h('h3', {}, 'Certificates'), shown()),
  }));
}
