import { expect, test } from 'vitest';
import { documentText } from './document-text.ts';
import { wordFile } from './word-file.fixture.ts';

const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
const cell = (...lines: string[]) => `<w:tc>${lines.map((line) => `<w:p>${run(line)}</w:p>`).join('')}</w:tc>`;

test.each([
  [
    'tracked changes as they stand now',
    `<w:p><w:pPr><w:tabs><w:tab w:val="left"/></w:tabs></w:pPr>${run('Up to ')}<w:del><w:r><w:delText>5,000</w:delText></w:r></w:del><w:ins>${run('7,000')}</w:ins><w:moveFrom>${run(' old')}</w:moveFrom><w:r><w:tab/><w:t>units &amp; more</w:t></w:r></w:p>`,
    'Up to 7,000\tunits & more\n',
  ],
  [
    'a row of a table as one line',
    `<w:tbl><w:tr>${cell('Units', 'in all')}${cell('7,000')}</w:tr><w:tr>${cell('Currency')}${cell('EUR')}</w:tr></w:tbl><w:p>${run('End')}</w:p>`,
    'Units in all\t7,000\nCurrency\tEUR\nEnd\n',
  ],
  [
    'what stands twice for older programs, once',
    `<w:p><mc:AlternateContent><mc:Choice>${run('Box')}</mc:Choice><mc:Fallback>${run('Box')}</mc:Fallback></mc:AlternateContent></w:p>`,
    'Box\n',
  ],
])('a Word file is read with %s', async (_, markup, text) => {
  expect(await documentText(new Uint8Array(wordFile(markup)))).toBe(text);
});

test('a PDF, too, is read with a row of a table as one line', async () => {
  const words = 'BT /F 12 Tf 10 200 Td (Units in all) Tj 72 0 Td (7,000) Tj -72 -20 Td (Currency) Tj 72 0 Td (EUR) Tj ET';
  const parts = [
    '/Type/Catalog/Pages 2 0 R',
    '/Type/Pages/Count 1/Kids[3 0 R]',
    '/Type/Page/Parent 2 0 R/MediaBox[0 0 300 300]/Contents 5 0 R/Resources<</Font<</F 4 0 R>>>>',
    '/Type/Font/Subtype/Type1/BaseFont/Helvetica',
  ].map((part, index) => `${index + 1} 0 obj<<${part}>>endobj\n`);
  const file = `%PDF-1.4\n${parts.join('')}5 0 obj<</Length ${words.length}>>stream\n${words}\nendstream endobj\ntrailer<</Root 1 0 R>>`;
  expect(await documentText(new TextEncoder().encode(file))).toBe('Units in all\t7,000\nCurrency\tEUR\n');
});

test.each([
  ['utf-8', Buffer.from('Größe: 7 €'), 'Größe: 7 €'],
  ['ANSI', Buffer.from('Gr\xf6\xdfe: 7 \x80', 'latin1'), 'Größe: 7 €'],
  ['UTF-16', Buffer.from('\ufeffGröße: 7 €', 'utf16le'), 'Größe: 7 €'],
  ['no text at all', Buffer.from([0x89, 0x50, 0x4e, 0x47, 0, 0, 0, 13]), undefined],
])('a plain text in %s is read', async (_, bytes, text) => {
  expect(await documentText(new Uint8Array(bytes))).toBe(text);
});
