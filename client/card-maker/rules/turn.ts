// How a business card turns in space: its size, the frames of one whole turn, and where its strips stand at each angle.

/** A card's longer side, in points. */
const CARD_SIDE = 560;
const TURN_STEPS = 15;
const HOLD_MS = 1400;
const STEP_MS = 60;
const STRIPS = 140;
/** How far away the viewer stands, in widths of the card. */
const DEPTH = 3;
const HALF = 180;
/** Closes the seams between strips. */
const OVERLAP = 0.6;

interface Size {
  width: number;
  height: number;
}

/** One whole turn, seen as a film. The card is never seen from its edge. */
export function turnSchedule(): { angle: number; delay: number }[] {
  const side = (from: number) =>
    Array.from({ length: TURN_STEPS }, (_, step) => ({ angle: from + (step * HALF) / TURN_STEPS, delay: step === 0 ? HOLD_MS : STEP_MS }));
  return [...side(0), ...side(HALF)];
}

/** The front decides the card's size, within what looks like a card. */
export function cardSize({ width, height }: Size): Size {
  const shape = width / height;
  const ratio = Math.min(2, Math.max(0.5, Number.isFinite(shape) && shape > 0 ? shape : 1.6));
  return ratio >= 1
    ? { width: CARD_SIDE, height: Math.round(CARD_SIDE / ratio) }
    : { width: Math.round(CARD_SIDE * ratio), height: CARD_SIDE };
}

/** The room that the nearer edge needs when it comes towards the viewer. */
export const frameHeight = (height: number, width: number): number =>
  // Without the last digits, in which computers count a little too much.
  Math.ceil(Number(((height * DEPTH * width) / (DEPTH * width - width / 2)).toFixed(6)));

interface Strip {
  /** Where it is taken from the side's picture. */
  from: number;
  /** Where it is drawn. */
  left: number;
  width: number;
  /** How much taller it looks than it is. */
  scale: number;
}

/** The card at an angle: which side is seen, its strips from left to right, and how dark it lies. */
export function turned(width: number, angle: number): { isFront: boolean; strips: Strip[]; shade: number } {
  const [cos, sin] = [Math.cos((angle * Math.PI) / HALF), Math.sin((angle * Math.PI) / HALF)];
  const isFront = cos >= 0;
  const edge = (index: number): { at: number; nearness: number } => {
    const across = ((isFront ? 1 : -1) * (-1 + (2 * index) / STRIPS) * width) / 2;
    const nearness = (DEPTH * width) / (DEPTH * width + across * sin);
    return { at: width / 2 + across * cos * nearness, nearness };
  };
  const strips = Array.from({ length: STRIPS }, (_, index): Strip => {
    const [one, other] = [edge(index), edge(index + 1)];
    return {
      from: (index * width) / STRIPS,
      left: Math.min(one.at, other.at),
      width: Math.abs(other.at - one.at) + OVERLAP,
      scale: (one.nearness + other.nearness) / 2,
    };
  }).filter((strip) => strip.width - OVERLAP >= 0.05);
  return { isFront, strips, shade: Math.round(320 * (1 - Math.abs(cos))) / 1000 };
}

/** Where a card comes to rest that was let go at an angle; a tap turns it over. */
export const restingAngle = (angle: number, isTap: boolean): number => Math.round(angle / HALF) * HALF + (isTap ? HALF : 0);
