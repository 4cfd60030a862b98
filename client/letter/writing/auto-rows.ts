// The rows with the date and the reference, which the letter writes by itself. Cuts and pastes copy them.
import { letterColumn } from '../pages/pages.ts';

const OWN_MARKS = ['letterDateLine', 'letterReferenceLine', 'letterAutoMetadata'] as const;

/** After a change of `body`: a copy of such a row, and one that somebody has written into, becomes a line like any other. */
export function tidyLetterAutoRows(body: Element): void {
  if (!body.querySelector('[data-letter-date-line], [data-letter-reference-line], [data-letter-auto-metadata]')) return;
  const column = letterColumn();
  for (const mark of ['data-letter-date-line', 'data-letter-reference-line']) {
    for (const copy of [...column.querySelectorAll<HTMLElement>(`[${mark}]`)].slice(1)) {
      for (const own of OWN_MARKS) delete copy.dataset[own];
      copy.style.removeProperty('text-align');
      if (!copy.getAttribute('style')) copy.removeAttribute('style');
    }
  }
  for (const row of column.querySelectorAll<HTMLElement>('[data-letter-auto-metadata]'))
    if (!row.matches('[data-letter-date-line], [data-letter-reference-line]') && row.textContent!.trim())
      delete row.dataset.letterAutoMetadata;
}
