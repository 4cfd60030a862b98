// The one picture that is selected, and the tools that show while one is.
import { $ } from '../dom.ts';
import { percentOf, widestPicture } from '../rules/wrap.ts';
import { partAround } from '../text/editor.ts';
import { floats, wrapOfBox } from './picture-box.ts';

let selected: HTMLElement | null = null;

/** None, also when the picture has left the page. */
export const selectedComposeImage = (): HTMLElement | null => (selected?.isConnected ? selected : null);

export function selectComposeImage(box: HTMLElement | null): void {
  if (selected !== box) {
    selected?.classList.remove('is-selected');
    selected = box;
    box?.classList.add('is-selected');
  }
  syncComposePictureTools();
}

/** How wide the picture of a box can be: as wide as its text, and as a sent mail keeps it. */
export function composePictureCap(box: HTMLElement): number {
  const text = partAround(box);
  if (!text) return widestPicture(undefined);
  const { paddingLeft, paddingRight } = getComputedStyle(text);
  return widestPicture(text.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight));
}

/** Brings the tools in line with the selected picture. */
export function syncComposePictureTools(): void {
  const box = selectedComposeImage();
  $('#composePictureTools').hidden = !box;
  // They take the place of the tools for words, so that the text stays where it is.
  $('#composeToolbar').classList.toggle('has-picture', !!box);
  if (!box) return;
  $('#composePictureWrap').value = wrapOfBox(box).wrap;
  $('#composePictureSide').hidden = !floats(box);
  const width = box.querySelector('img')?.getBoundingClientRect().width ?? 0;
  $('#composePictureSize').value = String(percentOf(width, composePictureCap(box)));
}
