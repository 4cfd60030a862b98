// Where the composer's window stands.
import { type Box, between, type Size } from '#windows/rules/geometry.ts';

const GUTTER = 16;
/** Narrower or lower, nobody can write in it. */
export const LEAST: Size = { width: 760, height: 420 };
/** Up to this width the composer fills the screen. */
export const FILLS_UP_TO = 900;

/** The box that a window asked to stand at `asked` gets: never smaller than can be written in, never past the edge. */
export function placed(view: Size, asked: Box): Box {
  const width = Math.min(view.width - 2 * GUTTER, Math.max(LEAST.width, asked.width));
  const height = Math.min(view.height - 2 * GUTTER, Math.max(LEAST.height, asked.height));
  return {
    left: between(GUTTER, asked.left, view.width - width - GUTTER),
    top: between(GUTTER, asked.top, view.height - height - GUTTER),
    width,
    height,
  };
}
