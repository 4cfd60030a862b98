// Letters without looks of their own are read in the page's typeface. A mail's frame may load nothing of ours, so it is handed
// the file that the page has already.
import latin from '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?url';

/** Other letters have files of their own; a text in two typefaces would read worse than one in the device's. */
const OUTSIDE_FILE = /[\u0100-\u0130\u0132-\u0151\u0154-\u02ba\u0370-\u1fff]/;

const typeface = new FontFace('Inter Variable', `url(${latin})`, { weight: '100 900' });
// Without it, letters stand in the device's own.
typeface.load().catch(() => {});

export function handTypeface(frame: HTMLIFrameElement, content: string): void {
  if (typeface.status !== 'loaded' || OUTSIDE_FILE.test(content)) return;
  // An element of the mail can be named `fonts` and stand before the document's own.
  const fonts = Reflect.get(Document.prototype, 'fonts', frame.contentDocument!) as FontFaceSet;
  fonts.add(typeface);
}
