import { expect, test } from 'vitest';
import { documentText } from './base/document-text.ts';
import { wordFile } from './base/word-file.fixture.ts';
import { composeSheet } from './exchange/compose.ts';
import { guideAnswer } from './ixo/guide.ts';
import { chatAnswer } from './ixo/tasks.ts';

test.each([
  ['a Word file', () => documentText(new Uint8Array(wordFile('<'.repeat(60_000))))],
  ['a term sheet', () => composeSheet(`Issuer:${' '.repeat(3000)}x\u2028y`)],
  ['a question', () => guideAnswer({ message: `open ${'?'.repeat(20_000)} x`, area: '' })],
  ['a draft', () => chatAnswer('shorter', { body: `${' '.repeat(60_000)}x` })],
])('%s that is made to be slow holds up nobody', async (_, read) => {
  const start = performance.now();
  await read();
  expect(performance.now() - start).toBeLessThan(500);
});
