import { $ } from '../dom.ts';
import { clampZoom, fittingZoom, nextZoom, WIDE_ZOOM } from '../rules/zoom.ts';
import { state } from '../state.ts';
import { letterColumn } from './pages.ts';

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
}

export function nudgeLetterZoom(direction: -1 | 1): void {
  state.letterZoomFit = false;
  setLetterZoom(nextZoom(state.letterZoom, direction));
}
