// The rows with the date and the reference, which the letter writes by itself. Cuts and pastes copy them.
import { letterColumn } from '../pages/pages.ts';

const OWN_MARKS = ['letterDateLine', 'letterReferenceLine', 'letterAutoMetadata'] as const;

/** A date names its year, in whatever numerals, and perhaps a place, but is no sentence. */
export const isDate = (text: string): boolean => /\p{Nd}{4}/u.test(text) && text.trim().split(/\s+/).length <= 6;

/** After a change of `body`: a copy of such a row, and one that somebody has written into, becomes a line like any other. */
export function tidyLetterAutoRows(body: Element): void {
  if (!body.querySelector('[data-letter-date-line], [data-letter-reference-line], [data-letter-auto-metadata]')) return;
  const column = letterColumn();
  const rows = (mark: string): HTMLElement[] => [...column.querySelectorAll<HTMLElement>(`[${mark}]`)];
  for (const mark of ['data-letter-date-line', 'data-letter-reference-line']) rows(mark).slice(1).forEach(release);
  // Whoever writes over the whole letter writes into its first row. Without the others it is no head.
  const [date] = rows('data-letter-date-line');
  if (date?.textContent && rows('data-letter-reference-line').length === 0 && !isDate(date.textContent)) release(date);
  for (const row of rows('data-letter-auto-metadata'))
    if (!row.matches('[data-letter-date-line], [data-letter-reference-line]') && row.textContent!.trim())
      delete row.dataset.letterAutoMetadata;
}

function release(row: HTMLElement): void {
  for (const own of OWN_MARKS) delete row.dataset[own];
  row.style.removeProperty('text-align');
  if (!row.getAttribute('style')) row.removeAttribute('style');
}
