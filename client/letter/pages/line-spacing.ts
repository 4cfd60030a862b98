// How far the letter's lines stand from each other: the same on all its pages, and kept with it.
import { $ } from '../dom.ts';
import { letterColumn } from './pages.ts';
import { scheduleLetterRepagination } from './pagination.ts';

const USUAL = '1.15';

export const letterLineSpacing = (): string => $('#letterLineSpacing').value;

export function setLetterLineSpacing(lines = USUAL): void {
  const choice = $('#letterLineSpacing');
  choice.value = lines;
  if (choice.selectedIndex < 0) choice.value = USUAL;
  letterColumn().style.setProperty('--letter-line-height', choice.value);
  scheduleLetterRepagination();
}
