import { retry, waitsWithoutEnd } from './retry.ts';

/** On their way, by address: one face may stand beside a hundred messages. */
const asked = new Map<string, Promise<void>>();

/** Its first byte is there. Rejects when the server says that it won't be. */
function isAnswered(address: string): Promise<void> {
  const ask = async (): Promise<void> => {
    const { body, ok, status } = await fetch(address, { headers: { Range: 'bytes=0-0' } });
    void body?.cancel();
    if (!ok) throw Object.assign(new Error(`${address} is not there`), { status });
  };
  const answer = asked.get(address) ?? retry(ask, { waits: waitsWithoutEnd() }).finally(() => asked.delete(address));
  asked.set(address, answer);
  return answer;
}

/**
 * For the errors of a picture, film or sound. Browsers say the same of a line that was lost as of what they can't show, so at the first
 * error it is loaded `again` once the server has it, and only the second one counts. `address` says what is wanted by then.
 */
export function secondTry(address: () => string, { again, failed }: { again(): void; failed(): void }): () => Promise<void> {
  let tried = '';
  return async () => {
    const wanted = address();
    const mayCome = tried !== wanted && /^(?:https?:)?\//.test(wanted);
    tried = wanted;
    const isThere =
      mayCome &&
      (await isAnswered(wanted).then(
        () => true,
        () => false,
      ));
    if (address() !== wanted) return;
    if (isThere) again();
    else failed();
  };
}

/** The same for one that shows nothing else. */
export function whenBroken(media: HTMLImageElement | HTMLMediaElement, failed: () => void): void {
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
