// What the controls of the writing surface do.

import { addToPage } from '#page/add-to-page.ts';
import { click, type WiringRow } from '#page/wiring.ts';
import { keepCaretInSight } from '#ui/caret-in-sight.ts';
import { setLetterLineSpacing } from '../pages/line-spacing.ts';
import { letterColumn } from '../pages/pages.ts';
import { observeLetterPagesForRepagination } from '../pages/pagination.ts';
import { fitLetterZoom, nudgeLetterZoom, selectLetterZoom, zoomToWrite } from '../pages/zoom.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { renewLetterDate } from './date-rows.ts';
import { formatLetter } from './formatting.ts';
import { bindLetterPageBodyEvents } from './writing.ts';

type Field = HTMLInputElement | HTMLSelectElement;

const formats = (control: WiringRow['control'], event: 'change' | 'input', command: string): WiringRow => ({
  control,
  event,
  action: (_, field) => formatLetter(command, (field as Field).value),
});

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
        letterColumn().addEventListener('click', ({ target }) => (target as Element).closest('.letter-page-body') && zoomToWrite());
      },
    },
    { control: '#letterZoomLevel', event: 'change', action: (_, field) => selectLetterZoom((field as Field).value) },
    click('#letterZoomOut', () => nudgeLetterZoom(-1)),
    click('#letterZoomIn', () => nudgeLetterZoom(1)),
    formats('#letterFontFamily', 'change', 'fontName'),
    formats('#letterFontSize', 'change', 'fontSize'),
    formats('#letterTextColor', 'input', 'foreColor'),
    formats('#letterHighlightColor', 'input', 'hiliteColor'),
    {
      control: '#letterLineSpacing',
      event: 'change',
      action(_, field) {
        setLetterLineSpacing((field as Field).value);
        invalidateLetterCertification();
      },
    },
    { control: '[data-letter-format]', event: 'mousedown', action: (event) => event.preventDefault() },
    { control: '[data-letter-format]', event: 'click', action: (_, button) => formatLetter(button.dataset.letterFormat!) },
  ],
});
