// A sticker in space: many thin layers of one picture, turned by themselves and by hand.
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { gesture } from '#ui/gesture.ts';
import { bringPicturesAgain } from '#windows/lost/lost-pictures.ts';

bringPicturesAgain(window);

const LAYERS = 11;
const DEGREES = 0.6;
const STEP = 15;

const sticker = pageFinder<PageIds['sticker']>()('#sticker');
const picture = sticker.querySelector('img')!;
for (let layer = 1; layer < LAYERS; layer += 1) {
  const next = picture.cloneNode() as HTMLImageElement;
  next.style.setProperty('--layer', String(layer));
  sticker.append(next);
}

let angle = 0;
/** From the first touch on it turns by hand alone. */
function turnTo(degrees: number): void {
  angle = degrees;
  sticker.classList.add('is-held');
  sticker.style.setProperty('--turn', `${angle}deg`);
}
/** Where it has turned to by itself. */
function angleNow(): number {
  if (sticker.classList.contains('is-held')) return angle;
  const { m11, m13 } = new DOMMatrix(getComputedStyle(sticker).transform);
  return (Math.atan2(-m13, m11) * 180) / Math.PI;
}

let from = 0;
gesture(document.body, {
  start() {
    from = angleNow();
    return true;
  },
  move: ({ x }) => turnTo(from + x * DEGREES),
});
addEventListener('keydown', ({ key }) => {
  if (key === 'ArrowLeft') turnTo(angleNow() - STEP);
  if (key === 'ArrowRight') turnTo(angleNow() + STEP);
});
