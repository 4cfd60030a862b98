// IXO stands on one page of the screen, mostly the outermost. What the letter or the address book say in a panel is said by him there.
import type {} from '#ixo/services.ts';
import { pagesAround } from '#windows/frames.ts';

const pageWithIxo = (): Window | undefined => pagesAround().find((page) => page.__ixoMirrorReply);

/** The last line that was said before he had come. */
let unheard = '';

function catchUp(): void {
  if (unheard) sayThroughIxo(unheard);
}

/** Shows a line at his figure and speaks it; an answer to a question comes back to this page. */
export function sayThroughIxo(text: string): void {
  const page = pageWithIxo();
  unheard = page ? '' : text;
  if (page) page.__ixoMirrorReply!(text, window);
  else for (const around of pagesAround()) around.addEventListener('ixo:mounted', catchUp, { once: true });
}

/** Whose conversation it was is not on the page any more. */
export function forgetUnheard(): void {
  unheard = '';
}

/** "No wait", said to him while the letter's own assistant was at it. */
export const hasSecondThought = (): boolean => !!pageWithIxo()?.__ixoHasSecondThought?.();

export const changeIxoVoice = (): void => pageWithIxo()?.__ixoApplyVoiceAction?.();
