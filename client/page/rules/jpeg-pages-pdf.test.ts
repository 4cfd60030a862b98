import { expect, test } from 'vitest';
import { jpegPagesPdf } from './jpeg-pages-pdf.ts';

const pdfOf = (...pages: [width: number, height: number, size: number][]): string =>
  jpegPagesPdf(pages.map(([width, height, size]) => ({ width, height, jpeg: new Uint8Array(size).fill(65) })))
    .map((part) => new TextDecoder('latin1').decode(part))
    .join('');

test.each([
  [[], [9, 58], 110, 232],
  [[[2380, 3368, 1000]], [9, 58, 115, 245, 325], 1495, 1678],
  [
    [
      [1190, 1684, 500],
      [1190, 1684, 700],
    ],
    [9, 58, 121, 251, 331, 1000, 1130, 1210],
    2079,
    2322,
  ],
] as [[number, number, number][], number[], number, number][])(
  '%j: every object is where the table says',
  (pages, starts, table, length) => {
    const pdf = pdfOf(...pages);
    expect([...pdf.matchAll(/^(\d{10}) 00000 n $/gm)].map(([, offset]) => Number(offset))).toEqual(starts);
    for (const [index, start] of starts.entries()) expect(pdf.slice(start)).toMatch(new RegExp(`^${index + 1} 0 obj`));
    expect(pdf.endsWith(`startxref\n${table}\n%%EOF`)).toBe(true);
    expect(pdf).toHaveLength(length);
  },
);

test('a page follows the shape of its picture, half a point rounded up', () => {
  expect(pdfOf([1190, 1683, 1])).toContain('/MediaBox [0 0 595 842]');
  expect(pdfOf([1190, 1190, 1])).toContain('/MediaBox [0 0 595 595]');
});
