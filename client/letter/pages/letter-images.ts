// The pictures of a letter, each loaded once for as long as the page lives.

const LONGEST_WAIT = 15_000;

/** By address or data address. A load that failed is not kept, so that the next one tries again. */
const letterImageCache = new Map<string, Promise<HTMLImageElement>>();

export function loadLetterImage(source: string): Promise<HTMLImageElement> {
  let load = letterImageCache.get(source);
  if (!load) {
    load = loadOnce(source);
    letterImageCache.set(source, load);
    load.catch(() => letterImageCache.delete(source));
  }
  return load;
}

function loadOnce(source: string): Promise<HTMLImageElement> {
  return new Promise((done, fail) => {
    const image = new Image();
    const end = (words?: string): void => {
      clearTimeout(tooLong);
      image.onload = image.onerror = null;
      if (words) {
        image.removeAttribute('src');
        fail(new Error(words));
      } else done(image);
    };
    const tooLong = setTimeout(() => end('A letter image took too long to load. Your draft is still on this device.'), LONGEST_WAIT);
    image.onload = () => end();
    image.onerror = () => end('A letter image could not be rendered into the PDF');
    image.src = source;
  });
}
