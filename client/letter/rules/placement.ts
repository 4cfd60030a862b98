// Where a picture, signature or stamp stands on a page, in the page's own pixels from its top left corner.

export type AssetKind = 'image' | 'signature' | 'stamp';
const LETTER_ASSET_MAX_WIDTH = 720;
/** No picture in a letter is longer, as text. */
export const MOST_PICTURE_CHARACTERS = 600_000;
/** What a letter takes in as a picture. */
export const isSafePicture = (source: string): boolean =>
  source.length <= MOST_PICTURE_CHARACTERS && /^data:image\/(?:png|jpeg);base64,[a-z\d+/=]+$/i.test(source);
const LEAST_WIDTH = 48;
export const ASSET_WIDTH: Record<AssetKind, number> = { signature: 180, image: 240, stamp: 130 };

export interface Spot {
  left: number;
  top: number;
}
interface PageSize {
  width: number;
  height: number;
}

export const within = (value: number, most: number): number => Math.max(0, Math.min(value, most));

/** Where a new one stands. `text` are the edges of the page's text and the end of its last line; `point` is where it was dropped. */
export function firstSpot(
  kind: AssetKind,
  page: PageSize,
  text: { left: number; top: number; width: number; end: number },
  { point, offset = 0, signatures = 0 }: { point?: Spot; offset?: number; signatures?: number } = {},
): Spot {
  if (kind === 'signature')
    return {
      // A second one stands beside the first.
      left: Math.max(0, text.left + text.width - ASSET_WIDTH.signature - signatures * (ASSET_WIDTH.signature + 16)),
      top: Math.max(0, Math.min(Math.max(text.top, text.end) + 16, page.height - 100)),
    };
  if (kind === 'stamp') return { left: Math.max(0, text.left), top: Math.max(0, page.height - 160) };
  if (!point) return { left: Math.max(0, (page.width - 240) / 2 + offset), top: Math.max(0, (page.height - 100) / 2 + offset) };
  return { left: within(point.left - 120 + offset, page.width - 240), top: within(point.top - 60 + offset, page.height - 100) };
}

/** The width that a picture of this shape can have on its page. */
export const fittingWidth = (width: number, ratio: number, page: PageSize): number =>
  Math.round(Math.max(LEAST_WIDTH, Math.min(width, LETTER_ASSET_MAX_WIDTH, page.width, page.height / ratio)));

export interface Edges {
  left: boolean;
  right: boolean;
  top: boolean;
  bottom: boolean;
}

/** Which of its edges a pointer is at. The distances are from the box's own sides, in pixels of the screen. */
export function edgesAt({ x, y, width, height }: { x: number; y: number; width: number; height: number }): Edges {
  const band = Math.min(28, Math.max(12, Math.min(width, height) / 4));
  return { left: x < band, right: width - x < band, top: y < band, bottom: height - y < band };
}

/** The part of the box that stays where it is while these edges are drawn: 0 is its left or top. */
export const anchorOf = ({ left, right, top, bottom }: Edges): [x: number, y: number] => [
  left ? 1 : right ? 0 : 0.5,
  top ? 1 : bottom ? 0 : 0.5,
];

/** The width after drawing the edges so far; `ratio` is height by width. */
export function drawnWidth(start: number, edges: Edges, dx: number, dy: number, ratio: number): number {
  const across = edges.right ? dx : edges.left ? -dx : 0;
  const down = (edges.bottom ? dy : edges.top ? -dy : 0) / ratio;
  return start + (Math.abs(down) > Math.abs(across) ? down : across);
}
