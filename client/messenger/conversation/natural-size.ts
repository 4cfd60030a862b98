// Pictures and films say how large they are only once they come. Until then they hold the place of an ordinary photograph; then they take
// their own, and what somebody reads stays where it is.
import { whileReading } from './reading-place.ts';

const ORDINARY = 4 / 3;
/** By address, so that what is drawn again has its size at once. */
const known = new Map<string, number>();

/** Gives the place of a picture or film its own proportions. */
export function holdPlace(place: HTMLElement, media: HTMLImageElement | HTMLVideoElement, address: string): void {
  place.style.aspectRatio = String(known.get(address) ?? ORDINARY);
  const isPicture = 'naturalWidth' in media;
  media.addEventListener(
    isPicture ? 'load' : 'loadedmetadata',
    () => {
      const ratio = isPicture ? media.naturalWidth / media.naturalHeight : media.videoWidth / media.videoHeight;
      if (!(ratio > 0) || known.get(address) === ratio) return;
      known.set(address, ratio);
      whileReading(() => {
        place.style.aspectRatio = String(ratio);
      });
    },
    { once: true },
  );
}
