// A picture that was lost on the line comes again, whoever made it and whatever it shows.
import { HEARD_WITHIN, waitOrOnline } from './lost-line.ts';

const LONGEST_PAUSE = 30_000;
/** What another site keeps can't be asked for. */
const OTHERS_PAUSE = 4000;
/** A bad line can lose it again. What this browser can't show is loaded no more often than that. */
const TRIES = 3;

/** Pictures whose maker wants to know what becomes of them. */
export const lookedAfter = new WeakSet<EventTarget>();

/** A busy server is asked again, like a line that is gone. */
const isBusy = ({ status }: Response): boolean => status === 429 || status > 501;

/** Asks for its first byte until the server says whether it has it. */
async function askForIt(address: string): Promise<boolean> {
  if (new URL(address, location.href).origin !== location.origin) {
    await waitOrOnline(OTHERS_PAUSE);
    return true;
  }
  for (let pause = 600; ; pause = Math.min(LONGEST_PAUSE, pause * 2)) {
    // With a cache the question would wait for the picture that is late.
    const options: RequestInit = { headers: { Range: 'bytes=0-0' }, cache: 'no-store', signal: AbortSignal.timeout(HEARD_WITHIN) };
    const answer = await fetch(address, options).catch(() => undefined);
    void answer?.body?.cancel();
    if (answer && !isBusy(answer)) return answer.ok;
    await waitOrOnline(pause);
  }
}

/** On their way, by address: one face may stand beside a hundred messages. */
const asked = new Map<string, Promise<boolean>>();

function whetherThere(address: string): Promise<boolean> {
  const answer = asked.get(address) ?? askForIt(address).finally(() => asked.delete(address));
  asked.set(address, answer);
  return answer;
}

/**
 * For the errors of a picture, film or sound. Browsers say the same of a line that was lost as of what they can't show, so at the first
 * error it is loaded `again` once the server has it. Where something else can be shown, the second one counts as `failed`. `address` says
 * what is wanted by then.
 */
export function secondTry(address: () => string, { again, failed }: { again(): void; failed?(): void }): () => Promise<void> {
  let wanted = '';
  let errors = 0;
  return async () => {
    const mine = address();
    errors = mine === wanted ? errors + 1 : 1;
    wanted = mine;
    const mayCome = errors <= (failed ? 1 : TRIES) && /^(?:https?:)?\//.test(mine);
    const isThere = mayCome && (await whetherThere(mine));
    if (address() !== mine) return;
    if (isThere) again();
    else failed?.();
  };
}

/** Whatever has a document of its own, or a root, is a place of its own: a mail in its frame, a dialog that was lifted out of its panel. */
export function bringPicturesAgain(place: Window | ShadowRoot): void {
  const tries = new WeakMap<HTMLImageElement, () => Promise<void>>();
  const tryAgain = (picture: HTMLImageElement): void => {
    // The address of one that shows nothing is that of the page.
    if (lookedAfter.has(picture) || !picture.getAttribute('src')) return;
    const again = (): void => {
      picture.src += '';
    };
    const once = tries.get(picture) ?? secondTry(() => picture.src, { again });
    tries.set(picture, once);
    void once();
  };
  // One that a page in a panel has put here is no `HTMLImageElement` of this page.
  const isPicture = (target: EventTarget | null): target is HTMLImageElement => (target as Element).localName === 'img';
  place.addEventListener('error', ({ target }) => isPicture(target) && tryAgain(target), { capture: true });
  // Those of the markup may have been lost before this script came. A mail can name one `images`, and hide that list of its document.
  const images = 'document' in place ? Document.prototype.querySelectorAll.call(place.document, 'img') : place.querySelectorAll('img');
  for (const picture of images as NodeListOf<HTMLImageElement>)
    if (picture.complete && picture.src && !picture.naturalWidth) tryAgain(picture);
}
