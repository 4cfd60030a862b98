import { GlobalWorkerOptions, getDocument, OPS } from 'pdfjs-dist';
import worker from 'pdfjs-dist/build/pdf.worker.min.mjs?url';
import { expect, test } from 'vitest';
import type { BankSheet } from '../rules/sheet-layout.ts';
import { writtenPdf } from './written-pdf.ts';

GlobalWorkerOptions.workerSrc = worker;

test('a long list is written as it is read: its words can be found, figures end at their column, and other scripts are there too', async () => {
  const count = 1500;
  const rows = {
    length: count,
    async *[Symbol.asyncIterator]() {
      for (let row = 1; row <= count; row += 1) yield [row % 100 ? `Größe (${row})` : 'Ελένη', row % 2 ? '-1,234.50' : '7.11'];
    },
  };
  const words = { file: '', title: 'GENERAL LEDGER', subject: '', text: '' };
  const columns: BankSheet['tables'][0]['columns'] = [
    ['Text', 0.5],
    ['Amount', 0.5, true],
  ];
  const blob = await writtenPdf(
    { ...words, facts: [], tables: [{ columns, rows }] },
    { building: { number: '07', name: 'Tower' }, time: '1 May, 9:30\u202FAM' },
  );
  const pdf = await getDocument({
    data: await blob.arrayBuffer(),
    standardFontDataUrl: '/node_modules/pdfjs-dist/standard_fonts/',
    verbosity: 0,
  }).promise;
  expect(pdf.numPages).toBe(33);

  const last = await pdf.getPage(33);
  const items = (await last.getTextContent()).items.flatMap((item) => ('str' in item && item.str.trim() ? item : []));
  const said = items.map(({ str }) => str);
  expect(said).toEqual(expect.arrayContaining(['TEXT', 'Größe (1499)', 'HOLVANT Bank · 07 Tower · 1 May, 9:30 AM', 'Page 33 of 33']));
  const ends = items.filter(({ str }) => /^(-1,234.50|7.11|AMOUNT)$/.test(str)).map(({ transform, width }) => transform[4] + width);
  for (const end of ends) expect(end).toBeCloseTo((1118 - 6) / 2, 0);

  const { fnArray } = await last.getOperatorList();
  // The letterhead, and the one name that stands on this page.
  expect(fnArray.filter((operation) => operation === OPS.paintImageXObject || operation === OPS.paintInlineImageXObject)).toHaveLength(2);
});
