// Pictures on the glass: the vehicle's name for those outside, speed and height for the driver.
import { CanvasTexture, FrontSide, type Group, Mesh, MeshBasicMaterial, SRGBColorSpace } from 'three';
import { driverDisplay, type Levels } from '../rules/levels.ts';
import { screenFace } from '../rules/screen-face.ts';
import { blankCanvas } from './drawn-texture.ts';
import { surfaceGeometry } from './geometry.ts';

const WIDTH = 1024;
const HEIGHT = 320;
const LETTERS = 'Inter, "Inter Variable", system-ui, sans-serif';
const BLUE = '159 214 255';
const blue = (strength: number): string => `rgb(${BLUE} / ${strength})`;
const white = (strength: number): string => `rgb(255 255 255 / ${strength})`;

const CELL = 9;
/** How far the passing glow reaches, and how fast it passes. */
const GLOW = 220;
const GLOW_SPEED = 260;

function screenCanvas(width: number, height: number) {
  const context = blankCanvas(width, height);
  const texture = new CanvasTexture(context.canvas);
  texture.colorSpace = SRGBColorSpace;
  texture.anisotropy = 4;
  return { context, texture };
}

interface Words {
  text: string;
  x: number;
  y: number;
  size: number;
  colour: string;
  weight?: number;
  align?: CanvasTextAlign;
}

function write(context: CanvasRenderingContext2D, { text, x, y, size, colour, weight = 600, align = 'center' }: Words): void {
  context.font = `${weight} ${size}px ${LETTERS}`;
  context.textAlign = align;
  context.fillStyle = colour;
  context.fillText(text, x, y);
}

/** Faint everywhere, lit where the glow passes. */
function grapheneGrid(context: CanvasRenderingContext2D, width: number, height: number, glowAt: number): void {
  const pitch = CELL * Math.sqrt(3);
  context.lineWidth = 1;
  for (let column = 0; column * 1.5 * CELL < width + 2 * CELL; column += 1) {
    const x = column * 1.5 * CELL;
    const near = Math.max(0, 1 - Math.abs(x - glowAt) / GLOW);
    context.strokeStyle = blue(0.07 + 0.38 * near);
    // All cells of a column in one stroke.
    context.beginPath();
    for (let y = column % 2 ? pitch / 2 : 0; y < height + 2 * CELL + pitch / 2; y += pitch) {
      context.moveTo(x + CELL, y);
      for (let corner = 1; corner <= 6; corner += 1) {
        const angle = (corner * Math.PI) / 3;
        context.lineTo(x + CELL * Math.cos(angle), y + CELL * Math.sin(angle));
      }
    }
    context.stroke();
  }
}

function drawWave(context: CanvasRenderingContext2D, time: number, offset: number, strength: number): void {
  context.beginPath();
  for (let x = 0; x <= WIDTH; x += 8) context.lineTo(x, 0.78 * HEIGHT + offset + 16 * Math.sin(x / 120 - 2.2 * time));
  context.strokeStyle = blue(strength);
  context.lineWidth = 3;
  context.stroke();
}

const clock = (): string => {
  const now = new Date();
  return [now.getHours(), now.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');
};

export function canopyScreens(car: Group) {
  const outer = screenCanvas(WIDTH, HEIGHT);
  const inner = screenCanvas(WIDTH, HEIGHT);
  const material = (map: CanvasTexture): MeshBasicMaterial =>
    new MeshBasicMaterial({ map, transparent: true, opacity: 0, depthWrite: false, side: FrontSide });
  const outerScreen = material(outer.texture);
  const innerScreen = material(inner.texture);
  const faces = [1, -1].flatMap((side) =>
    [true, false].map((isOutward) => {
      const face = new Mesh(surfaceGeometry(screenFace(side, isOutward)), isOutward ? outerScreen : innerScreen);
      face.renderOrder = 3;
      face.visible = false;
      return face;
    }),
  );
  car.add(...faces);

  return {
    faces,
    outerScreen,
    innerScreen,
    drawOuterScreen(time: number): void {
      const { context, texture } = outer;
      context.clearRect(0, 0, WIDTH, HEIGHT);
      grapheneGrid(context, WIDTH, HEIGHT, ((GLOW_SPEED * time) % (WIDTH + 2 * GLOW)) - GLOW);
      drawWave(context, time, 0, 0.85);
      drawWave(context, time, 14, 0.35);
      write(context, { text: 'ZUNTStar', x: WIDTH / 2, y: 0.5 * HEIGHT, size: 112, weight: 700, colour: white(0.92) });
      write(context, { text: 'D R I V E   &   F L Y', x: WIDTH / 2, y: 0.64 * HEIGHT, size: 30, colour: blue(0.85) });
      texture.needsUpdate = true;
    },
    drawInnerScreen(levels: Levels, height: number): void {
      const { context, texture } = inner;
      const { state, speed, altitude } = driverDisplay(levels, height);
      context.clearRect(0, 0, WIDTH, HEIGHT);
      context.strokeStyle = blue(0.35);
      context.lineWidth = 2;
      context.beginPath();
      context.moveTo(60, 0.62 * HEIGHT);
      context.lineTo(WIDTH - 60, 0.62 * HEIGHT);
      context.stroke();
      write(context, { text: String(speed), x: WIDTH / 2, y: 0.5 * HEIGHT, size: 92, weight: 700, colour: white(0.9) });
      write(context, { text: 'KM/H', x: WIDTH / 2, y: 0.78 * HEIGHT, size: 26, colour: blue(0.9) });
      write(context, { text: state, x: 70, y: 0.5 * HEIGHT, size: 34, align: 'left', colour: white(0.85) });
      write(context, { text: clock(), x: WIDTH - 70, y: 0.5 * HEIGHT, size: 34, align: 'right', colour: white(0.85) });
      write(context, { text: `ALT ${altitude} M`, x: WIDTH - 70, y: 0.78 * HEIGHT, size: 24, align: 'right', colour: blue(0.85) });
      texture.needsUpdate = true;
    },
  };
}
