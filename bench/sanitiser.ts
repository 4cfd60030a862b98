import DOMPurify from 'dompurify';
import { FORWARDED_MAX_BODY_CHARACTERS, FORWARDED_MAX_HTML_CHARACTERS, sanitizeRichText } from '#mail/rules/sanitise.ts';
import { longQuote } from './long-quote.ts';
import { type Comparison, middleOf } from './timing.ts';

export function sanitiser(): Comparison {
  const text = longQuote(FORWARDED_MAX_HTML_CHARACTERS);
  const limits = { maxHtmlCharacters: FORWARDED_MAX_HTML_CHARACTERS, maxBodyCharacters: 2 * FORWARDED_MAX_BODY_CHARACTERS };
  const ours = middleOf(() => void sanitizeRichText(text, '', limits), 5);
  const yardstick = middleOf(() => void DOMPurify.sanitize(text), 5);
  return { name: 'making a 4 MB quote safe', ours, yardstick, against: 'DOMPurify' };
}
