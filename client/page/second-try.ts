import { lookedAfter, secondTry } from '#windows/lost-pictures.ts';

/** For one that shows nothing else: it is loaded again once the server has it, and `failed` where that is of no use. */
export function whenBroken(media: HTMLImageElement | HTMLMediaElement, failed: () => void): void {
  lookedAfter.add(media);
  const address = media.src;
  const again = (): void => {
    media.src = address;
  };
  const tellOfError = secondTry(() => address, { again, failed });
  media.addEventListener('error', () => {
    // What has come of a film that stops on its way can still be seen.
    if (media instanceof HTMLImageElement || media.error?.code === MediaError.MEDIA_ERR_SRC_NOT_SUPPORTED) void tellOfError();
  });
}

/** A small picture, with something in its place for as long as it can't be shown. */
export function orStandIn(picture: HTMLImageElement, standIn: ChildNode): HTMLImageElement {
  picture.addEventListener('error', () => {
    // Outside the page it would wait to come into sight.
    picture.loading = 'eager';
    picture.replaceWith(standIn);
  });
  picture.addEventListener('load', () => standIn.replaceWith(picture));
  whenBroken(picture, () => {});
  return picture;
}
