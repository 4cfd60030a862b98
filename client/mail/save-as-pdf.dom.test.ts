import { expect, test } from 'vitest';
import type { MailMessage } from './rules/records.ts';
import { plainBodyForPdfExport } from './save-as-pdf.ts';

test.each([
  ['<style>p { }</style><p>One\n  line</p>\n\n<p>Two<br>Three</p>', 'One line\n\nTwo\nThree'],
  ['<ul><li>a</li><li>b</li></ul><pre>x\n  y</pre>', 'a\n\nb\n\nx\ny'],
  ['', 'The preview'],
])('%j is printed as %j', (content, text) => {
  const message = { body: { contentType: 'html', content }, preview: 'The preview' } as MailMessage;
  expect(plainBodyForPdfExport(message)).toBe(text);
});
