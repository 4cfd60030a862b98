import { recall, remember } from '#page/device/device-storage.ts';
import { showCaret } from '#ui/caret-in-sight.ts';
import { $ } from '../dom.ts';
import { clampZoom, fittingZoom, nextZoom, WIDE_ZOOM } from '../rules/zoom.ts';
import { state } from '../state.ts';
import { letterColumn } from './pages.ts';

/** The size in which letters are written on this device, once somebody has chosen one. */
const CHOSEN_SIZE = 'zunt-letter-zoom';
const keepSize = (): void => remember(CHOSEN_SIZE, state.letterZoomFit ? 'fit' : String(state.letterZoom));

/** The least size in which the words of a letter can be read. */
const READABLE = 0.8;
/** In a narrower column a whole page is too small for that. */
const NARROW = 600;

/** A smaller change than this is not worth drawing every page again. */
const NOTICEABLE = 0.005;

export function setLetterZoom(value: number): void {
  const zoom = clampZoom(value);
  state.letterZoom = zoom;
  const column = letterColumn();
  column.style.setProperty('--letter-zoom', String(zoom));
  column.classList.toggle('letter-canvas-wide', !state.letterZoomFit && zoom <= WIDE_ZOOM);
  $('#letterZoomLevel').value = state.letterZoomFit ? 'fit' : String(zoom);
}

/** While the zoom follows the room that the pages have, brings it in line with that. */
export function fitLetterZoom(): void {
  const { clientWidth } = letterColumn();
  if (!state.letterZoomFit || !clientWidth) return;
  const zoom = fittingZoom(clientWidth);
  if (Math.abs(zoom - state.letterZoom) > NOTICEABLE) setLetterZoom(zoom);
}

/** `value` is "fit" or a factor. */
export function selectLetterZoom(value: string): void {
  state.letterZoomFit = value === 'fit';
  if (state.letterZoomFit) {
    setLetterZoom(state.letterZoom);
    fitLetterZoom();
  } else setLetterZoom(Number(value));
  keepSize();
}

/** Shows the pages in the size that was chosen last. */
export function openLetterZoom(): void {
  const chosen = Number(recall(CHOSEN_SIZE));
  if (chosen) state.letterZoomFit = false;
  if (chosen) setLetterZoom(chosen);
  else fitLetterZoom();
}

/** Whoever writes on a phone sees the words, and not the whole page. */
export function zoomToWrite(): void {
  const column = letterColumn();
  if (!state.letterZoomFit || recall(CHOSEN_SIZE) || column.clientWidth >= NARROW || state.letterZoom >= READABLE) return;
  state.letterZoomFit = false;
  setLetterZoom(READABLE);
  requestAnimationFrame(() => showCaret(column));
}

export function nudgeLetterZoom(direction: -1 | 1): void {
  state.letterZoomFit = false;
  setLetterZoom(nextZoom(state.letterZoom, direction));
  keepSize();
}
