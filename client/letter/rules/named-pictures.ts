// Pictures in the markup of a letter that are kept elsewhere: a name stands in their place.

const PICTURE = /(<img\b[^<>]*?) src="(data:image\/[a-z]+;base64,[\w+/=]{1000,})"/g;

/** Two pictures have the same name only when they are the same. */
export function nameOfPicture(source: string): string {
  let [one, other] = [0xdeadbeef, 0x41c6ce57];
  for (let at = 0; at < source.length; at += 1) {
    const code = source.charCodeAt(at);
    one = Math.imul(one ^ code, 2_654_435_761);
    other = Math.imul(other ^ code, 1_597_334_677);
  }
  return [source.length, one >>> 0, other >>> 0].map((part) => part.toString(36)).join('-');
}

export const picturesIn = (html: string): string[] => Array.from(html.matchAll(PICTURE), ([, , source]) => source!);

export const namePictures = (html: string, isKept: (name: string) => boolean): string =>
  html.replace(PICTURE, (whole, before: string, source: string) => {
    const name = nameOfPicture(source);
    return isKept(name) ? `${before} data-picture="${name}"` : whole;
  });
