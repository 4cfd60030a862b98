import { expect, test } from 'vitest';
import { withKeptMeaning } from './kept-meaning.ts';
import { sanitizeRichText } from './sanitise.ts';

test.each([
  ['<p><del>4200</del> <strike>1</strike> 3900</p>', '<p><s>4200</s> <s>1</s> 3900</p>'],
  ['4500<sup>1</sup> m<sup>2&#49;</sup>', '4500¹ m²1'],
  ['<section>Anna Berg</section><address>IBAN AT12</address>', '<div>Anna Berg</div><div>IBAN AT12</div>'],
  ['<pre>\none\n  two</pre>', '<div>one<br>\u00a0\u00a0two</div>'],
  ['<table><tr><th colspan="2">Rent</th></tr></table>', '<table><tr><td colspan="2">Rent</td></tr></table>'],
  ['4500<a href="#f" style="vertical-align: super">1</a> net', '4500<a href="#f" target="_blank" rel="noopener noreferrer">¹</a> net'],
  ['4500<b><span style="font-size:8px;vertical-align:super">1</b> 2', '4500<b><span>¹</span></b> 2'],
  ['<p style="white-space:pre-wrap">one\n<b>two</b>\n three</p>\n4', '<p>one<br><b>two</b><br>\u00a0three</p>\n4'],
  ['<div style="white-space:pre-line">one \n   two  three</div>', '<div>one<br>two three</div>'],
  ['<div style="white-space:pre"><table>\n<tr>\n<td>1</td></tr></table></div>', '<div><table>\n<tr>\n<td>1</td></tr></table></div>'],
  ['He said <q>no <b>rent</b></q>', 'He said <span>“no <b>rent</b>”</span>'],
  ['<title>Mail 7</title><div style="color:red;display:none !important">Hid<b>den</div><br style="display:none"/>Seen', 'Seen'],
  // Left open, it would take the whole mail along.
  ['<td><div style="display:none">a</td><p style="display:none">b<div>c</div></p>', '<td><div>a</div></td><p>b<div>c</div></p>'],
])('%s keeps its meaning when it is cleaned', (html, clean) => {
  expect(sanitizeRichText(withKeptMeaning(html)).html.replace('&#49;', '1')).toBe(clean);
});
