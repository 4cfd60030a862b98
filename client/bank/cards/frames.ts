// One turn of a card as pictures. They are drawn from the card on the page: its colours, its words and where they stand.

interface CardFrames {
  frames: string[];
  /** How long each is shown, in milliseconds. */
  delays: number[];
}
declare global {
  interface Window {
    zuntCardFrames?(wanted: { width: number; shared?: boolean }): CardFrames | Promise<CardFrames>;
  }
}

const COUNT = 24;
const TURN_MS = 3000;
/** The card rests on its front for a moment. */
const REST_MS = 1200;
const MARGIN = 0.06;
const GROUND = '#f5f2f1';

const pictureOf = async (address: string): Promise<HTMLImageElement> => {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  return picture;
};

/** The last layer of a background is its material; the light on it is left to the eye. */
function material(pen: CanvasRenderingContext2D, side: Element, width: number, height: number): CanvasGradient {
  const layer = getComputedStyle(side).backgroundImage.split('linear-gradient(').at(-1)!;
  const fill = pen.createLinearGradient(0, height * 0.1, width, height * 0.9);
  const colours = [...layer.matchAll(/(rgba?\([^)]*\)|#[0-9a-f]{3,8})\s*([\d.]+%)?/gi)];
  colours.forEach(([, colour, at], place) => {
    fill.addColorStop(at ? Number.parseFloat(at) / 100 : place / Math.max(1, colours.length - 1), colour!);
  });
  return fill;
}

async function drawSide(side: HTMLElement, width: number): Promise<HTMLCanvasElement> {
  const scale = width / side.offsetWidth;
  const height = side.offsetHeight * scale;
  const canvas = Object.assign(document.createElement('canvas'), { width, height: Math.round(height) });
  const pen = canvas.getContext('2d')!;
  pen.roundRect(0, 0, width, height, width * 0.046);
  pen.clip();
  pen.fillStyle = material(pen, side, width, height);
  pen.fillRect(0, 0, width, height);
  for (const part of side.querySelectorAll<HTMLElement>('.strip, .engraving, img, .kind, .digits, .holder, small')) {
    const look = getComputedStyle(part);
    const [x, y, wide, high] = [part.offsetLeft, part.offsetTop, part.offsetWidth, part.offsetHeight].map((size) => size * scale) as [
      number,
      number,
      number,
      number,
    ];
    if (part instanceof HTMLImageElement) pen.drawImage(await pictureOf(part.src), x, y, wide, high);
    else if (part.matches('.strip')) {
      pen.fillStyle = '#171315';
      pen.fillRect(x, y, wide, high);
    } else if (part.matches('.engraving')) {
      const address = /url\("([^"]+)"\)/.exec(look.maskImage)?.[1];
      if (!address) continue;
      const engraving = Object.assign(document.createElement('canvas'), { width: Math.ceil(wide), height: Math.ceil(high) });
      const tool = engraving.getContext('2d')!;
      tool.drawImage(await pictureOf(address), 0, 0, wide, high);
      tool.globalCompositeOperation = 'source-in';
      tool.fillStyle = look.backgroundColor;
      tool.fillRect(0, 0, wide, high);
      // It is centred by a move of its own.
      pen.drawImage(engraving, x, y - high / 2);
    } else {
      pen.font = `${look.fontWeight} ${Number.parseFloat(look.fontSize) * scale}px ${look.fontFamily}`;
      pen.fillStyle = look.color;
      pen.textBaseline = 'middle';
      // Of what the back says only the names are drawn; their places are empty.
      const isName = part.tagName === 'SMALL';
      const words = (isName ? part.firstChild : part)?.textContent ?? '';
      pen.fillText(words, x, y + high / (isName ? 4 : 2));
    }
  }
  return canvas;
}

export async function cardFrames(face: HTMLElement, width: number): Promise<CardFrames> {
  await document.fonts.ready;
  const inner = Math.round(width * (1 - 2 * MARGIN));
  const sides = await Promise.all(['.front', '.back'].map((side) => drawSide(face.querySelector<HTMLElement>(side)!, inner)));
  const canvas = Object.assign(document.createElement('canvas'), { width, height: Math.round(sides[0]!.height + 2 * MARGIN * width) });
  const pen = canvas.getContext('2d', { alpha: false })!;
  const frames = Array.from({ length: COUNT }, (_, frame) => {
    const turn = Math.cos((frame / COUNT) * 2 * Math.PI);
    const shown = Math.max(1, Math.abs(turn) * inner);
    const side = sides[turn >= 0 ? 0 : 1]!;
    pen.fillStyle = GROUND;
    pen.fillRect(0, 0, canvas.width, canvas.height);
    pen.drawImage(side, (width - shown) / 2, (canvas.height - side.height) / 2, shown, side.height);
    return canvas.toDataURL('image/png');
  });
  return { frames, delays: frames.map((_, frame) => (frame ? TURN_MS / COUNT : REST_MS)) };
}
