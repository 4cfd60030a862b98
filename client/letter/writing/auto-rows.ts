// The rows with the date and the reference, which the letter writes by itself. Cuts and pastes copy them.
import { letterColumn } from '../pages/pages.ts';
import { state } from '../state.ts';

const OWN_MARKS = ['letterDateLine', 'letterReferenceLine', 'letterAutoMetadata'] as const;

/** A date names its year, in whatever numerals, and perhaps a place, but is no sentence. */
export const isDate = (text: string): boolean => /\p{Nd}{4}/u.test(text) && text.trim().split(/\s+/).length <= 6;

/** After a change of `body`: a copy of such a row, and one that somebody has written into, becomes a line like any other. */
export function tidyLetterAutoRows(body: Element): void {
  tidyAddress(body);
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

const losesMark = (row: HTMLElement): void => {
  delete row.dataset.letterRecipientBlock;
  row.style.removeProperty('font-size');
  if (!row.getAttribute('style')) row.removeAttribute('style');
};

/**
 * The address is what was inserted, and what somebody adds between its lines. A line copied from it, one written in its empty rows, and a
 * letter written over it are words like any other.
 */
function tidyAddress(body: Element): void {
  const rows = [...body.querySelectorAll<HTMLElement>('[data-letter-recipient-block]')];
  if (rows.length === 0) return;
  const own = new Set(state.letterRecipientAddressNodes.filter(({ isConnected }) => isConnected));
  const isLine = (row: HTMLElement): boolean => !!row.style.fontSize && !!row.textContent!.trim();
  const end = rows.findLastIndex((row) => own.has(row) && isLine(row));
  const stays = (row: HTMLElement, place: number): boolean =>
    own.size > 1 && (own.has(row) ? !!row.style.fontSize || !row.textContent!.trim() : place < end && !!row.style.fontSize);
  const address = rows.filter(stays);
  for (const row of rows) if (!address.includes(row)) losesMark(row);
  if (rows.some((row) => own.has(row))) state.letterRecipientAddressNodes = address;
}
