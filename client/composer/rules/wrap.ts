// How a picture stands among the words of a message. It is written down twice: on the picture's box, which lays it out while somebody
// writes, and on the picture itself, which is all that a sent mail has.

export const WRAPS = ['inline', 'square', 'tight', 'through', 'topbottom'] as const;
export type Wrap = (typeof WRAPS)[number];
export type Side = 'left' | 'right';

/** The room between a picture and the words beside it, in pixels. */
const GAPS = { square: 16, tight: 8, through: 3 } satisfies Partial<Record<Wrap, number>>;
type FloatingWrap = keyof typeof GAPS;

export const isFloating = (wrap: string | undefined): wrap is FloatingWrap => !!wrap && Object.hasOwn(GAPS, wrap);
/** Whatever else a text says means a picture between the lines. */
export const wrapNamed = (name: string | undefined): Wrap => WRAPS.find((wrap) => wrap === name) ?? 'topbottom';

const LAYOUT = ['float', 'clear', 'display', 'margin', 'verticalAlign'] as const;
type Layout = Record<(typeof LAYOUT)[number], string>;
const layout = (some: Partial<Layout>): Layout => ({ float: '', clear: '', display: '', margin: '', verticalAlign: '', ...some });

export function wrapLayout(wrap: Wrap, side: Side): { box: Layout; picture: Layout } {
  if (wrap === 'inline') {
    const inline = layout({ display: 'inline-block', verticalAlign: 'bottom', margin: '0px 4px' });
    return { box: inline, picture: inline };
  }
  if (!isFloating(wrap)) {
    const between = layout({ display: 'block', clear: 'both' });
    return { box: between, picture: between };
  }
  const gap = GAPS[wrap];
  const below = Math.ceil(gap / 2);
  const margin = side === 'right' ? `2px 0px ${below}px ${gap}px` : `2px ${gap}px ${below}px 0px`;
  return { box: layout({ float: side, margin }), picture: layout({ float: side, margin, display: 'block' }) };
}

/** What the style of a picture says of its place. */
export function wrapOf(style: { display: string; float: string; marginLeft: string; marginRight: string }): { wrap: Wrap; side: Side } {
  const side = style.float === 'right' ? 'right' : 'left';
  if (style.display === 'inline-block') return { wrap: 'inline', side };
  if (style.float !== 'left' && style.float !== 'right') return { wrap: 'topbottom', side };
  const gap = Number.parseFloat(side === 'right' ? style.marginLeft : style.marginRight) || 0;
  return { wrap: gap <= 4 ? 'through' : gap <= 10 ? 'tight' : 'square', side };
}

const LEAST_WIDTH = 40;
/** The widest picture that a sent mail keeps. */
const MOST_WIDTH = 600;
/** Where nothing tells how much room there is. */
const USUAL_WIDTH = 480;

/** How wide a picture can be in a text with this much room. */
export const widestPicture = (room: number | undefined): number => (room ? Math.min(MOST_WIDTH, room) : USUAL_WIDTH);
/** The width of a picture that somebody draws to a size, in whole pixels. */
export const pictureWidth = (wanted: number, widest: number): number => Math.round(Math.max(LEAST_WIDTH, Math.min(widest, wanted)));

const percent = (value: number): number => Math.min(100, Math.max(10, value));
export const widthAt = (value: number, widest: number): number => Math.max(LEAST_WIDTH, Math.round((widest * percent(value)) / 100));
export const percentOf = (width: number, widest: number): number => percent(Math.round((width / widest) * 100));
