// Markup of other programs says things in elements that a cleaned text doesn't have, and their words would then mean something else: a
// struck-out price would be a valid one. Before it is cleaned they are said in elements that stay.
import { htmlTokens } from './html-tokens.ts';

const BLOCKS =
  'address article aside caption center dd details dialog dl dt fieldset figcaption figure footer form h4 h5 h6 header hgroup legend main nav pre search section summary';
const SAID_AS = new Map([...BLOCKS.split(' ').map((name): [string, string] => [name, 'div']), ['th', 'td'], ['del', 's'], ['strike', 's']]);

const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹';
const raised = (text: string): string => text.replace(/&[^;\s]{1,12};|\d/g, (found) => (found.length > 1 ? found : RAISED[Number(found)]!));

/** A text whose lines and blanks stand as they were typed. */
const asTyped = (text: string): string =>
  text
    .replace(/\t/g, '    ')
    .replace(/^ +| {2,}/gm, (blanks) => '\u00a0'.repeat(blanks.length))
    .replace(/\r?\n/g, '<br>');

export function withKeptMeaning(html: string): string {
  const written: string[] = [];
  let typed = 0;
  let above = 0;
  let isFirst = false;
  for (const token of htmlTokens(html)) {
    if (typeof token === 'string') {
      const text = above > 0 ? raised(token) : token;
      // The line end behind the opening tag is none of the text.
      written.push(typed > 0 ? asTyped(isFirst ? text.replace(/^\r?\n/, '') : text) : text);
      isFirst = false;
      continue;
    }
    const { name, closing, selfClosing, attributes } = token;
    const step = closing ? -1 : 1;
    if (name === 'pre') typed = Math.max(0, typed + step);
    if (name === 'sup') above = Math.max(0, above + step);
    isFirst = name === 'pre' && !closing;
    written.push(`<${closing ? '/' : ''}${SAID_AS.get(name) ?? name}${attributes}${selfClosing ? '/' : ''}>`);
  }
  return written.join('');
}
