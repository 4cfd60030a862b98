import { readsRightToLeft } from '../rules/direction.ts';

/** Each paragraph of a page reads in the direction of its language. What goes on from the page before reads on as it did there. */
export function settleDirections(blocks: Iterable<Element>): void {
  for (const block of blocks) {
    if (!(block instanceof HTMLElement) || block.dataset.letterContinued) continue;
    const isRight = readsRightToLeft(block.textContent!);
    if (isRight && block.dir !== 'rtl') block.dir = 'rtl';
    else if (isRight === false && block.hasAttribute('dir')) block.removeAttribute('dir');
  }
}
