// A picture that was lost on the line comes again, whoever made it and whatever it shows.
import { waitForLine } from './frames.ts';

const LONGEST_PAUSE = 30_000;

/** Pictures whose maker wants to know what becomes of them. */
export const lookedAfter = new WeakSet<EventTarget>();

/** On their way, by address: one face may stand beside a hundred messages. */
const asked = new Map<string, Promise<boolean>>();

/** A busy server is asked again, like a line that is gone. */
const isBusy = ({ status }: Response): boolean => status === 429 || status > 501;

async function isThere(address: string): Promise<boolean> {
  for (let pause = 600; ; pause = Math.min(LONGEST_PAUSE, pause * 2)) {
    const answer = await fetch(address, { headers: { Range: 'bytes=0-0' } }).catch(() => undefined);
    void answer?.body?.cancel();
    if (answer && !isBusy(answer)) return answer.ok;
    await waitForLine(pause);
  }
}

/** Asks for its first byte until the server says whether it has it. */
function whetherThere(address: string): Promise<boolean> {
  const answer = asked.get(address) ?? isThere(address).finally(() => asked.delete(address));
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
    const isThere = mayCome && (await whetherThere(wanted));
    if (address() !== wanted) return;
    if (isThere) again();
    else failed();
  };
}

/** A dialog that was lifted out of its panel is a place of its own. */
export function bringPicturesAgain(place: Window | ShadowRoot): void {
  const tries = new WeakMap<HTMLImageElement, () => Promise<void>>();
  const tryAgain = (picture: HTMLImageElement): void => {
    // What another site keeps can't be asked for.
    if (lookedAfter.has(picture) || !picture.src.startsWith(`${location.origin}/`)) return;
    const again = (): void => {
      picture.src += '';
    };
    const once = tries.get(picture) ?? secondTry(() => picture.src, { again, failed: () => {} });
    tries.set(picture, once);
    void once();
  };
  // One that a page in a panel has put here is no `HTMLImageElement` of this page.
  const isPicture = (target: EventTarget | null): target is HTMLImageElement => (target as Element).localName === 'img';
  place.addEventListener('error', ({ target }) => isPicture(target) && tryAgain(target), { capture: true });
  // Those of the markup may have been lost before this script came.
  if (place === window) for (const picture of document.images) if (picture.complete && !picture.naturalWidth) tryAgain(picture);
}
