import { expect, test } from 'vitest';
import { plainBody } from './message-text.ts';
import type { MailMessage } from './rules/records.ts';

test.each([
  ['<style>p { }</style><p>One\n  line</p>\n\n<p>Two<br>Three</p>', 'One line\n\nTwo\nThree'],
  ['<ul><li>a</li><li>b</li></ul><pre>x\n  y</pre>', 'a\n\nb\n\nx\n\u00a0\u00a0y'],
  [
    '<table><tr><td>Chair</td><td></td><td>485.50</td><td>342.00</td></tr><tr><td><p>One</p></td><td>Two</td></tr></table>',
    'Chair | 485.50 | 342.00\n\nOne\n\nTwo',
  ],
  ['<dl><dt>Rent</dt><dd>4500</dd></dl><section>a</section>b', 'Rent\n\n4500\n\na\n\nb'],
  ['', 'The preview'],
])('%j is printed as %j', (content, text) => {
  const message = { body: { contentType: 'html', content }, preview: 'The preview' } as MailMessage;
  expect(plainBody(message)).toBe(text);
});
