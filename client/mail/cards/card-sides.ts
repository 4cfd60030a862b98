// What stands on the two sides of a business card.
import type { BusinessCardLook } from '../rules/business-card.ts';

export const WIDTH = 760;
export const HEIGHT = 524;
const EDGE = 44;

function side(look: BusinessCardLook, draw: (ground: CanvasRenderingContext2D) => void): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: WIDTH, height: HEIGHT });
  const ground = canvas.getContext('2d')!;
  ground.beginPath();
  ground.roundRect(0, 0, WIDTH, HEIGHT, 30);
  ground.clip();
  ground.fillStyle = look.ground;
  ground.fillRect(0, 0, WIDTH, HEIGHT);
  draw(ground);
  return canvas;
}

function write(ground: CanvasRenderingContext2D, text: string, y: number, size: number, weight: number, colour: string): void {
  const room = WIDTH - 2 * EDGE;
  const font = (high: number): string => `${weight} ${high}px "Inter Variable", Arial, sans-serif`;
  ground.font = font(size);
  // Long words get smaller, not narrower.
  ground.font = font(size * Math.min(1, room / ground.measureText(text).width));
  ground.fillStyle = colour;
  ground.fillText(text, EDGE, y, room);
}

/** Front and back. */
export const cardSides = (look: BusinessCardLook): [HTMLCanvasElement, HTMLCanvasElement] => [
  side(look, (ground) => {
    ground.fillStyle = look.accent;
    ground.fillRect(EDGE, 74, 64, 7);
    write(ground, look.name, 168, 56, 640, look.ink);
    for (const [at, line] of look.lines.entries()) write(ground, line, 226 + at * 40, 28, 450, look.ink);
    write(ground, look.foot, HEIGHT - 54, 26, 500, look.accent);
  }),
  side(look, (ground) => {
    ground.strokeStyle = look.accent;
    ground.lineWidth = 3;
    for (let ring = 0; ring < 6; ring++) {
      ground.beginPath();
      ground.arc(WIDTH / 2, HEIGHT / 2, 40 + ring * 34, 0, Math.PI * 2);
      ground.globalAlpha = 1 - ring * 0.16;
      ground.stroke();
    }
    ground.globalAlpha = 1;
    ground.textAlign = 'center';
    ground.font = '680 54px "Inter Variable", Arial, sans-serif';
    ground.fillStyle = look.ink;
    const letters = look.name.split(' ').map(([first]) => first);
    ground.fillText(letters.join(''), WIDTH / 2, HEIGHT / 2 + 19);
  }),
];
