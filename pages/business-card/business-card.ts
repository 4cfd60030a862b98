// A business card that turns. Whoever frames this page can have the pictures of one turn.

import { cardSides, HEIGHT, WIDTH } from '#mail/cards/card-sides.ts';
import type { BusinessCardLook } from '#mail/rules/business-card.ts';
import { pageFinder } from '#page/find.ts';
import { pageData } from '#page/page-data.ts';
import type { PageIds } from '#page/page-ids.ts';

const look = { name: '', lines: [], foot: '', ink: '#201e20', ground: '#ffffff', accent: '#7f172a', ...pageData<BusinessCardLook>() };
const TURN_MS = 9000;
/** The part of each half in which the card moves. */
const TURNING = 0.3;
const FRAMES = 28;
/** Each side is read before the card turns on. */
const REST_MS = 1400;
const STEP_MS = 70;

/** From how far away the card is seen, and how finely it is cut to stand in space. */
const DISTANCE = 2.2;
const STRIPS = 120;

/** The card as it stands at a part of its turn, from 0 to 1. What turns towards the reader is taller, and stays within the picture. */
function drawTurn(ground: CanvasRenderingContext2D, sides: readonly HTMLCanvasElement[], part: number): void {
  const { width, height } = ground.canvas;
  const angle = part * Math.PI * 2;
  const turned = Math.cos(angle);
  const [shown, lean] = turned >= 0 ? [sides[0]!, Math.sin(angle)] : [sides[1]!, -Math.sin(angle)];
  ground.clearRect(0, 0, width, height);
  if (Math.abs(lean) < 1e-6) ground.drawImage(shown, 0, 0, width, height);
  else {
    const size = (across: number): number => (DISTANCE - Math.abs(lean) / 2) / (DISTANCE - across * lean);
    const place = (across: number): number => width * (0.5 + across * Math.abs(turned) * size(across));
    for (let strip = 0; strip < STRIPS; strip++) {
      const [from, to] = [strip / STRIPS - 0.5, (strip + 1) / STRIPS - 0.5];
      const tall = height * size((from + to) / 2);
      const [left, right] = [place(from), place(to)];
      // Each reaches a little under the next, or the ground would shine through.
      const under = strip < STRIPS - 1 ? 0.7 : 0;
      ground.drawImage(shown, (strip * WIDTH) / STRIPS, 0, WIDTH / STRIPS, HEIGHT, left, (height - tall) / 2, right - left + under, tall);
    }
  }
  // It darkens as it turns from the light.
  ground.globalCompositeOperation = 'source-atop';
  ground.fillStyle = `rgb(0 0 0 / ${0.35 * (1 - Math.abs(turned))})`;
  ground.fillRect(0, 0, width, height);
  ground.globalCompositeOperation = 'source-over';
}

const card = pageFinder<PageIds['business-card']>()('#card');
card.ariaLabel = [look.name, ...look.lines, look.foot].filter(Boolean).join(', ');
await document.fonts.load('600 20px "Inter Variable"').catch(() => {});
const sides = cardSides(look);
const shown = card.getContext('2d')!;
drawTurn(shown, sides, 0);

if (!matchMedia('(prefers-reduced-motion: reduce)').matches) {
  // Each side faces the reader for most of the time. No frame is asked for then, nor while the card is out of sight: it would go through
  // all windows around this page.
  const sight = new IntersectionObserver((reports) => {
    if (!reports.at(-1)!.isIntersecting) return;
    sight.disconnect();
    requestAnimationFrame(draw);
  });
  const draw = (now: number): void => {
    const half = ((now % TURN_MS) / TURN_MS) * 2;
    const turn = Math.max(0, 1 - (1 - (half % 1)) / TURNING);
    drawTurn(shown, sides, (Math.floor(half) + turn * turn * (3 - 2 * turn)) / 2);
    const rest = (1 - TURNING - (half % 1)) * (TURN_MS / 2);
    if (rest > 0) setTimeout(() => sight.observe(card), rest);
    else requestAnimationFrame(draw);
  };
  sight.observe(card);
}

/** Asked for by the page around this one. */
(window as { zuntCardFrames?: unknown }).zuntCardFrames = ({ width }: { width: number }) => {
  const canvas = Object.assign(document.createElement('canvas'), { width, height: Math.round((width * HEIGHT) / WIDTH) });
  const ground = canvas.getContext('2d')!;
  const parts = Array.from({ length: FRAMES }, (_, at) => at / FRAMES);
  return {
    frames: parts.map((part) => {
      drawTurn(ground, sides, part);
      return canvas.toDataURL('image/png');
    }),
    delays: parts.map((part) => (part % 0.5 === 0 ? REST_MS : STEP_MS)),
  };
};
