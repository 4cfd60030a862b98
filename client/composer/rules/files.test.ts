import { expect, test } from 'vitest';
import { kindLabel } from '#files/rules/attachment-kind.ts';
import { shortName, shownKind, subjectFrom } from './file-kinds.ts';
import { moved } from './file-order.ts';
import { percentOf, pictureWidth, WRAPS, widestPicture, widthAt, wrapLayout, wrapOf } from './wrap.ts';

test.each([
  ['Photo.HEIC', '', 'picture'],
  ['scan', 'image/png', 'picture'],
  ['Offer.PDF', '', 'pdf'],
  ['offer', 'application/pdf', 'pdf'],
  ['clip.mov', '', 'video'],
  ['clip.mkv', 'video/x-matroska', 'video'],
  ['clip.mkv', '', undefined],
  ['report.xlsx', 'application/vnd.ms-excel', undefined],
])('%s of type "%s" stands in the text as %s', (name, type, kind) => expect(shownKind({ name, type })).toBe(kind));

test.each([
  ['Notes', '◇ NOTE'],
  ['report.xlsx', '▦ XLS'],
  ['data.csv', '◇ CSV'],
  ['Offer.pdf', '▧ PDF'],
  ['ends with.', '◇ FILE'],
])('the card of %s reads %s', (name, label) => expect(kindLabel(name)).toBe(label));

test.each([
  ['Quarterly report.pdf', 'Quarterly report'],
  ['v1.2 of the plan', 'v1.2 of the plan'],
])('%s gives the subject %s', (name, subject) => expect(subjectFrom(name)).toBe(subject));

test.each([
  [0, 2, '2 3 1'],
  [2, 0, '3 1 2'],
  [2, 3, '1 2 3'],
  [0, -1, '1 2 3'],
])('cards 1 2 3, the one at %i moved to %i, are %s', (from, to, order) => expect(moved([1, 2, 3], from, to).join(' ')).toBe(order));

test.each([
  ['square', 'left', '2px 16px 8px 0px'],
  ['tight', 'left', '2px 8px 4px 0px'],
  ['through', 'right', '2px 0px 2px 3px'],
] as const)('a %s picture on the %s keeps %s', (wrap, side, margin) => expect(wrapLayout(wrap, side).picture.margin).toBe(margin));

test('a picture says by its own style how it stands', () => {
  for (const wrap of WRAPS) {
    for (const side of ['left', 'right'] as const) {
      const { margin, ...style } = wrapLayout(wrap, side).picture;
      const [, marginRight = '', , marginLeft = ''] = margin.split(' ');
      const floats = !!style.float;
      expect(wrapOf({ ...style, marginLeft, marginRight })).toEqual({ wrap, side: floats ? side : 'left' });
    }
  }
});

test('pictures keep within their text and within what a mail shows', () => {
  const sizes = { 700: [60, 600, 600, 40], 347: [40, 347, 347, 40] };
  for (const [room, expected] of Object.entries(sizes)) {
    const widest = widestPicture(Number(room));
    expect([widthAt(5, widest), widthAt(150, widest), pictureWidth(2000, widest), pictureWidth(-20, widest)]).toEqual(expected);
  }
  expect([widestPicture(undefined), percentOf(30, 600), percentOf(270, 600)]).toEqual([480, 10, 45]);
});

test('a file with a very long name keeps its ending', () => {
  expect([shortName('Offer.pdf'), shortName(`${'x'.repeat(300)}.pdf`)]).toEqual(['Offer.pdf', `${'x'.repeat(176)}.pdf`]);
});
