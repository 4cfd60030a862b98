// A video that floats over everything else on the screen while its person works on.
import { $ } from './dom.ts';
import { notice } from './notice.ts';
import { othersTiles, ownTile } from './tiles.ts';

/** Safari's own way. */
interface OldVideo extends HTMLVideoElement {
  webkitPresentationMode?: string;
  webkitSetPresentationMode?(mode: 'inline' | 'picture-in-picture'): void;
}

const mayFloat = (): boolean => document.pictureInPictureEnabled || 'webkitSetPresentationMode' in HTMLVideoElement.prototype;

const floatedVideo = (): OldVideo | undefined =>
  (document.pictureInPictureElement as OldVideo | null) ??
  [...$('#videos').querySelectorAll<OldVideo>('video')].find((tile) => tile.webkitPresentationMode === 'picture-in-picture');

async function toggleFloating(): Promise<void> {
  try {
    const floated = floatedVideo();
    if (floated && document.pictureInPictureElement) await document.exitPictureInPicture();
    else if (floated) floated.webkitSetPresentationMode!('inline');
    if (floated) return;
    const video = [...othersTiles(), ownTile()].find((tile) => tile?.srcObject) as OldVideo | undefined;
    if (!video) notice('No video to float yet');
    else if (document.pictureInPictureEnabled) await video.requestPictureInPicture();
    else video.webkitSetPresentationMode!('picture-in-picture');
  } catch {
    notice('This browser cannot float the video');
  }
}

function markFloating(): void {
  const isFloating = !!floatedVideo();
  const button = $('#float');
  button.setAttribute('aria-pressed', String(isFloating));
  button.querySelector('span')!.textContent = isFloating ? 'Video back' : 'Float video';
}

export function installFloating(): void {
  const button = $('#float');
  button.hidden = !mayFloat();
  button.addEventListener('click', () => void toggleFloating());
  for (const change of ['enterpictureinpicture', 'leavepictureinpicture', 'webkitpresentationmodechanged'])
    $('#videos').addEventListener(change, () => setTimeout(markFloating), { capture: true });
}
