// Letters without looks of their own are read in the page's typeface. A mail's frame may load nothing of ours, so it is handed
// the file that the page has already.
import latin from '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?url';

/** Other letters have files of their own; a text in two typefaces would read worse than one in the device's. */
const OUTSIDE_FILE = /[\u0100-\u0130\u0132-\u0151\u0154-\u02ba\u0370-\u1fff]/;

let file: ArrayBuffer | undefined;
void fetch(latin)
  .then((answer) => answer.arrayBuffer())
  .then((bytes) => {
    file = bytes;
  })
  .catch(() => {});

export function handTypeface({ contentWindow, contentDocument }: HTMLIFrameElement, content: string): void {
  if (!file || !contentWindow || OUTSIDE_FILE.test(content)) return;
  const { FontFace } = contentWindow as Window & typeof globalThis;
  contentDocument!.fonts.add(new FontFace('Inter Variable', file, { weight: '100 900' }));
}
