import { expect, test } from 'vitest';
import { attachmentType, localKind, readableSize } from './attachment-kind.ts';
import { filesShownInside } from './shown-inside.ts';
import { listWebLinks, safeWebAddress } from './web-links.ts';

test.each([
  ['Scan.PDF', 'application/octet-stream', 'application/pdf'],
  ['clip.MKV', 'application/octet-stream', 'video/unknown'],
  ['picture', 'image/png; x=1', 'image/png'],
  ['photo.heic', '', 'image/heic'],
  ['notes', 'text/plain', 'text/plain'],
  ['constructor', '', 'application/octet-stream'],
  ['x.constructor', '', 'application/octet-stream'],
])('%s declared as %j is %s', (name, contentType, type) => expect(attachmentType({ name, contentType })).toBe(type));

test.each([
  [0, '1 KB'],
  [999_999, '1000 KB'],
  [1_000_000, '1.0 MB'],
  [undefined, '1 KB'],
])('%s bytes read %s', (size, text) => expect(readableSize(size)).toBe(text));

test.each([
  ['report.pdf', 'image/png', 'picture'],
  ['report.pdf', '', 'pdf'],
  ['voice.m4a', 'audio/mp4', 'sound'],
  ['clip.mkv', '', 'video'],
  ['table.xlsx', '', 'other'],
])('%s of type %j is shown as %s', (name, type, kind) => expect(localKind({ name, type })).toBe(kind));

test('a picture stands for the one file whose name it carries', () => {
  const offer = { name: 'Offer.pdf' };
  const plan = { name: 'Plan.pdf' };
  const twins = [{ name: 'same.png' }, { name: 'same.png' }];
  const pictures = [{ marker: 'Plan.pdf' }, { alternative: 'Offer' }, { marker: 'same.png' }];
  expect([...filesShownInside([offer, plan, ...twins, {}], pictures)]).toEqual([
    [offer, pictures[1]],
    [plan, pictures[0]],
  ]);
});

test.each([
  ['Büromöbel', 'B_rom_bel.pdf', true],
  ['B_rom_bel', 'Büromöbel.pdf', true],
  // A logo hides no contract.
  ['Логотип', 'Договор.pdf', false],
])('a picture that is called %s stands for %s: %s', (alternative, name, stands) =>
  expect(filesShownInside([{ name }], [{ alternative }]).size > 0).toBe(stands),
);

test.each([
  ['https://a.example/x', true],
  [' HTTP://a.example ', true],
  ['mailto:a@a.example', false],
  ['javascript:alert(1)', false],
  ['https://bank.example@evil.example/', false],
  ['//a.example', false],
  ['/path', false],
])('%j may be opened: %s', (address, safe) => expect(!!safeWebAddress(address)).toBe(safe));

test('links are listed once each, at most a hundred, under what they say and where they lead', () => {
  const many = Array.from({ length: 150 }, (_, index) => ({ address: `https://a.example/${index}`, label: '' }));
  expect(listWebLinks(many)).toHaveLength(100);
  expect(
    listWebLinks([
      { address: 'https://a.example:444/', label: ' Our \n \u202eoffer ' },
      { address: 'https://a.example:444/', label: 'Again' },
      { address: 'https://b.example/', label: 'https://b.example/' },
    ]),
  ).toEqual([
    { address: 'https://a.example:444/', name: 'Our offer — a.example:444' },
    { address: 'https://b.example/', name: 'b.example' },
  ]);
});
