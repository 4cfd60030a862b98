// What the controls of the writing surface do.

import { addToPage } from '#page/add-to-page.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { afterChoice } from '#ui/after-choice.ts';
import { keepCaretInSight } from '#ui/caret-in-sight.ts';
import { wheelSideways } from '#ui/wheel-sideways.ts';
import { setLetterLineSpacing } from '../pages/line-spacing.ts';
import { letterColumn } from '../pages/pages.ts';
import { observeLetterPagesForRepagination } from '../pages/pagination.ts';
import { fitLetterZoom, nudgeLetterZoom, selectLetterZoom, zoomToWrite } from '../pages/zoom.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { state } from '../state.ts';
import { renewLetterDate } from './date-rows.ts';
import { formatLetter } from './formatting.ts';
import { bodyAround, restoreLetterSelection, writeOn } from './selection.ts';
import { bindLetterPageBodyEvents } from './writing.ts';

/** Whoever has chosen from a list goes on writing: there the next words would be lost, and choose something else. */
export const listBesideText = (control: WiringRow['control'], choose: (value: string, goOn: () => void) => void): WiringRow => ({
  control,
  event: 'wired',
  action(_, field) {
    const goOn = afterChoice(field, writeOn);
    field.addEventListener('change', () => choose((field as HTMLSelectElement).value, goOn));
  },
});
/** What was chosen by keys for the next letter. It holds only while the caret stays in the text, so it waits until somebody is there. */
const forNextLetter = new Map<string, string>();
function lookAsChosen({ relatedTarget }: Partial<FocusEvent> = {}): void {
  // Browsers forget where somebody wrote once they have written in another window, and Safari as soon as the Tab key leads away. They would go
  // on before the first word, and Firefox already stands there when that window has closed.
  const hasClosed = (relatedTarget as Element | null | undefined)?.closest('dialog:not([open])');
  if (bodyAround(document.activeElement) && (hasClosed || !bodyAround(getSelection()?.anchorNode))) restoreLetterSelection();
  const chosen = [...forNextLetter];
  forNextLetter.clear();
  if (chosen.length > 0) restoreLetterSelection();
  for (const [command, value] of chosen) formatLetter(command, value);
}
const formats = (control: WiringRow['control'], command: string): WiringRow =>
  listBesideText(control, (value, goOn) => {
    forNextLetter.set(command, value);
    goOn();
    if (state.letterSelection?.collapsed === false) {
      lookAsChosen();
      goOn();
    }
  });
const colours = (control: WiringRow['control'], command: string): WiringRow[] => {
  const give = (_: Event, field: HTMLElement): void => formatLetter(command, (field as HTMLInputElement).value);
  return [
    { control, event: 'input', action: give },
    // Browsers tell nothing when somebody takes the colour that stands there already, so the press gives it to the selected words. By now
    // they are selected no more. An iPhone shows its colours only as long as the field has the focus.
    click(control, (event, field) => {
      if (state.letterSelection?.collapsed === false && matchMedia('(pointer: fine)').matches) give(event, field);
    }),
  ];
};

addToPage({
  controls: [
    {
      control: '#letterDocument',
      event: 'wired',
      action() {
        bindLetterPageBodyEvents(letterColumn());
        observeLetterPagesForRepagination();
        // Its margins grow with the zoom.
        new ResizeObserver(fitLetterZoom).observe(letterColumn(), { box: 'border-box' });
        keepCaretInSight(letterColumn());
        addEventListener('focus', renewLetterDate);
        document.addEventListener('visibilitychange', () => document.hidden || renewLetterDate());
        // Not at the press: the caret follows that.
        letterColumn().addEventListener('keydown', zoomToWrite);
        letterColumn().addEventListener('focusin', lookAsChosen);
        letterColumn().addEventListener('click', ({ target }) => (target as Element).closest('.letter-page-body') && zoomToWrite());
      },
    },
    // In a small window the tools stand in a row that is longer than its place.
    { control: '#letterFormatToolbar', event: 'wired', action: (_, tools) => wheelSideways(tools) },
    listBesideText('#letterZoomLevel', (value, goOn) => {
      selectLetterZoom(value);
      // On a phone the keyboard would come up before somebody who reads.
      if (!matchMedia('(pointer: coarse)').matches) goOn();
    }),
    click('#letterZoomOut', () => nudgeLetterZoom(-1)),
    click('#letterZoomIn', () => nudgeLetterZoom(1)),
    formats('#letterFontFamily', 'fontName'),
    formats('#letterFontSize', 'fontSize'),
    ...colours('#letterTextColor', 'foreColor'),
    ...colours('#letterHighlightColor', 'hiliteColor'),
    listBesideText('#letterLineSpacing', (value, goOn) => {
      setLetterLineSpacing(value);
      invalidateLetterCertification();
      goOn();
    }),
    { control: '[data-letter-format]', event: 'mousedown', action: (event) => event.preventDefault() },
    { control: '[data-letter-format]', event: 'click', action: (_, button) => formatLetter(button.dataset.letterFormat!) },
  ],
});
