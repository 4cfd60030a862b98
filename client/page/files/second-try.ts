import { lookedAfter, secondTry } from '#windows/lost/lost-pictures.ts';

/**
 * For a film or sound, and for a picture that stands in no page or shows something else where it is of no use (`failed`): it is loaded again
 * once the server has it.
 */
export function whenBroken(media: HTMLImageElement | HTMLMediaElement, failed?: () => void): void {
  lookedAfter.add(media);
  const address = media.src;
  const again = (): void => {
    media.src = address;
  };
  const tellOfError = secondTry(() => address, { again, failed });
  const look = (): void => {
    // What has come of a film that stops on its way can still be seen.
    if (media instanceof HTMLImageElement || media.error?.code === MediaError.MEDIA_ERR_SRC_NOT_SUPPORTED) void tellOfError();
  };
  media.addEventListener('error', look);
  // One of the markup may have been lost before this script came.
  if (media instanceof HTMLMediaElement) look();
}

/** A small picture, with something in its place for as long as it can't be shown. */
export function orStandIn(picture: HTMLImageElement, standIn: ChildNode): HTMLImageElement {
  picture.addEventListener('error', () => {
    // Outside the page it would wait to come into sight.
    picture.loading = 'eager';
    picture.replaceWith(standIn);
  });
  picture.addEventListener('load', () => standIn.replaceWith(picture));
  whenBroken(picture);
  return picture;
}

/** For a background, which tells nobody that it was lost: it is shown once its picture is there. */
export function whenThere(address: string, show: () => void): void {
  const picture = new Image();
  picture.addEventListener('load', show, { once: true });
  picture.src = address;
  whenBroken(picture);
}
