// Where a paragraph is cut at the end of a page: before the first line that does not fit. Boxes are measured by whoever asks.

export interface Box {
  top: number;
  bottom: number;
}

interface Hit extends Box {
  /** The character's place among all characters of the paragraph. */
  position: number;
}

/** The box of one character; none for what takes no room on the page, such as a collapsed blank. */
type Measure = (position: number) => Box | undefined;

/** The first character of the first line that ends below the page; none when all of the `total` characters fit. */
export function firstLineBelow(total: number, measure: Measure, pageBottom: number): Hit | undefined {
  const hitFrom = (from: number): Hit | undefined => {
    for (let position = from; position < total; position += 1) {
      const box = measure(position);
      if (box) return { position, top: box.top, bottom: box.bottom };
    }
    return undefined;
  };
  let low = 0;
  let high = total;
  while (low < high) {
    const middle = (low + high) >> 1;
    const hit = hitFrom(middle);
    if (hit && hit.bottom > pageBottom) high = middle;
    else low = middle + 1;
  }
  const first = hitFrom(low);
  return first && startOfLine(first, measure);
}

function startOfLine(hit: Hit, measure: Measure): Hit {
  let start = hit.position;
  for (let position = hit.position - 1; position >= 0; position -= 1) {
    const box = measure(position);
    if (!box) continue;
    if ((box.top + box.bottom) / 2 <= hit.top) break;
    start = position;
  }
  return { ...hit, position: start };
}

const clusters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });
/** No character that people see as one is longer, as far as letters go. */
const LONGEST_CLUSTER = 64;

/** Where the visible character begins that this place of a text lies in: an emoji or an accented letter is never cut. */
export function startOfCharacter(text: string, offset: number): number {
  if (offset <= 0 || offset >= text.length) return offset;
  const from = Math.max(0, offset - LONGEST_CLUSTER);
  const found = clusters.segment(text.slice(from, offset + LONGEST_CLUSTER)).containing(offset - from);
  return found ? from + found.index : offset;
}

/** How many of these blocks, which follow each other, fit into the room as they are. */
export function countFitting(blocks: Iterable<Box>, room: number): number {
  let top: number | undefined;
  let fitting = 0;
  for (const block of blocks) {
    top ??= block.top;
    if (block.bottom - top > room) break;
    fitting += 1;
  }
  return fitting;
}
