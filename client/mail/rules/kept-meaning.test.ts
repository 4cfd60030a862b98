import { expect, test } from 'vitest';
import { withKeptMeaning } from './kept-meaning.ts';
import { sanitizeRichText } from './sanitise.ts';

test.each([
  ['<p><del>4200</del> <strike>1</strike> 3900</p>', '<p><s>4200</s> <s>1</s> 3900</p>'],
  ['4500<sup>1</sup> m<sup>2&#49;</sup>', '4500¹ m²1'],
  ['<section>Anna Berg</section><address>IBAN AT12</address>', '<div>Anna Berg</div><div>IBAN AT12</div>'],
  ['<pre>\none\n  two</pre>', '<div>one<br>\u00a0\u00a0two</div>'],
  ['<table><tr><th colspan="2">Rent</th></tr></table>', '<table><tr><td colspan="2">Rent</td></tr></table>'],
])('%s keeps its meaning when it is cleaned', (html, clean) => {
  expect(sanitizeRichText(withKeptMeaning(html)).html.replace('&#49;', '1')).toBe(clean);
});
