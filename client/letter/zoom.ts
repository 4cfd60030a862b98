import { state } from './state.ts';

/** While the zoom follows the room that the pages have, brings it in line with that. */
export function fitLetterZoom(): void {
  if (!state.letterZoomFit) return;
}
