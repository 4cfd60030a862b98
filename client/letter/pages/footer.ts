import { $ } from '../dom.ts';
import { state } from '../state.ts';
import { letterColumn, letterPages } from './pages.ts';

/** What stands at the foot of the pages: the letter's key, and on each page its number. */
export function updateLetterFooterMeta(): void {
  write($('#letterFooterReferenceText'), state.letterFilingKey || 'Not yet certified');
  $('#letterFooterReference').hidden = false;
  // On the pages after the first the sheet writes it.
  letterColumn().style.setProperty('--letter-key', JSON.stringify(state.letterFilingKey));
  const pages = letterPages();
  for (const [index, page] of pages.entries()) {
    const label = page.querySelector<HTMLElement>('.letter-footer-pagenum');
    if (!label) continue;
    write(label.querySelector('small')!, `Page ${index + 1} of ${pages.length}`);
    label.hidden = false;
  }
}

/** Runs at each keystroke, when the words are mostly there already. */
function write(element: Element, words: string): void {
  if (element.textContent !== words) element.textContent = words;
}
